#include "game/services/input/virtual_joystick.h"

#include "engine/ui/element.h"

namespace Kestrum::InputSystem {

namespace {

// In radii of the ring, from its centre.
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

void VirtualJoystick::OnPointerDown(const Ui::Pointer& pointer) {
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
