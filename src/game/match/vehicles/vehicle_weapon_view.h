#pragma once

#include <optional>

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::Vehicle {
class VehicleWeaponBehaviour;
}

namespace Kestrum::Morvask2::Network {

/// The state stream of a vehicle's gun, and how its mirrors turn.
///
///     float yaw | float pitch | Quat pivot | int zoom step | float heat | bool open fire
///     for each of its weapons: int in the magazine | int in reserve
class VehicleWeaponView final : public Component, public Online::Streamed {
public:
    Ref<Vehicle::VehicleWeaponBehaviour> weapon;

    void WriteState(Online::StreamWriter& stream) override;
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    std::optional<Quat> corretWeaponRot;  ///< Nothing until the present gunner's first message.
};

}  // namespace Kestrum::Morvask2::Network
