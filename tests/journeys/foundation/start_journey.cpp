/*
 * Plays the game's start and its menu services as a player meets them: settings, permission,
 * loading screens, notices, music and the developer scene. Each test builds a Playtest world with
 * one player, moves time on with Step, RunFor or a wait, and then checks what he sees, hears or
 * can tap, or what his settings file holds. Tests that handle the game's singletons directly first
 * open an App::Scope on the player's app. The time between an order and its check matters, because
 * the screens, fades and notices change only as the world runs.
 */
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

#include "content/scenes/developer_scene.h"
#include "engine/core/json.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/renderer.h"
#include "engine/ui/ui.h"
#include "game/base/developer/developer_tools.h"
#include "game/base/sound/music_manager.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/main_notification_manager.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/rooms/game_values.h"
#include "game/services/settings/network_regions.h"
#include "game/services/settings/options_manager.h"
#include "online/relay/relay_value.h"
#include "support/basics/expected_errors.h"
#include "support/playtest/playtest.h"

namespace Testing {
namespace {

using namespace Kestrum;
using namespace Kestrum::Morvask2;
using namespace Kestrum::UI;

// Points into the player's own storage, so a test can plant a file before the game reads it, or
// compare its bytes afterwards.
std::filesystem::path SettingsFile(const Player& player) {
    return player.storage.Path() / OptionsManager::FileName;
}

TEST(FoundationJourney, TheFirstStartFollowsTheDeviceAndTheSecondLeavesTheFileAlone) {
    Playtest world;
    Player& player = world.AddPlayer("wolf", {.device = {.language = "tr", .memoryMegabytes = 4096}});
    // With the 600 ms limit on SignIn further down, this brackets the title: it must still be
    // there after 4.7 s and be gone soon after 5 s.
    world.RunFor(4700ms);
    EXPECT_EQ(player.GetApp().GetScenes().ActiveName(), "Startup");
    EXPECT_TRUE(player.device.keptAwake);
    EXPECT_EQ(player.GetApp().Shared<Renderer>().QualityIndex(), 2) << "as the settings screen will show it";
    player.Screenshot("foundation/title");
    // The height stays at 720, so only the shape changes: 4:3 here, 7:3 next, and 16:9 again
    // before the story goes on.
    player.SetScreenSize(960, 720);
    player.Screenshot("foundation/title_narrow");
    player.SetScreenSize(1680, 720);
    player.Screenshot("foundation/title_wide");
    player.SetScreenSize(1280, 720);

    player.WaitForScene("SignIn", 600ms);
    world.RunFor(2s);
    EXPECT_TRUE(player.Hears("music"));
    EXPECT_TRUE(player.Sees("Misafir olarak oyna"));
    player.Screenshot("foundation/sign_in_turkish");

    const Json stored = *ParseJson(*ReadFile(SettingsFile(player)));
    // Counts the top-level keys of the saved file, so an option added to or dropped from the file
    // changes this number too.
    EXPECT_EQ(stored.size(), 34u);
    EXPECT_EQ(stored["CloudRegion"], 11);

    // If the game wrote the file again, the spaces would be gone.
    const std::string spaced = stored.dump(2);
    // The indented copy holds the same settings as before; only its whitespace differs. It has to
    // be in place before Restart, or the later comparison would say nothing about the second
    // start.
    ASSERT_TRUE(WriteFileAtomically(SettingsFile(player), spaced));
    player.Restart();
    player.WaitForScene("SignIn");
    world.RunFor(2s);
    EXPECT_EQ(*ReadFile(SettingsFile(player)), spaced);
    EXPECT_EQ(player.Inside(NetworkRegions::GetRegion), 11);
}

TEST(FoundationJourney, ADamagedSettingsFileGivesWayToTheDefaults) {
    Playtest world;
    Player& player = world.AddPlayer("wolf", {.device = {.language = "ja"}});
    // The text breaks off inside its second key, so it is no valid JSON at all, and even the
    // complete Language entry must not be relied on. It is planted before the world runs for the
    // first time.
    ASSERT_TRUE(WriteFileAtomically(SettingsFile(player), R"({"Language":4,"CloudReg)"));
    // Made before the game gets to read the file, and alive until the test ends, so that the
    // complaint about the damaged file counts as expected.
    const ExpectedErrors complaint("OptionsData.json");
    player.AcceptAgreements();
    // The region follows from the device's language, "ja", since the broken file offers none.
    EXPECT_EQ(player.Inside(NetworkRegions::GetRegionString), "Japan");

    const Result<OptionsData> mended = OptionsData::Parse(*ReadFile(SettingsFile(player)), {});
    ASSERT_TRUE(mended) << "accepting the agreements saves a whole file";
    EXPECT_EQ(mended->masterSound, 1);
}

TEST(FoundationJourney, ARefusedPermissionDoesNotStopTheStart) {
    Playtest world;
    Player& player = world.AddPlayer("wolf", {.device = {.language = "tr"}});
    // Set before the first RunFor, while the start has not yet asked for anything.
    player.device.permitted = false;
    // An untroubled start reaches SignIn after about 5 s, as the first test shows, so after 10 s
    // it is the dialog that holds the player back.
    world.RunFor(10s);
    EXPECT_TRUE(player.Sees("İZİN GEREKLİ"));
    EXPECT_FALSE(std::filesystem::exists(SettingsFile(player)));
    player.Screenshot("foundation/permission");

    player.Tap("TAMAM");
    EXPECT_FALSE(player.Sees("İZİN GEREKLİ"));
    // The permission is still refused here; closing the dialog alone must let the start go on.
    player.WaitForScene("SignIn", 6s);
}

TEST(FoundationJourney, TheLoadingScreensCoverTheMenuUntilTheyAreFinished) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    const App::Scope scope(player.GetApp());
    LoadingSceneManager& loading = *LoadingSceneManager::Instance();

    loading.LoadMenuLevel();
    loading.SetMenuLoadingBarValue(0.6f);
    world.Step();
    EXPECT_TRUE(player.Sees("Loading"));
    // The menu lies beneath the loading screen, so what counts is that its button cannot be
    // reached.
    EXPECT_FALSE(player.CanTap("settings"));
    player.Screenshot("foundation/loading_menu");

    loading.OpenkConnectionWithLoadScreen();
    world.RunFor(500ms);
    EXPECT_TRUE(player.CanTap("Try again"));
    player.Screenshot("foundation/no_internet");
    loading.CloseNetworkNotificationSimple();
    world.RunFor(500ms);
    EXPECT_FALSE(player.CanTap("Try again"));

    // Loads the same match 100 times and gathers the tips in a set, so the result is the number of
    // different tips. If nine tips are equally likely, one stays unseen in fewer than 1 of 10,000
    // runs. Each load also checks that its tip fits the screen.
    const auto tipsOf = [&](int map, GameValues::GameMode mode) {
        std::set<std::string> tips;
        for (int load = 0; load < 100; ++load) {
            loading.LoadLevelInGame(map, static_cast<int>(mode));
            world.Step();
            player.CheckOverflows();
            tips.insert(loading.m_GameScreen_gameTips->GetText());
        }
        return tips.size();
    };
    EXPECT_EQ(tipsOf(3, GameValues::GameMode::TDM), 2u) << "the others are about tasks and the base";
    EXPECT_EQ(tipsOf(0, GameValues::GameMode::Sandbox), 9u);
    EXPECT_TRUE(player.Sees("Marusha"));
    player.Screenshot("foundation/loading_match");
    // This overload takes the room's properties instead of two numbers: GM 1 must show as team
    // deathmatch, and GMP 3 as Karst Depot, the map that was loaded by number above.
    loading.LoadLevelInGame(Online::RelayTable{{"GM", std::uint8_t{1}}, {"GMP", std::uint8_t{3}}});
    world.Step();
    EXPECT_TRUE(player.Sees("Karst Depot") && player.Sees("Team deathmatch")) << "on the way to a friend";

    loading.LoadLevelFinish();
    world.Step();
    EXPECT_TRUE(player.CanTap("settings"));
}

TEST(FoundationJourney, ANewToastSendsTheOldOneAwayAndNoticesGoByThemselves) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    const App::Scope scope(player.GetApp());

