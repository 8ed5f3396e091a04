#pragma once

#include <set>

#include "engine/scene/component.h"
#include "engine/ui/pointer.h"
#include "game/base/framework/engine.h"

namespace Kestrum::InputSystem {

/// A button that is held until the last finger on it lifts. Hiding the button releases it at once, for example when the
/// player dies.
class HeldButton : public Component, public Ui::PressHandler {
public:
    void OnPointerDown(const Ui::Pointer& pointer) final;
    void OnPointerUp(const Ui::Pointer& pointer) final;
    void OnDisable() override;

protected:
    bool IsHeld() const { return !fingers.empty(); }

private:
    virtual void OnRelease() {}
    void LetGo();

    std::set<int> fingers;
};

}  // namespace Kestrum::InputSystem
