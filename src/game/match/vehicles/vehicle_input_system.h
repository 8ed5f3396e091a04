#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {
class VehicleBehaviour;
}

namespace Kestrum::InputSystem {

/// Passes the driving controls on to the vehicle. It is enabled only while the local player drives.
class VehicleInputSystem final : public Component {
public:
    Ref<Morvask2::Vehicle::VehicleBehaviour> vehBehaviour;

    void OnFixedUpdate() override;
    void OnDisable() override;
};

}  // namespace Kestrum::InputSystem
