#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "engine/ui/pointer.h"
#include "game/base/framework/engine.h"

namespace Kestrum::InputSystem {

/// An on-screen stick. Its own element is the area where a thumb may land, which may be larger than the ring.
///
/// A stick with a lock button can also make the player run: the thumb slides up past the ring. If it lifts on the lock
/// button, the player keeps running until the stick is dragged again.
///
/// A stick that appears also follows a finger that already rests there, so a player who has kept his thumb down since
/// his death can steer at once.
class VirtualJoystick final : public Component, public Ui::PressHandler, public Ui::DragHandler {
public:
    Ref<Ui::Element> imgBackground;  ///< The ring.
    Ref<Ui::Element> imgJoystick;    ///< The knob.
    Ref<Entity> imgBeLockedButton;
    Ref<Entity> runMark;             ///< Shown while the stick makes the player run. Optional.
    bool takesRestingFinger = true;  ///< False if a finger in this area may be aiming or firing.

    /// Returns the knob's position to the right and up, with a length of at most 1.
    Vec2 Value() const { return value; }
    bool IsRun() const { return isRun; }
    /// Centres the stick and releases its lock. A finger that still holds the stick moves it again in the next frame.
    void RefreshJoystick();

    void OnUpdate() override;
    void OnDisable() override;
    void OnPointerDown(const Ui::Pointer& pointer) override;
    void OnDrag(const Ui::Pointer& pointer) override;
    void OnPointerUp(const Ui::Pointer& pointer) override;

private:
    bool IsHeldByAnother(const Ui::Pointer& pointer) const;
    /// Reads the touches directly, because a finger that came before the stick does not send it any events.
    void FollowFinger();
    void TakeRestingFinger();
    bool IsUnder(Vec2 position) const;
    void Show(bool beLocked);

    std::optional<int> finger;  ///< The first finger on the stick. Others do not move it.
    bool wasCovered = false;
    Vec2 value;
    bool isRun = false;
    bool isRunLock = false;
};

}  // namespace Kestrum::InputSystem
