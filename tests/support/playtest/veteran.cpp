/*
 * Builds a record as a flat map from routes to values, and writes it entry by entry into the
 * stored data of a player who is already in the menu. The restart follows the last write, so that
 * the app starts with the whole record.
 */
#include "support/playtest/veteran.h"

#include <fmt/format.h>

#include "rules/user_tree.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"

namespace Testing {

using namespace Engine;

void AddWeapon(Record& record, int weaponId, const std::map<std::string, int>& attachments) {
    const std::string weapon = fmt::format("{}/{}/", Rules::UserTree::WeaponItems, weaponId);
    for (const auto& [route, value] : Rules::NewWeaponRecord(1)) {
        record[weapon + route] = value;
    }
    // Written after the defaults of a new weapon, so an attachment given here replaces the default
    // in its slot.
    for (const auto& [slot, id] : attachments) {
        record[fmt::format("{}UsingAttachments/{}", weapon, slot)] = id;
    }
}

Record WithSecondary(int weaponId) {
    // This entry only says which weapon is carried; AddWeapon adds the entries of the weapon
    // itself.
    Record record{{Rules::UserTree::Secondary, weaponId}};
    AddWeapon(record, weaponId);
    return record;
}

Player& Veteran(Playtest& world, std::string name, const Record& record, const PlayerSetup& setup) {
    Player& player = world.PlayerInMenu(std::move(name), setup);
    for (const auto& [route, value] : record) {
        Store(world, PathOf(player, Path(route)), value);
    }
    player.Restart();
    WaitForMenu(world, player);
    return player;
}

}  // namespace Testing
