/// The remote calls between the copies of a soldier.
#pragma once

#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::SoldierCalls {

using Online::RemoteCall;
using Online::Sender;

inline constexpr RemoteCall<> PlayerFireMethod{"PlayerFireMethod", Sender::Controller};
inline constexpr RemoteCall<> PlayerEmptyWeaponFire{"PlayerEmptyWeaponFire", Sender::Controller};
inline constexpr RemoteCall<> ReloadRPC{"ReloadRPC", Sender::Controller};

/// Damage from an enemy or, with friendly fire, from another player.
inline constexpr RemoteCall<float> BulletHit{"BulletHit", Sender::Anyone};
/// Damage in team deathmatch, the shooter, weapon id and whether the head was hit. The shooter must be the sender.
inline constexpr RemoteCall<float, Online::PlayerRef, int, bool> SyncDamage{"SyncDamage", Sender::Anyone};
inline constexpr RemoteCall<float> TakeExplosionDamage{"TakeExplosionDamage", Sender::Master};

inline constexpr RemoteCall<> PlayerDead{"PlayerDead", Sender::Controller};
/// Killer, weapon id and whether the head was hit.
inline constexpr RemoteCall<Online::PlayerRef, int, bool> PlayerDeadBy{"PlayerDeadBy", Sender::Controller};
inline constexpr RemoteCall<Engine::Vec3> ReSpawn{"ReSpawn", Sender::Controller};
inline constexpr RemoteCall<> RPC_ResetPlayer{"RPC_ResetPlayer", Sender::Controller};

}  // namespace Kestrum::Morvask2::SoldierCalls
