/*
 * Drives the settings screen as a player would and checks the result in several places: the
 * running renderer and mixer, the controls on the screen, and the file on disk. Comparing these
 * shows whether a choice takes effect at once, when it is saved, and whether it outlives a
 * restart. The later tests deal with changes that lead back through the sign-in scene, such as
 * language, region, linking an address and deleting an account.
 */
#include <gtest/gtest.h>

#include "engine/audio/audio_mixer.h"
#include "engine/render/renderer.h"
#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/sound/music_manager.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/widgets/selections.h"
#include "game/menu/settings/options_ui_manager.h"
#include "game/menu/settings/settings_pages.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/record/user_data.h"
#include "game/services/settings/options_manager.h"
#include "online/replication/relay_service.h"
#include "support/basics/expected_errors.h"
#include "support/playtest/menu_steps.h"

namespace Testing {
namespace {

using namespace Kestrum;
using namespace Kestrum::Morvask2;

// Reads the file afresh at every call, so it tells what is on disk and not what the game holds in
// memory. The file must exist and be readable, as neither result is checked.
OptionsData Saved(const Player& player) {
    return *OptionsData::Parse(*ReadFile(player.storage.Path() / OptionsManager::FileName), {});
}

/// The settings as the screen's controls show them.
OptionsData Shown(Player& player) {
    // Starts from the values in memory and overwrites each one that has a control, through the
    // pointer to member stored with that control. A setting without a control therefore keeps the
    // value of the manager.
    OptionsData shown = player.Find<OptionsManager>()->optionsData;
    const Options::SettingsPages& pages = *player.Find<Options::SettingsPages>();
    for (const auto& choice : pages.choices) {
        shown.*choice.setting = choice.control->selectionKey;
    }
    for (const auto& slider : pages.sliders) {
        shown.*slider.setting = slider.control->Value();
    }
    return shown;
}

void OpenTab(Playtest& world, Player& player, const std::string& tab) {
    player.Tap(tab + " Tab");
    world.RunFor(300ms);
}

void WaitForANewMenu(Playtest& world, Player& player) {
    // The sign-in scene has to be awaited first, or the old menu, still open, could pass for the
    // new one.
    player.WaitForScene("SignIn");
    WaitForMenu(world, player);
}

TEST(FoundationJourney, SettingsTakeEffectAtOnceAndSurviveARestart) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    // Runs once before the restart and once after it. The renderer and mixer are looked up inside,
    // so the second run asks those of the newly launched game.
    const auto expectInForce = [&] {
        const Renderer& renderer = player.GetApp().Shared<Renderer>();
        EXPECT_EQ(renderer.QualityIndex(), 3);
        EXPECT_EQ(renderer.frameCap, 60);
        EXPECT_EQ(renderer.Quality().samples, 2);
        EXPECT_NEAR(renderer.Quality().renderScale, 0.6f, 0.02f);
        for (const char* volume : {"MusicVolume", "MicrophoneVolume", "VoiceVolume"}) {
            // Half the amplitude is 20 * log10(0.5), or about -6 dB, which is what a slider at its
            // middle should give.
            EXPECT_NEAR(player.GetApp().Shared<AudioMixer>().GetFloat(volume), -6, 0.5f) << volume;
        }
        EXPECT_TRUE(player.Sees("30fps")) << "the simulated frames last 1/30 s";
    };

    player.Tap("settings");
    OpenTab(world, player, "Graphics");
    EXPECT_FALSE(player.Sees("HDR"));
    EXPECT_FALSE(player.Sees("fps"));
    player.Tap("Ultra");
    // The cap goes to 30 and then to 60, so that a change is seen to act whichever of the two was
    // set before.
    player.Tap("30");
    EXPECT_EQ(player.GetApp().Shared<Renderer>().frameCap, 30);
    player.Tap("60");
    player.Tap("Switch", "Show frame rate");
    player.Slide("Slider", 0.5f, "Render scale");
    EXPECT_TRUE(player.Sees("HDR"));
    player.ScrollTo("Anti-aliasing");
    player.Tap("Next", "Anti-aliasing");
    world.RunFor(2s);
    player.Screenshot("foundation/settings_graphics");
    OpenTab(world, player, "Audio");
    player.Slide("Slider", 0.5f, "Music");
    player.Slide("Slider", 0.5f, "Microphone");
    player.Slide("Slider", 0.5f, "Voice chat");
    player.Screenshot("foundation/settings_audio");
    expectInForce();

