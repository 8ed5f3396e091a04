#pragma once

#include "engine/input/key.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {

class VehicleBehaviour;

/// Pushes a vehicle along while its local driver holds a key. No vehicle has it at present, because N is also the key
/// for night vision.
class VehicleNitro final : public Component {
public:
    enum class Mode {
        Acceleration,  ///< For as long as the key is held.
        Impulse,       ///< Once for each press.
    };

    Ref<VehicleBehaviour> vehicle;
    Mode mode = Mode::Acceleration;
    float value = 10;        ///< m/s², or m/s at once
    float maxVelocity = 50;  ///< m/s; at higher speeds it does nothing
    Key key = Key::N;

    void OnUpdate() override;
    void OnFixedUpdate() override;

private:
    void Push(ForceMode how);
};

}  // namespace Kestrum::Morvask2::Vehicle
