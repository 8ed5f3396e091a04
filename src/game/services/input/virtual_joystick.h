#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "engine/ui/pointer.h"
#include "game/base/framework/engine.h"

namespace Kestrum::InputSystem {

/// An on-screen stick. Its own element is where a thumb may land, and may be larger than the ring.
///
/// One that has a lock button also runs: the thumb slides up past the ring to run, and further onto the button, where
/// lifting it keeps the stick at a run until it is next dragged.
///
/// As it appears it takes the finger that rests there, as a held key counts too: a thumb that was left there through a
/// death, or put down before the new life, steers at once.
class VirtualJoystick final : public Component, public Ui::PressHandler, public Ui::DragHandler {
public:
    Ref<Ui::Element> imgBackground;  ///< The ring.
    Ref<Ui::Element> imgJoystick;    ///< The knob.
    Ref<Entity> imgBeLockedButton;
    Ref<Entity> runMark;             ///< Optional; shown while it asks for a run.
    bool takesRestingFinger = true;  ///< Off where that may be the thumb that aims or fires.

    /// To the right and up, at most 1 long.
    Vec2 Value() const { return value; }
    bool IsRun() const { return isRun; }
    /// Lets go, also of the lock.
    void RefreshJoystick();

    void OnUpdate() override;
    void OnDisable() override;
    void OnPointerDown(const Ui::Pointer& pointer) override;
    void OnDrag(const Ui::Pointer& pointer) override;
    void OnPointerUp(const Ui::Pointer& pointer) override;

private:
    bool IsHeldByAnother(const Ui::Pointer& pointer) const;
    /// One that came before the stick belongs to what it pressed then, so the stick looks for it by itself.
    void FollowFinger();
    void TakeRestingFinger();
    bool IsUnder(Vec2 position) const;
    void Show(bool beLocked);

    std::optional<int> finger;  ///< The first that came. Another that strays here does not move the stick.
    bool wasCovered = false;
    Vec2 value;
    bool isRun = false;
    bool isRunLock = false;
};

}  // namespace Kestrum::InputSystem
