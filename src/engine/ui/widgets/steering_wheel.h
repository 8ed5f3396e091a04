#pragma once

#include "engine/ui/pointer.h"

namespace Engine::Ui {

/// A wheel that a finger turns round its centre, and that runs back when let go.
class SteeringWheel final : public Component, public PressHandler, public DragHandler {
public:
    /// -1 at full left lock, 1 at full right.
    float Value() const { return angle / fullLock; }

    Ref<Entity> wheel;        ///< The child that turns.
    float fullLock = 120;     ///< degrees
    float returnSpeed = 400;  ///< degrees/s

    void OnUpdate() override;
    void OnDisable() override;
    void OnPointerDown(const Pointer& pointer) override;
    void OnPointerUp(const Pointer& pointer) override;
    void OnDrag(const Pointer& pointer) override;

private:
    void Turn(float degrees);

    float angle = 0;  ///< degrees clockwise
    int fingers = 0;
};

}  // namespace Engine::Ui
