// A new player: agreements, a guest's account, and character creation.

#include "engine/render/material.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/widgets/country_flag_selector.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/settings/network_regions.h"
#include "game/services/settings/options_manager.h"
#include "rules/flags.h"
#include "sign_in_journey.h"
#include "support/basics/expected_errors.h"

namespace Testing {
namespace {

using Morvask2::UI::CountryFlagSelector;

// Pairs the place of the active head with the flag's code, so that one comparison covers both in
// the preview, in the lobby and after a restart.
struct Looks {
    int face = -1;
    std::string flag;

    bool operator==(const Looks&) const = default;
};

/// The looks of the one soldier on show, in the preview or in the lobby.
Looks LooksOfSoldier(Player& player) {
    const auto soldiers = player.FindAll<PlayerVisiualManager>();
    // A failed expectation doesn't end the test, so the checked at(0) below matters: with no
    // soldier on show it throws instead of reading past the end.
    EXPECT_EQ(soldiers.size(), 1u);
    const CharacterPropertiesModels& model = soldiers.at(0)->characterProperties;
    // The face is the position of the first active head, counted from 0. With no head active the
    // search ends at the list's end, and the returned number equals the count of heads, which no
    // real choice can match.
    const auto face = std::ranges::find_if(model.face, [](const Ref<Entity>& head) { return head->IsActive(); });
    // Reads the flag from the patch's material, so it tests what is drawn and not what the record
    // says. The shader value is a float and is cut to the whole index that FlagCode takes. The
    // list of patches must not be empty here.
    const int flag = static_cast<int>(model.patchMats.front()->GetFloat("_FlagIndex"));
    return {static_cast<int>(face - model.face.begin()), Rules::FlagCode(flag)};
}

// Keeps the order in which the picker hands out its entries, because the test of the sorting
// compares positions in this list.
std::vector<std::string> ListedFlags(Player& player) {
    std::vector<std::string> names;
    for (const auto& entry : player.Find<CountryFlagSelector>()->CurrentFlagUIEntrys()) {
        names.push_back(entry->countryName->GetText());
    }
    return names;
}

// Follows one guest from the first screen to the menu. "Play as guest" is tapped anew after each
// agreement: one tap brings the privacy text, the next the user agreement, and only the one after
// that leads to the soldier.
TEST_F(SignInJourney, AGuestAcceptsTheAgreementsCreatesASoldierAndIsRemembered) {
    Player& player = world.AddPlayer("phone");
    player.WaitToTap("Play as guest");
    Picture(player, "methods");

    player.Tap("Play as guest");
    player.WaitToSee("What the server stores");
    Picture(player, "privacy");
    // Refusing is not an answer that gets remembered: the next tap on the guest's button must
    // bring the same text again.
    player.Tap("Not now");
    player.Tap("Play as guest");
    player.WaitToSee("What the server stores");
    player.Tap("Accept");
    player.Tap("Play as guest");
    player.WaitToSee("Fair play");
    Picture(player, "user_agreement");
    player.Tap("Accept");
    // Accepting alone must not create anything on the server. The account may come only with the
    // tap that follows.
    EXPECT_FALSE(Stored(world, Rules::Roots::Users).Exists());

    player.Tap("Play as guest");
    player.WaitToTap("Face 3");
    player.Tap("Face 3");
    player.Tap("Flag button");
    // Capitals and a word cut short: a search that minded the case or wanted the full name would
    // leave no Canada to tap.
    player.Type("flagSearch", "CANA");
    player.Tap("Canada");
    player.Tap("Cancel search");
    Picture(player, "flags");
    player.Tap("Close");
    // The button "Face 3" belongs to index 3, the fourth head, since LooksOfSoldier counts from 0.
    const Looks chosen{3, "ca"};
    EXPECT_EQ(LooksOfSoldier(player), chosen);

    player.CreateCharacter("a/b");
    EXPECT_TRUE(player.Sees("none of"));
    // Ends in a zero-width space, so on the screen it would look just like "wolf". Each refused
    // name leaves the form open for the next attempt.
    player.CreateCharacter("wolf\u200B");
    EXPECT_TRUE(player.Sees("no hidden characters"));
    // Two characters, one fewer than the shortest name allowed.
    player.CreateCharacter("ab");
    EXPECT_TRUE(player.Sees("at least 3 characters"));
    Picture(player, "character");
    // The capital and the trailing space are there to be removed: the record must hold plain
    // "wolf".
    player.CreateCharacter("Wolf ");
    WaitForMenu(world, player);
    const UserData& record = RecordOf(player);
    EXPECT_EQ(record.GetUsername(), "wolf");
    EXPECT_EQ(record.GetRank(), 1);
    EXPECT_EQ(record.characterProgression.GetZizazurCValue(), 100);
    EXPECT_TRUE(record.haveItemsData.helicopterItems.empty());
    EXPECT_TRUE(player.Sees("wolf"));
    // The looks were picked before the character existed, so this shows that they got from the
    // preview through its creation into the lobby.
    EXPECT_EQ(LooksOfSoldier(player), chosen);
    Picture(player, "first_menu");

    player.Restart();
    // Nothing is tapped after the restart, so the menu can be reached only by an automatic
    // sign-in.
    WaitForMenu(world, player);
    EXPECT_TRUE(player.Sees("wolf"));
    EXPECT_EQ(LooksOfSoldier(player), chosen);
}

TEST_F(SignInJourney, AMistakenGuestGoesBackAndASignOutSurvivesTheGamesEnd) {
    Player& player = world.AddPlayer("phone");
    player.AcceptAgreements();
    player.Tap("Play as guest");
    player.WaitToSee("Create your soldier");
    Picture(player, "creation_with_a_way_back");
    player.Tap("Back");
    player.WaitToTap("Play as guest");
    // Stepping back from the creation must leave no user behind. The check is repeated while the
    // world runs, as the removal may end later than the button's return.
    world.RunUntil([&] { return !Stored(world, Rules::Roots::Users).Exists(); });
    player.Tap("Play as guest");
    player.CreateCharacter("wolf");
    WaitForMenu(world, player);

    player.Tap("settings");
    player.Tap("Sign out");
    player.Tap("Confirm");
    player.WaitToSee("Signing you out");
    // Ends the game in the middle of the sign-out, while its message is still up. The next launch
    // must offer the guest's button and not the menu, and the account must still vanish from the
    // server.
    player.Kill();
    player.Launch();
    player.WaitToTap("Play as guest");
    world.RunUntil([&] { return !Stored(world, Rules::Roots::Users).Exists(); }, 90s);
    // A second player can get this name only if the first one's claim to it went away with the
    // account.
    EXPECT_TRUE(world.PlayerInMenu("Wolf").Sees("wolf")) << "the name is free again";
}

TEST_F(SignInJourney, ASignInThatCannotBeStoredOrReadIsNotLostSilently) {
    Player& player = world.AddPlayer("phone");
    player.AcceptAgreements();
    player.Tap("Play as guest");
    player.WaitToSee("Create your soldier");
    std::filesystem::path file;
    for (const auto& entry : std::filesystem::directory_iterator(player.storage.Path())) {
        // Keeps the last path whose name starts with "sign-in" and otherwise leaves the variable
        // as it was. The search has to run before "Back", while the guest is signed in and the
        // file is there.
        file = entry.path().filename().string().starts_with("sign-in") ? entry.path() : file;
    }
    player.Tap("Back");
    player.WaitToTap("Play as guest");
    // Puts a folder with something in it where the file belongs, so that writing the sign-in
    // fails. It needs "Back" to have removed the file, since no folder can be created beneath a
    // regular file.
    std::filesystem::create_directories(file / "in the way");
    player.Tap("Play as guest");
    player.WaitToSee("Your sign-in is not saved");
    Picture(player, "not_stored");
    // The warning doesn't end the session: the guest can go on to create a soldier and play.
    player.Tap("Confirm");
    player.CreateCharacter("wolf");
    WaitForMenu(world, player);

    const ExpectedErrors named(file.string());
    player.Restart();
    player.WaitToTap("Play as guest");
    player.Tap("Play as guest");
    player.WaitToSee("an earlier sign-in that cannot be read");
    Picture(player, "not_readable");
    // The guest's button must not quietly make a second account when the stored sign-in is
    // unreadable, so wolf's stays the only user.
    EXPECT_EQ(Stored(world, Rules::Roots::Users).ChildCount(), 1u);
}

TEST_F(SignInJourney, TheMenusFlagPickerSortsSavesAndUndoesAFailedSave) {
    Player& player = world.PlayerInMenu("wolf");
    player.Tap("menuFlag");
    player.Type("flagSearch", "zzz");
    player.WaitToSee("No country");
    player.Type("flagSearch", "japan");
    player.Tap("Japan", "Flag");
    // Waits for the message to appear before waiting for it to go. The second wait alone would be
    // over at once if the saving had not begun.
    player.WaitToSee("Saving your flag");
    world.RunUntil([&] { return !player.Sees("Saving your flag"); });
    EXPECT_EQ(LooksOfSoldier(player).flag, "jp");
    const int japan = RecordOf(player).GetCountryFlag();
    EXPECT_EQ(StoredNumber(world, player, UserTree::CountryFlag), japan);

    player.Tap("Cancel search");
    const std::vector<std::string> names = ListedFlags(player);
    // International leads, the current flag follows, and then the alphabet starts. Japan would
    // otherwise stand far below Afghanistan.
    EXPECT_EQ(std::vector(names.begin(), names.begin() + 3),
              (std::vector<std::string>{"International", "Japan", "Afghanistan"}));
    // The accented letter has to sort like a plain o, so "Co" comes before "Cr". By bytes the ô,
    // which starts with 0xC3 in UTF-8, would come after the r and turn the order round.
    EXPECT_LT(std::ranges::find(names, "Côte d'Ivoire"), std::ranges::find(names, "Croatia"));

    player.Tap("Close", "Flag picker");
    world.RunFor(500ms);
    // The place is taken once and both taps go there, whatever the first one has opened on top of
    // it. The second tap, 200 ms later, must not pick a flag that has just appeared under the
    // finger.
    const Engine::Vec2 button = player.PointOf("menuFlag");
    player.TapAt(button);
    world.RunFor(200ms);
    player.TapAt(button);
    world.RunFor(500ms);
    EXPECT_EQ(RecordOf(player).GetCountryFlag(), japan) << "a double tap chooses none";

    // The picker is still open from the double tap. With the cloud stopped the new flag can't be
    // saved, so the record, the message and the soldier's patch must all show that Japan is back.
    world.Servers().StopCloud();
    player.Tap("Albania");
    world.RunUntil([&] { return RecordOf(player).GetCountryFlag() == japan; }, 120s);
    player.WaitToSee("Something went wrong");
    EXPECT_EQ(LooksOfSoldier(player).flag, "jp");
}

TEST_F(SignInJourney, ChangedAgreementsMustBeAcceptedBeforeAnAutomaticSignIn) {
    Player& player = world.PlayerInMenu("wolf");
    // Sets the versions that everybody has accepted who played before the latest change.
    player.Inside([] {
        OptionsManager::Instance()->SetAgreementValue(0, 1);
        OptionsManager::Instance()->SetAgreementValue(1, 1);
    });
    player.Restart();
    player.WaitToSee("Our terms have changed");
    Picture(player, "terms_changed");
    player.Tap("User Agreement");
    player.WaitToSee("Fair play");
    // Opened from the notice, the text is only for reading. The one "Accept" on the notice itself
    // covers both agreements.
    EXPECT_FALSE(player.CanTap("Accept"));
    player.Tap("Back");
    player.Tap("Accept");
    WaitForMenu(world, player);

    // A second start without any tap shows that the accepted versions were stored, and not just
    // kept for the running game.
    player.Restart();
    WaitForMenu(world, player);
}

TEST_F(SignInJourney, LanguageRegionAndSupportAreAtHandBeforeSigningIn) {
    Player& player = world.AddPlayer("phone");
    player.WaitToTap("authGuest");
    player.Tap("Support");
    Picture(player, "support");
    for (const char* channel : {"Community chat", "Support e-mail", "News and updates"}) {
        player.Tap(channel);
    }
    // Compares the whole list, so each button must open exactly one address, in the order of the
    // taps. The %20 is the encoded space in the subject.
    EXPECT_EQ(player.device.openedAddresses,
              (std::vector<std::string>{
                  "https://example.org/morvask2/community",
                  "mailto:support@example.org?subject=Morvask%202&body=", "https://example.org/morvask2/social"}));
    player.Tap("Close");

    player.Tap("Language and region");
    player.Tap("Japan");
    Picture(player, "language");
    player.Tap("Français");
    // From here on the buttons go by their object names, because their captions are now French.
    player.Tap("authContinue");
    player.Restart();
    player.WaitToTap("authGuest");
    // Both choices are read after the restart, so they must come from what the device stored.
    EXPECT_EQ(player.Inside(LocalizationSystem::GetLanguage), LocalizationSystem::Language::french);
    EXPECT_EQ(player.Inside(NetworkRegions::GetRegion), static_cast<int>(NetworkRegions::Region::japan));

    // 1024 by 768 is 4:3 and 1680 by 720 is 21:9, a narrow and a very wide shape for the same
    // screen.
    player.SetScreenSize(1024, 768);
    Picture(player, "methods_4_3");
    player.SetScreenSize(1680, 720);
    Picture(player, "methods_21_9");
}

TEST_F(SignInJourney, NoComplaintOutlastsItsLanguage) {
    Player& player = world.AddPlayer("phone");
    player.AcceptAgreements();
    player.Tap("authWithMail");
    // Sends the form while it is empty to raise a complaint in English, which must be gone when
    // the form returns in French.
    player.Tap("authSignIn");
    EXPECT_TRUE(player.Sees("Please fill in every field"));
    player.Tap("Language and region");
    player.Tap("Français");
    player.Tap("authContinue");
    player.WaitToTap("authSignIn");
    EXPECT_FALSE(player.Sees("Please fill in every field"));
}

}  // namespace
}  // namespace Testing