    MainMenuNotification::SendNotification("Friend request sent", PlayerNotificationType::positive);
    world.RunFor(500ms);
    EXPECT_TRUE(player.Sees("Friend request sent"));
    MainMenuNotification::SendNotification("No connection to the server", PlayerNotificationType::negative);
    world.RunFor(500ms);
    EXPECT_FALSE(player.Sees("Friend request sent"));
    EXPECT_TRUE(player.Sees("No connection to the server"));
    player.Screenshot("foundation/toast");
    // The name carries an unclosed tag, which must later appear letter by letter instead of
    // turning the notice bold.
    MainNotificationManager::Instance()->SendOperationNotification("<b>hawk");
    world.RunFor(500ms);
    const auto areaOf = [](Entity& notice) { return Ui::ElementOf(notice).ScreenRect(); };
    // Both must be on the screen when their areas are compared; an empty intersection means that
    // neither covers the other.
    EXPECT_TRUE(
        Ui::IsEmpty(Ui::Intersection(areaOf(*player.Find<MainMenuNotification>()->notificationParent),
                                     areaOf(MainNotificationManager::Instance()->OperationNotification->GetEntity()))));
    player.Screenshot("foundation/toast_and_notice");
    world.RunFor(2500ms);
    EXPECT_TRUE(player.Sees("<b>hawk invites you"));
    player.Screenshot("foundation/notice");

