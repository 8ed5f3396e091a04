#pragma once

#include <string_view>

/// What a hit does to a body. The zone is known by the exact name of the collider that was struck.
namespace Kestrum::Morvask2::Damage {

/// A name that is no zone takes the raw damage.
float CalculateEnemyDamage(float rawDamage, std::string_view bodyPart);

/// The armour factors multiply the damage to the zones that they cover. A name that is no zone takes none.
float CalculatePlayerDamage(float rawDamage, std::string_view bodyPart, float helmet, float vest, float suit,
                            bool& headshot);

/// Whether a damage that came over the network can be applied: finite, and not healing.
bool IsSound(float damage);

/// Whether the link has been cut for so long that other players are no longer where this game shows them. What strikes
/// them there would hurt them once it is back, wherever they have gone.
bool StrikesShadows();

}  // namespace Kestrum::Morvask2::Damage