    EXPECT_EQ(Saved(player).mainGrapics, 3);
    EXPECT_EQ(Saved(player).music, 1) << "sliders are saved on closing";
    // Taken from the controls, because the file does not yet hold the new slider values at this
    // point.
    const OptionsData chosen = Shown(player);
    // Nothing has closed the settings by hand, so the sliders must be saved on quitting too, or
    // the comparison after the restart fails.
    player.Quit();
    player.Launch();
    WaitForMenu(world, player);
    world.RunFor(2s);
    expectInForce();
    player.Tap("settings");
    EXPECT_EQ(Shown(player), chosen);
}

TEST(FoundationJourney, ASensitivityReachesThePresentViewAndAResetTouchesOnlyItsPage) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    // The reference follows every later change, while the copy below keeps the values from before
    // the test touched anything.
    const OptionsManager& options = *player.Find<OptionsManager>();
    const OptionsData original = options.optionsData;
    // Chooses the view whose sensitivity is in force, so that moving the "On foot" slider must
    // show in it at once.
    player.Inside([] { Events::Get().ChangeSensivityType.Call(GameValues::SensivitysType::Player_TPS_Free); });

    player.Tap("settings");
    // This change lies on another page than the controls. It has to survive the reset of that page
    // and disappear only with the reset of everything.
    player.Tap("Switch", "Show hit marker");
    OpenTab(world, player, "Controller");
    player.Slide("Slider", 1, "On foot");
    player.Screenshot("foundation/settings_controls");
    player.ScrollTo("Wheel");
    player.Tap("Wheel");
    player.Tap("Back");
    // The slider at its end gives 6, and the reset further down brings back 3.
    EXPECT_FLOAT_EQ(options.Sensivity, 6);

    player.Tap("settings");
    OpenTab(world, player, "Controller");
    player.Tap("Reset page");
    player.WaitToSee("Reset controls");
    player.Tap("Confirm");
    EXPECT_FLOAT_EQ(options.Sensivity, 3);
    EXPECT_EQ(Saved(player).vehicleControllerType, 0);
    // Still 0, as the hit marker was switched off on a page that this reset must leave alone.
    EXPECT_EQ(Saved(player).HitMarker, 0);

    player.Tap("Reset all");
    player.Tap("Confirm");
    EXPECT_EQ(Saved(player), original);
}

TEST(FoundationJourney, WhoeverLosesHisSettingsIsToldOnce) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    const std::filesystem::path file = player.storage.Path() / OptionsManager::FileName;
    std::filesystem::remove(file);
    // A directory under the file's name makes every attempt to write the settings fail.
    std::filesystem::create_directory(file);
    const ExpectedErrors errors("The settings cannot be saved");
    player.Tap("settings");
    player.Tap("Reset all");
    player.Tap("Confirm");
    player.WaitToSee("Your settings are not saved");
    player.Screenshot("foundation/settings_not_saved");
    // Saving fails more than once, yet the player must find a single notification.
    EXPECT_GT(errors.Count(), 1);
    EXPECT_EQ(player.FindAll<UI::PlayerNotificationEntry>().size(), 1u);
}

TEST(FoundationJourney, AChangeOfLanguagePassesThroughSignIn) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    player.Tap("settings");
    world.RunFor(300ms);
    player.Screenshot("foundation/settings_english");
    player.Tap("language Button");
    player.Screenshot("foundation/languages");
    // English is already in use, so choosing it must not bring up the question.
    player.Tap("english");
    world.RunFor(300ms);
    EXPECT_FALSE(player.Sees("Change language"));

    player.Tap("Türkçe");
    player.WaitToSee("Change language");
    // The list is out of sight while the question is open and comes back after "Cancel", with the
    // saved language unchanged.
    EXPECT_FALSE(player.Sees("Polski"));
    player.Tap("Cancel");
    EXPECT_TRUE(player.Sees("Polski"));
    EXPECT_EQ(Saved(player).Language, 0);
    player.Tap("Close");

    struct Words {
        const char* language;
        const char* profile;
        const char* graphics;
    };
    // The languages follow one another in the same running game, so each round starts from the
    // menu that the round before has built.
    for (const auto& [language, profile, graphics] : {Words{"arabic", "الملف الشخصي", "الرسوم"},
                                                      {"thai", "โปรไฟล์", "กราฟิก"},
                                                      {"simplifiedChinese", "个人资料", "画面"}}) {
        player.Tap("language Button");
        player.Tap(language);
        player.Tap("Confirm");
        const Ref<Ui::Image> bar = player.Find<UI::LoadingSceneManager>()->m_MenuScreen_ProgressFill;
        // The loading bar must be seen full before the sign-in scene is awaited.
        world.RunUntil([&] { return bar->Fill() == 1; }, 1s);
        WaitForANewMenu(world, player);
        EXPECT_TRUE(player.Sees(profile));
        EXPECT_FALSE(player.Sees("Profile"));
        player.Screenshot(std::string("foundation/lobby_") + language);

        player.Tap("settings");
        OpenTab(world, player, "Graphics");
        EXPECT_TRUE(player.Sees(graphics));
        player.Screenshot(std::string("foundation/settings_") + language);
        // Opening the other tabs puts their labels on the screen too, where they are checked for
        // room in this language.
        for (const char* tab : {"Audio", "Controller", "Account", "Basic"}) {
            OpenTab(world, player, tab);
        }
    }
    // After three passes through sign-in there must still be one of each. Inactive objects are
    // included, so a hidden duplicate would be found as well.
    EXPECT_EQ(player.FindAll<OptionsUIManager>(Inactive::Include).size(), 1u);
    EXPECT_EQ(player.FindAll<MusicManager>(Inactive::Include).size(), 1u);
    EXPECT_TRUE(player.Hears("music"));
}

