#pragma once

#include "engine/scene/component.h"
#include "engine/ui/pointer.h"
#include "game/base/framework/engine.h"

namespace Kestrum::InputSystem {

/// A pedal: its value rises while it is pressed and falls once it is not. Hiding it lets go of it at once.
class AxisInputButton final : public Component, public Ui::PressHandler {
public:
    float sensibility = 3;  ///< in a second

    float Value() const { return value; }

    void OnPointerDown(const Ui::Pointer& pointer) override;
    void OnPointerUp(const Ui::Pointer& pointer) override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void Press(bool state);

    bool pressing = false;
    float value = 0;  ///< 0..1
};

}  // namespace Kestrum::InputSystem
