/*
 * Turns the touches on a ring into a direction and a run state. Pointer events and the polling in
 * OnUpdate both end in OnDrag or OnPointerUp, so a finger is handled alike either way. OnDrag
 * claims the stick by setting the finger, OnPointerUp frees it, and other fingers are ignored in
 * between. Show copies value and isRun to the screen, so both must be set before it is called.
 */
#include "game/services/input/virtual_joystick.h"

#include <algorithm>
#include <utility>

#include "engine/input/input.h"
#include "engine/ui/element.h"
#include "engine/ui/system.h"

namespace Kestrum::InputSystem {

namespace {

// Distances from the ring's centre, in radii of the ring.
constexpr float RunHeight = 1.5f;
constexpr float LockHeight = 2;
constexpr float RunBand = 2.6f;  ///< To either side.

}  // namespace

void VirtualJoystick::RefreshJoystick() {
    value = {};
    isRun = false;
    isRunLock = false;
    Show(false);
}

void VirtualJoystick::OnUpdate() {
    if (finger) {
        FollowFinger();
    } else if (takesRestingFinger && !Input::Current().Touches().empty()) {
        TakeRestingFinger();
    }
}

// Setting wasCovered makes the first uncovered check after the stick returns count as an
// uncovering, so a resting finger is taken then.
void VirtualJoystick::OnDisable() {
    finger.reset();
    wasCovered = true;
}

void VirtualJoystick::FollowFinger() {
    const std::span<const Touch> touches = Input::Current().Touches();
    const auto touch = std::ranges::find(touches, *finger, &Touch::id);
    if (touch == touches.end()) {
        return;
    }
    Ui::Pointer pointer{.id = touch->id, .position = touch->position};
    if (touch->IsOver()) {
        // A raw touch does not say what lies under it, but OnPointerUp needs that to recognise the
        // lock button.
        pointer.over = Ui::System::Current().HitTest(touch->position);
        OnPointerUp(pointer);
    } else {
        OnDrag(pointer);
    }
}

void VirtualJoystick::TakeRestingFinger() {
    const bool isCovered = !IsUnder(imgBackground->ScreenRect().Center());
    // Goes on only if the ring's centre was covered at the last check and is free now. OnUpdate
    // checks only while there are touches and no finger holds the stick.
    if (!std::exchange(wasCovered, isCovered) || isCovered) {
        return;
    }
    // The first suitable touch claims the stick. OnDrag turns away the ones after it.
    for (const Touch& touch : Input::Current().Touches()) {
        if (!touch.IsOver() && IsUnder(touch.position)) {
            OnDrag({.id = touch.id, .position = touch.position});
        }
    }
}

bool VirtualJoystick::IsUnder(Vec2 position) const {
    return Ui::NearestWith<Ui::DragHandler>(Ui::System::Current().HitTest(position)) == GetEntity();
}

void VirtualJoystick::OnPointerDown(const Ui::Pointer& pointer) {
    // Touching a locked stick does not stop the run. Only a drag releases the lock.
    if (!isRunLock) {
        OnDrag(pointer);
    }
}

void VirtualJoystick::OnDrag(const Ui::Pointer& pointer) {
    if (IsHeldByAnother(pointer)) {
        return;
    }
    finger = pointer.id;
    const std::optional<Vec2> local = imgBackground->ScreenToLocal(pointer.position);
    if (!local) {
        return;
    }
    // The offset is measured in ring radii. On a ring 200 wide, a thumb 160 above the centre gives
    // 1.6: the player runs, but the lock button needs more than 2. The value is clamped to (0, 1).
    const Vec2 thumb = (*local - imgBackground->LocalRect().Center()) / (imgBackground->Size().x / 2);
    const bool isInBand = imgBeLockedButton && std::abs(thumb.x) < RunBand;
    isRunLock = false;
    isRun = isInBand && thumb.y > RunHeight;
    value = ClampLength(thumb, 1);
    Show(isInBand && thumb.y > LockHeight);
}

void VirtualJoystick::OnPointerUp(const Ui::Pointer& pointer) {
    if (IsHeldByAnother(pointer)) {
        return;
    }
    finger.reset();
    if (isRunLock) {
        return;
    }
    if (!imgBeLockedButton || pointer.over != imgBeLockedButton) {
        RefreshJoystick();
        return;
    }
    isRunLock = true;
    isRun = true;
    value = {0, 1};
    Show(false);
}

bool VirtualJoystick::IsHeldByAnother(const Ui::Pointer& pointer) const {
    return finger && *finger != pointer.id;
}

void VirtualJoystick::Show(bool beLocked) {
    imgJoystick->SetOffset(value * (imgBackground->Size().x / 2));
    if (imgBeLockedButton) {
        imgBeLockedButton->SetActive(beLocked);
    }
    if (runMark) {
        runMark->SetActive(isRun);
    }
}

}  // namespace Kestrum::InputSystem
