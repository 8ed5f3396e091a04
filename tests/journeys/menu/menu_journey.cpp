#include <gtest/gtest.h>

#include "game/account/user_data.h"
#include "game/backend/database.h"
#include "game/backend/db_manager.h"
#include "game/menu/main_manager.h"
#include "support/playtest/playtest.h"

namespace Testing {
namespace {

using namespace Kestrum::Morvask2;
using GameManagement::MainManager;

Player& InMenu(Playtest& world, const std::string& name) {
    Player& player = world.AddPlayer(name);
    player.WaitForScene("SignIn");
    const auto signIn = player.Inside([] { return Database().SignInAsGuest(); });
    world.RunUntil([&] { return signIn.IsReady(); });
    player.Inside([&] {
        DBManager::Instance()->BeginSession(Database().CurrentUser()->id);
        UserData::Instance()->SetUsername(name);
        UserData::Instance()->haveItemsData.AddWeaponItem(Item::WeaponItemVariables::Bought(0));
        player.GetApp().GetScenes().Load(2);
    });
    world.RunUntil([&] { return player.Find<MainManager>() && player.Find<MainManager>()->IsReady(); });
    return player;
}

TEST(MenuJourney, Opens) {
    Playtest world;
    Player& wolf = InMenu(world, "wolf");
    world.RunFor(2s);
    wolf.Screenshot("menu/lobby");
    wolf.Tap("Lobby choice");
    world.RunFor(1s);
    wolf.Screenshot("menu/options");
    wolf.Tap("Confirm");
    wolf.Tap("Play");
    world.RunFor(1s);
    wolf.Screenshot("menu/play");
    wolf.Tap("Region");
    world.RunFor(1s);
    wolf.Screenshot("menu/regions");
    wolf.Tap("Close");
    wolf.Tap("Find a match");
    world.RunFor(2s);
    wolf.Screenshot("menu/searching");
}

}  // namespace
}  // namespace Testing
