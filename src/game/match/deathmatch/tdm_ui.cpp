/*
 * Shows the panels of a team deathmatch and passes the player's clicks on. TDM_Manager pushes in
 * player lists, scores and changes of screen, and the deploy and team buttons call back into it,
 * so the rules of the match stay there. Scores and players arrive by team number and are sorted
 * into own and opposing side by the local team code at that moment, so they must be sent again
 * after a switch of team. The deploy countdown and the killer's card run on delays of their own.
 */
#include "game/match/deathmatch/tdm_ui.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/core/waits.h"
#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/button.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/match/deathmatch/tdm_manager.h"
#include "game/match/deathmatch/team_choice.h"
#include "game/match/mode/game_mode_helper.h"
#include "game/match/mode/relay_extensions.h"
#include "game/services/items/item_names.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2::UI {
namespace {

using Network::RelayExtensions::GetLocalTeamCode;

constexpr double KillCamDelaySeconds = 2;

const GameManagement::GameModeProfile& Profile() {
    return GameManagement::GameModeHelper::Instance()->GameModeProfile;
}

void SetNumber(const std::vector<Ref<Ui::Text>>& texts, int number) {
    for (const Ref<Ui::Text>& text : texts) {
        text->SetText(std::to_string(number));
    }
}

void ShowSide(const TDM_UI::SideUI& side, const GameManagement::GameTeam& team,
              const std::vector<TDMPlayerEntry>& members) {
    for (const Ref<Ui::Image>& icon : side.icons) {
        icon->SetPicture(DynamicIcons::Instance()->GetGameTeamIcon(static_cast<int>(team.squad)));
    }
    side.fullName->SetText(team.GetTeamName());
    side.shortName->SetText(team.GetTeamShortName());

    // The number of rows is fixed by the scene. With 5 rows and 3 members, rows 0 to 2 are filled
    // and rows 3 and 4 hidden; members beyond the last row are not shown.
    for (std::size_t row = 0; row < side.rows.size(); ++row) {
        side.rows[row]->GetEntity().SetActive(row < members.size());
        if (row < members.size()) {
            side.rows[row]->SetupPlayer(members[row]);
        }
    }
}

}  // namespace

void ScoreboardPlayerEntry::SetupPlayer(const TDMPlayerEntry& player) {
    CountryFlag->SetPicture(CountryFlags::Instance()->GetFlagIconToID(player.Flag));
    Rank->SetPicture(DynamicIcons::Instance()->GetRankIcon(player.Level));
    // Players' names go through SetLiteral, here and on the killer's card, unlike the game's own
    // texts.
    Username->SetLiteral(player.Username);
    Kill->SetText(std::to_string(player.Kill));
    Death->SetText(std::to_string(player.Death));
}

void TDM_UI::OnCreate() {
    // The player first sees the deploy screen with a disabled button and the loading sign. The
    // button waits for the countdown that follows his first team, the scoreboard for the first
    // complete entry.
    SetActiveDeployButton(false);
    SetActiveScoreboard(false);
    SetActiveWaitCamera(true);
    SetDeployCanvas();
}

void TDM_UI::SetScoreboard(const std::vector<TDMPlayerEntry>& players) {
    const std::uint8_t ownTeam = GetLocalTeamCode();
    // Without a team of his own, there is no way to tell which side is the viewer's.
    if (ownTeam == 0) {
        return;
    }
    std::vector<TDMPlayerEntry> ours;
    std::vector<TDMPlayerEntry> theirs;
    for (const TDMPlayerEntry& player : players) {
        if (player.Level != 0 && player.Team != 0) {
            // Sorted by kills, highest first. Equals keep their order.
            std::vector<TDMPlayerEntry>& side = player.Team == ownTeam ? ours : theirs;
            // With kills of 7, 5, 5 and 2 in the list, another 5 goes in after the second 5 and
            // before the 2. The list has to be in descending order before each insertion, which
            // inserting one by one ensures.
            side.insert(std::ranges::upper_bound(side, player.Kill, std::greater(), &TDMPlayerEntry::Kill), player);
        }
    }
    // Until at least one player has both a level and a team, the loading sign stays.
    SetActiveScoreboard(!ours.empty() || !theirs.empty());

    ShowSide(ourTeam, Profile().GetTeam(ownTeam), ours);
    const std::uint8_t otherTeam = TDM::OpposingTeam(ownTeam);
    ShowSide(opposingTeam, Profile().GetTeam(otherTeam), theirs);
    // Counts all players, not just the listed opponents, because someone whose level has not
    // arrived yet already takes up a place. TDM_Manager tests the size again on the click.
    Deploy.changeTeamButton->SetInteractable(std::ranges::count(players, otherTeam, &TDMPlayerEntry::Team) <
                                             GameValues::TDM_TEAM_SIZE);
}

void TDM_UI::SetActiveScoreboard(bool state) {
    Deploy.Scoreboard->SetAlpha(state ? 1 : 0);
    Deploy.ScoreboardLoading->SetActive(!state);
}

