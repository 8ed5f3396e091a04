#pragma once

#include <string_view>

/// Calculates the damage of a hit. `bodyPart` is the exact name of the struck collider.
namespace Kestrum::Morvask2::Damage {

/// Returns the damage to an enemy. If `bodyPart` is no hit zone, this is `rawDamage`.
float CalculateEnemyDamage(float rawDamage, std::string_view bodyPart);

/// Returns the damage to a soldier, or 0 if `bodyPart` is no hit zone. Each armour factor multiplies the damage to the
/// zones that it covers.
float CalculatePlayerDamage(float rawDamage, std::string_view bodyPart, float helmet, float vest, float suit,
                            bool& headshot);

/// Whether a damage value from the network is valid: finite and not negative.
bool IsValid(float damage);

/// Whether the connection has been down for so long that other players are no longer where this client shows them. Hits
/// on them must not count then.
bool AreTargetsStale();

}  // namespace Kestrum::Morvask2::Damage