TEST(FoundationJourney, AChangeOfRegionReconnectsThere) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    player.Tap("settings");
    player.Tap("region Button");
    player.Screenshot("foundation/regions");
    player.Tap("Japan");
    player.Tap("Confirm");
    WaitForANewMenu(world, player);
    // The region is asked of the connection itself, not of the settings, so a choice that was
    // merely saved would not do.
    EXPECT_EQ(player.Inside([] { return Online::Relay().Region(); }), "jp");
}

TEST(FoundationJourney, AGuestLinksAnAddressAndSignsInWithIt) {
    Playtest world;
    // The device's clock is two days off, so a date taken from it could not match the server's.
    Player& player = world.PlayerInMenu("wolf", {.clockError = 48h});
    const std::string id = player.Find<UserData>()->GetUserId();
    player.Tap("settings");
    OpenTab(world, player, "Account");
    EXPECT_TRUE(player.Sees("01/01/2026")) << "enlisted on the server's date, not on the device's";
    player.Tap("content-copy", "Account ID");
    EXPECT_EQ(player.device.clipboard, id);
    player.WaitToSee("Copied");
    world.RunFor(4s);
    player.Screenshot("foundation/settings_account");

    for (const char* document : {"privacyPolicy", "userAgreement", "releaseNotesTitle"}) {
        player.Tap(document);
        world.RunFor(300ms);
        player.Screenshot(std::string("foundation/document_") + document);
        player.Press(Key::Escape);
    }

    player.Tap("Link e-mail");
    player.Type("linkAddress", "wolf@example.org");
    player.Type("linkPassword", "howling");
    // The two passwords differ, so the link must be refused. Afterwards only this field is typed
    // again, which relies on the others keeping their text.
    player.Type("linkPasswordAgain", "growling");
    player.Tap("Confirm");
    EXPECT_FALSE(player.Sees("From now on"));
    player.Screenshot("foundation/link_refused");
    player.Type("linkPasswordAgain", "howling");
    player.Tap("Confirm");
    player.WaitToSee("wolf wolf@example.org");
    player.Screenshot("foundation/link_done");
    player.Tap("Done");
    EXPECT_FALSE(player.Sees("guest"));

    player.Tap("Sign out");
    player.Tap("Confirm");
    player.WaitForScene("SignIn");
    player.SignIn("wolf@example.org", "howling");
    WaitForMenu(world, player);
    // The same id after signing in with the address shows that the guest's account was linked and
    // not replaced by a new one.
    EXPECT_EQ(player.Find<UserData>()->GetUserId(), id);
}

TEST(FoundationJourney, ADoubleTapOnTheSettingsButtonDoesNotAskToSignOut) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    // The point is taken once, because the later taps must hit the same spot when the settings
    // cover the button.
    const Vec2 button = player.PointOf("settings");
    player.TapAt(button);
    world.RunFor(200ms);
    player.Press(Engine::Key::Escape);
    // The settings open a second time here, so the protection against a double tap must work at
    // every opening and not just the first.
    player.TapAt(button);
    world.RunFor(250ms);
    player.TapAt(button);
    world.RunFor(1s);
    EXPECT_FALSE(player.Sees("lost for good"));
    // After a second's wait the same tap does bring up the question, which proves that the spot is
    // live and that the earlier tap was held back by its timing.
    player.TapAt(button);
    player.WaitToSee("lost for good");
}

TEST(FoundationJourney, AskingForDeletionSignsOut) {
    Playtest world;
    Player& player = world.PlayerInMenu("wolf");
    player.Tap("settings");
    OpenTab(world, player, "Account");
    player.Tap("Delete account");
    world.RunFor(300ms);
    player.Screenshot("foundation/delete_account");
    player.Tap("Delete");
    player.WaitForScene("SignIn");
    EXPECT_EQ(player.Find<UserData>()->GetUserId(), "");
}

}  // namespace
}  // namespace Testing