void TDM_UI::SetScoreTexts(int team1, int team2) {
    SetNumber(scoreGoals, Profile().tdm_KillGoal);
    if (const std::uint8_t ownTeam = GetLocalTeamCode(); ownTeam != 0) {
        // For a viewer in team 2, scores of 12 and 9 appear as 9 for his side and 12 for the
        // opponents.
        SetNumber(ourTeam.scores, ownTeam == 1 ? team1 : team2);
        SetNumber(opposingTeam.scores, ownTeam == 1 ? team2 : team1);
    }
}

// ---- Deploying

void TDM_UI::SetDeployCanvas() {
    SetActiveDeploy(true);
    ScoreMini->SetAlpha(0);
}

void TDM_UI::ActiveGameCanvas() {
    SetActiveDeploy(false);
    ScoreMini->SetAlpha(1);
}

void TDM_UI::SetActiveDeploy(bool state) {
    Deploy.Main->SetVisible(state);
}

void TDM_UI::SetActiveWaitCamera(bool state) {
    Deploy.WaitCamera->SetActive(state);
    optionsButton->SetActive(state);
}

void TDM_UI::SetDeployButtonState(int seconds) {
    Start(CountDownToDeploy(seconds));
}

Task<> TDM_UI::CountDownToDeploy(int seconds) {
    for (int count = seconds; count > 0; --count) {
        co_await Delay(1.0);
        Deploy.DeployButtonText->SetText(
            fmt::format("{} {}", LocalizationSystem::GetLocalisedValue("timeToDeploy"), count));
    }
    SetActiveDeployButton(true);
}

void TDM_UI::SetActiveDeployButton(bool state) {
    // The label is set in both states, which also replaces what the countdown left there. A
    // disabled button therefore reads the same until a countdown writes to it.
    Deploy.DeployButtonText->SetText(LocalizationSystem::GetLocalisedValue("deploy"));
    Deploy.DeployButton->SetInteractable(state);
}

void TDM_UI::OnClickDeployButton() {
    // Disabled before the request, so a second click cannot deploy the soldier again. Only the end
    // of the next countdown enables it.
    SetActiveDeployButton(false);
    TDM::TDM_Manager::Instance()->DeployRequest();
}

void TDM_UI::OnClickChangeTeamButton() {
    // Team 0 has no opposing team, so the click does nothing until a team is assigned.
    if (const std::uint8_t ownTeam = GetLocalTeamCode(); ownTeam != 0) {
        TDM::TDM_Manager::HandleSwitchTeam(TDM::OpposingTeam(ownTeam));
    }
}

void TDM_UI::OnClickOptionsButton() {
    Events::Get().OptionsRequest.Call(OptionsRequestFrom::Match);
}

// ---- The killer's card, and the end

void TDM_UI::SetActiveKillCam(const Structures::KillFeed& info) {
    // Drops a card that is still waiting, so only the latest killer is shown. The lambda holds a
    // copy of info, since the caller's object may be gone when the delay ends.
    killCamDelay.Stop();
    killCamDelay = After(KillCamDelaySeconds, [this, info] { ShowKillCam(info); });
}

void TDM_UI::ShowKillCam(const Structures::KillFeed& info) {
    const DynamicIcons& icons = *DynamicIcons::Instance();
    KillCamUI.Username->SetLiteral(info.Killer);
    KillCamUI.CountryFlag->SetPicture(CountryFlags::Instance()->GetFlagIconToID(info.KillerFlag));
    KillCamUI.Rank->SetText(std::to_string(info.KillerLevel));
    KillCamUI.RankImage->SetPicture(icons.GetRankIcon(info.KillerLevel));
    KillCamUI.WeaponImage->SetPicture(icons.GetWeaponIcons(info.GunID));
    KillCamUI.WeaponName->SetText(Item::GetWeaponNameToID(info.GunID));
    // The card is revealed only after its fields are filled, so the previous killer does not show
    // through.
    SetActiveKillCam(true);
}

void TDM_UI::SetActiveKillCam(bool state) {
    // Stopping the delay matters when hiding: a card still waiting would otherwise appear after
    // the screen has moved on.
    killCamDelay.Stop();
    KillCamUI.Main->SetAlpha(state ? 1 : 0);
}

void TDM_UI::FinishRound(int team1, int team2) {
    SetActiveWaitCamera(true);
    // Also cancels a card that is still waiting, which would otherwise come up over the result.
    SetActiveKillCam(false);
    SetActiveDeploy(false);
    ScoreMini->SetAlpha(0);

    // The lead is seen from the viewer's side: with scores of 40 and 50, a player in team 2 gets
    // 10 and has won, one in team 1 gets -10 and has lost. At 0, outcome holds the lost text, but
    // the draw is chosen instead.
    const int lead = GetLocalTeamCode() == 1 ? team1 - team2 : team2 - team1;
    const char* outcome = lead > 0 ? "roundWon" : "roundLost";
    resultTitle->SetText(LocalizationSystem::GetLocalisedValue(lead == 0 ? "roundDrawn" : outcome));
    result->SetVisible(true);
}

}  // namespace Kestrum::Morvask2::UI
