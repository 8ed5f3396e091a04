#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::Vehicle {
class AttackWeaponBehaviour;
class VehicleWeaponBehaviour;
}  // namespace Kestrum::Morvask2::Vehicle

namespace Kestrum::Morvask2::Network {

/// The state stream of a vehicle's gun.
///
///     float yaw | float pitch | Quat pivot | int zoom step | float heat | bool open fire
///     for each of its weapons: int in the magazine | int in reserve
class VehicleWeaponView final : public Component, public Online::Streamed {
public:
    Ref<Vehicle::VehicleWeaponBehaviour> weapon;

    void WriteState(Online::StreamWriter& stream) override;
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;
};

/// The state stream of a helicopter's weapon computer: that of `VehicleWeaponView` without heat and open fire.
class AttackWeaponVariableView final : public Component, public Online::Streamed {
public:
    Ref<Vehicle::AttackWeaponBehaviour> weapon;

    void WriteState(Online::StreamWriter& stream) override;
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;
};

}  // namespace Kestrum::Morvask2::Network
