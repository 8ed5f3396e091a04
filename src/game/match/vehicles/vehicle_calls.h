/// The remote calls between a vehicle's copies. Damage and requests are checked by their receivers in
/// `VehicleBehaviour`.
#pragma once

#include <string>

#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::VehicleCalls {

using Online::RemoteCall;
using Online::Sender;

/// A weapon's raw damage.
inline constexpr RemoteCall<float> HitBulletVehicle{"HitBulletVehicle", Sender::Anyone};
/// The armour that a blast takes off.
inline constexpr RemoteCall<float> HitRawDamage{"HitRawDamage", Sender::Master};
/// The user id of the player whose vehicle is to be removed.
inline constexpr RemoteCall<std::string> ReturnVehicle{"ReturnVehicle", Sender::Anyone};
/// The user id of the vehicle's owner, and a `DoorState`.
inline constexpr RemoteCall<std::string, int> ChangeDoorState{"ChangeDoorState", Sender::Anyone};

inline constexpr RemoteCall<> Horn{"Horn", Sender::Controller};
/// An impact of the hull: its place on the vehicle, its speed in m/s, and whether it hit anything but bare ground.
inline constexpr RemoteCall<Engine::Vec3, float, bool> Impact{"Impact", Sender::Controller};

/// One shot of a mounted gun, on the gun's own view.
inline constexpr RemoteCall<> Fire{"Fire", Sender::Controller};
/// Whether a remote gun may fire. Counts only from the commander.
inline constexpr RemoteCall<bool> RPC_OpenFireState{"RPC_OpenFireState", Sender::Anyone};

// Shells and rockets: the view id of the shooter's soldier, which must be the sender's own, and the pose in which the
// shot starts.

inline constexpr RemoteCall<int, Engine::Vec3, Engine::Quat> TankGunFireSync{"TankGunFireSync", Sender::Controller,
                                                                             true};
inline constexpr RemoteCall<int, Engine::Vec3, Engine::Quat> RocketFireSync{"RocketFireSync", Sender::Controller, true};
inline constexpr RemoteCall<int, Engine::Vec3, Engine::Quat> CannonSync{"CannonSync", Sender::Controller};
/// The same, and the point at which the missile is aimed.
inline constexpr RemoteCall<int, Engine::Vec3, Engine::Quat, Engine::Vec3> TVMissleSync{"TVMissleSync",
                                                                                        Sender::Controller, true};

}  // namespace Kestrum::Morvask2::VehicleCalls
