// The other journeys check that every screen has room for every language (see Proofreader). This one plays in each
// script, from the first start to a match, and leaves pictures to judge the type by.

#include <gtest/gtest.h>

#include "support/playtest/match_room.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/room_steps.h"

namespace Testing {
namespace {

struct Speaker {
    const char* language;  ///< The key of its name.
    const char* wordForPlay;
};

class LanguageJourney : public testing::TestWithParam<Speaker> {};

TEST_P(LanguageJourney, FromTheFirstStartToAMatch) {
    Playtest world;
    const std::string language = GetParam().language;
    Player& player = world.AddPlayer("wolf");
    const auto look = [&](const std::string& screen) {
        world.RunFor(500ms);
        player.Screenshot("languages/" + language + "_" + screen);
    };

    player.WaitToTap("Language and region");
    player.Tap("Language and region");
    player.Tap(language);
    player.Tap("authContinue");
    player.AcceptAgreements();
    look("sign_in");
    player.Tap("authGuest");
    player.CreateCharacter(player.Name());
    WaitForMenu(world, player);
    EXPECT_TRUE(player.Sees(GetParam().wordForPlay));
    player.Tap("settings");
    player.Tap("Controller Tab");
    look("settings");
    player.Press(Engine::Key::Escape);

    player.Tap("play");
    look("play");
    player.Tap("browseRooms");
    world.Operate({"grant", player.Name(), "cards", "1"});
    player.Tap("createRoom");
    player.Type("roomName", "Dawn");
    look("room");
    player.Tap("createOperation");
    player.Tap("confirm", "Create room window");
    WaitForRoomPanel(player);
    player.Tap("startGame");
    player.Tap("confirm", "Question window");
    WaitForMatch(world, player);
    look("match");
}

INSTANTIATE_TEST_SUITE_P(Scripts, LanguageJourney,
                         testing::Values(Speaker{"russian", "Играть"}, Speaker{"arabic", "العب"},
                                         Speaker{"thai", "เล่น"}, Speaker{"simplifiedChinese", "开始游戏"},
                                         Speaker{"vietnamese", "Chơi"}, Speaker{"french", "Jouer"}),
                         [](const auto& info) { return info.param.language; });

}  // namespace
}  // namespace Testing
