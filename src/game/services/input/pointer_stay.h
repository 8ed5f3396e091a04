#pragma once

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "engine/ui/pointer.h"
#include "game/base/framework/engine.h"

namespace Kestrum::InputSystem {

/// A button that acts in every frame while it is held. Hiding it, as death does, lets go of it.
class PointerStay final : public Component, public Ui::PressHandler {
public:
    Signal<> pointerStayEvent;
    Signal<> pointerUpEvent;

    void OnPointerDown(const Ui::Pointer& pointer) override;
    void OnPointerUp(const Ui::Pointer& pointer) override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void SetHeld(bool state);

    bool isPointerStay = false;
};

}  // namespace Kestrum::InputSystem