    // Nothing dismisses the notices, so time alone has to remove them, entries included.
    world.RunFor(5s);
    EXPECT_TRUE(player.FindAll<PlayerNotificationEntry>().empty());
    EXPECT_FALSE(player.Sees("invites you"));
}

TEST(FoundationJourney, TheMusicFadesOutUnlessItIsWantedAgain) {
    Playtest world;
    Player& player = world.AddPlayer("wolf");
    player.WaitForScene("SignIn");
    world.Step();
    const App::Scope scope(player.GetApp());
    MusicManager& music = *MusicManager::Instance();
    const AudioSource& source = *music.GetEntity().Get<AudioSource>();

    music.TurnOffMusic();
    world.RunFor(2s);
    EXPECT_LT(source.volume, 0.5f);
    // Comes in the middle of the fade. If the fade ran on, the music would be silent at the next
    // check, 4 s after the first order, since the end of this test shows that a fade is over
    // within 3.1 s.
    music.TurnOnMusic();
    world.RunFor(2s);
    EXPECT_TRUE(player.Hears("music"));
    EXPECT_EQ(source.volume, 1);

    music.TurnOffMusic();
    world.RunFor(3100ms);
    EXPECT_FALSE(player.Hears("music"));
}

TEST(FoundationJourney, TheDeveloperSceneSwitchesEffectsAndFlags) {
    Playtest world;
    Player& player = world.AddPlayer("wolf", {.loadsFirstScene = false});
    const App::Scope scope(player.GetApp());
    player.GetApp().GetScenes().Add(Content::DeveloperScene());
    player.GetApp().GetScenes().Load(Content::DeveloperSceneName);
    player.WaitToSee("DEVELOPMENT TEST- " + player.GetApp().Version());

    const Ref<MeshRenderer> flag = player.Find<Developer::RenderScene>()->flagRenderer;
    // Three presses need to show only two different values, so the test does not depend on the
    // order of the flags or on a repeated one.
    std::set<float> shown;
    for (int press = 0; press < 3; ++press) {
        player.Press(Key::Space);
        shown.insert(flag->GetMaterial()->GetFloat("_FlagIndex"));
    }
    EXPECT_GT(shown.size(), 1u);
    player.Screenshot("foundation/developer");

    const Ref<PostEffect> vignette = player.Find<PostEffect>();
    // Tapping the button that reads "On" switches the effect off.
    player.Tap("On");
    world.Step();
    EXPECT_FALSE(vignette->IsEnabled());

    player.Tap("Other panel");
    player.Tap("Switch");
    player.WaitToSee("Switch (Durum: Açık)", 1s);
}

}  // namespace
}  // namespace Testing
