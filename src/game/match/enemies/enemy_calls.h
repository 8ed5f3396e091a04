/// The remote calls between an enemy's copies. "Reason" is a SandboxEnemyDamageReason, and the shooter is the view id
/// of the soldier who is credited.
#pragma once

#include <cstdint>

#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::EnemyCalls {

using Online::RemoteCall;
using Online::Sender;

/// Reason, damage, shooter, whether the head was hit, weapon.
inline constexpr RemoteCall<std::uint8_t, float, int, bool, std::uint8_t> BulletHit{"BulletHit", Sender::Anyone};
/// Reason, damage, shooter, weapon.
inline constexpr RemoteCall<std::uint8_t, float, int, std::uint8_t> ExplosionDamage{"ExplosionDamage", Sender::Master};
/// Reason, shooter, whether the head was hit, weapon.
inline constexpr RemoteCall<std::uint8_t, int, bool, std::uint8_t> EnemyDead{"EnemyDead", Sender::Controller};

/// Direction and imprecision.
inline constexpr RemoteCall<Engine::Vec3, Engine::Vec3> ShotNow{"ShotNow", Sender::Controller};
/// Where the rocket starts.
inline constexpr RemoteCall<Engine::Vec3, Engine::Quat> FireRPG{"FireRPG", Sender::Controller, true};
inline constexpr RemoteCall<> RefreshAmmo{"RefreshAmmo", Sender::Controller};
inline constexpr RemoteCall<Engine::Vec3> ChangeCoverSpot{"ChangeCoverSpot", Sender::Controller};

}  // namespace Kestrum::Morvask2::EnemyCalls
