#include "support/playtest/veteran.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "game/services/record/user_data.h"
#include "rules/user_tree.h"
#include "server/cloud/cloud_server.h"
#include "server/host/host.h"
#include "support/playtest/menu_steps.h"

namespace Testing {

using namespace Engine;

void AddWeapon(Record& record, int weaponId, const std::map<std::string, int>& attachments) {
    const std::string weapon = fmt::format("{}/{}/", Rules::UserTree::WeaponItems, weaponId);
    for (const auto& [route, value] : Rules::NewWeaponRecord(1)) {
        record[weapon + route] = value;
    }
    for (const auto& [slot, id] : attachments) {
        record[fmt::format("{}UsingAttachments/{}", weapon, slot)] = id;
    }
}

Record WithSecondary(int weaponId) {
    Record record{{Rules::UserTree::Secondary, weaponId}};
    AddWeapon(record, weaponId);
    return record;
}

void Store(Playtest& world, const std::string& path, const Json& value) {
    ASSERT_TRUE(world.Servers().RunningCloud()->Set(Online::Cloud::Path(path), value)) << path;
}

std::string UserPathOf(Player& player, const std::string& route) {
    const std::string userId = player.Inside([] { return Kestrum::Morvask2::UserData::Instance()->GetUserId(); });
    return fmt::format("{}/{}/{}", Rules::Roots::Users, userId, route);
}

Player& Veteran(Playtest& world, std::string name, const Record& record, const PlayerSetup& setup) {
    Player& player = world.PlayerInMenu(std::move(name), setup);
    for (const auto& [route, value] : record) {
        Store(world, UserPathOf(player, route), value);
    }
    player.Restart();
    WaitForMenu(world, player);
    return player;
}

}  // namespace Testing
