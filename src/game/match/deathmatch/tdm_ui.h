#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/ui/forward.h"
#include "game/base/framework/singleton.h"
#include "game/match/feed/kill_feed.h"

namespace Kestrum::Morvask2::UI {

struct TDMPlayerEntry {
    std::string Username;
    int Level = 0;  ///< 0 until the player's properties have arrived.
    int Flag = 0;
    std::uint8_t Team = 0;
    int Kill = 0;
    int Death = 0;
};

/// One row of the scoreboard.
class ScoreboardPlayerEntry final : public Component {
public:
    Ref<Ui::Image> CountryFlag;
    Ref<Ui::Image> Rank;
    Ref<Ui::Text> Username;
    Ref<Ui::Text> Kill;
    Ref<Ui::Text> Death;

    void SetupPlayer(const TDMPlayerEntry& player);
};

/// The killer's card.
struct KillCamUI {
    Ref<Ui::Group> Main;
    Ref<Ui::Image> CountryFlag;
    Ref<Ui::Text> Username;
    Ref<Ui::Text> Rank;
    Ref<Ui::Image> RankImage;
    Ref<Ui::Image> WeaponImage;
    Ref<Ui::Text> WeaponName;
};

/// The screens of a team deathmatch: the deploy screen with the scoreboard, the small score, the killer's card and the
/// result. Teams appear as the viewer's own and the opposing one.
class TDM_UI final : public Component {
public:
    /// The scene's instance, or empty.
    static Ref<TDM_UI> Instance() { return SceneInstance<TDM_UI>(); }

    /// Everything that shows one team, on any of the panels.
    struct SideUI {
        std::vector<Ref<Ui::Text>> scores;
        std::vector<Ref<Ui::Image>> icons;
        Ref<Ui::Text> shortName;
        Ref<Ui::Text> fullName;
        std::vector<Ref<ScoreboardPlayerEntry>> rows;
    };

    struct DeployUI {
        Ref<Ui::Group> Main;
        Ref<Ui::Group> Scoreboard;
        Ref<Entity> ScoreboardLoading;
        Ref<Ui::Button> changeTeamButton;  ///< Greyed out while the other team is full.
        Ref<Ui::Button> DeployButton;
        Ref<Ui::Text> DeployButtonText;
        Ref<Entity> WaitCamera;  ///< Looks at the map while the player is out of play.
    };

    SideUI ourTeam;
    SideUI opposingTeam;
    std::vector<Ref<Ui::Text>> scoreGoals;
    DeployUI Deploy;
    Ref<Ui::Group> ScoreMini;
    UI::KillCamUI KillCamUI;
    Ref<Ui::Group> result;
    Ref<Ui::Text> resultTitle;
    Ref<Entity> optionsButton;  ///< Visible while the soldier's HUD, which has its own options button, is hidden.

    /// While the viewer has no team, SetScoreboard does nothing, and SetScoreTexts shows only the kill goal.
    void SetScoreboard(const std::vector<TDMPlayerEntry>& players);
    void SetScoreTexts(int team1, int team2);

    /// Enables the deploy button after a countdown.
    void SetDeployButtonState(int seconds);
    /// Shows the deploy screen in place of the small score.
    void SetDeployCanvas();
    /// Shows the small score in place of the deploy screen.
    void ActiveGameCanvas();
    void SetActiveWaitCamera(bool state);
    /// On the victim's client: shows the killer's card two seconds later, unless it is hidden meanwhile.
    void SetActiveKillCam(const Structures::KillFeed& info);
    /// Shows or hides the killer's card at once.
    void SetActiveKillCam(bool state);
    void FinishRound(int team1, int team2);

    void OnClickChangeTeamButton();
    void OnClickDeployButton();
    void OnClickOptionsButton();

    void OnCreate() override;

private:
    Task<> CountDownToDeploy(int seconds);
    void SetActiveDeploy(bool state);
    void SetActiveScoreboard(bool state);
    void SetActiveDeployButton(bool state);
    void ShowKillCam(const Structures::KillFeed& info);

    Routine killCamDelay;
};

}  // namespace Kestrum::Morvask2::UI
