/// What the journeys through the equipment have in common.
#pragma once

#include <string>
#include <string_view>

#include "support/playtest/playtest.h"

namespace Testing {

inline void Picture(Playtest& world, Player& player, const std::string& name) {
    world.RunFor(700ms);
    player.Screenshot("equipment/" + name);
}

/// Buys and equips the item that is chosen.
inline void BuyAndEquip(Playtest& world, Player& player) {
    player.Tap("Buy with coins");
    player.Tap("Buy");
    player.WaitToTap("Equip");
    player.Tap("Equip");
    world.RunFor(3s);
}

inline void BuyAndEquip(Playtest& world, Player& player, std::string_view item) {
    player.Tap(item);
    BuyAndEquip(world, player);
}

}  // namespace Testing
