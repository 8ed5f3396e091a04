/*
 * Runs a team deathmatch on each client, from entering the room to the end of the round. Shared
 * properties drive it: OnStart resets the local team to 0, the change that comes back leads to
 * AssignTeam, and the change this causes starts the first deploy countdown. From then on, control
 * circles through DeployRequest, OnKillPlayer and LocalPlayerRespawn back to the deploy screen. A
 * client publishes only its own player's kills and deaths, yet compares the shared scores with the
 * goal itself and so finishes the round on its own. Once the state is Finish, deployments, kills
 * and score updates are refused.
 */
#include "game/match/deathmatch/tdm_manager.h"

#include <algorithm>

#include "engine/core/waits.h"
#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/deathmatch/tdm_ui.h"
#include "game/match/deathmatch/team_choice.h"
#include "game/match/feed/kill_feed_manager.h"
#include "game/match/mode/game_mode_helper.h"
#include "game/match/mode/relay_extensions.h"
#include "game/match/mode/spawn_point.h"
#include "game/match/soldier/camera/kill_cam.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_camera.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/record/user_data.h"
#include "game/services/rooms/game_values.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::TDM {
namespace {

using namespace Network::RelayExtensions;
using GameManagement::GameController;
using Online::PlayerRef;
using Online::Relay;
using Player::PlayerBehaviour;

constexpr int DeploySeconds = 3;
constexpr double DeployScreenDelay = 1;  ///< How long a dead soldier waits below the map for the deploy screen.

// The count includes the local player if he is on that team, which decides between < and > in the
// checks that use it.
int MembersOf(std::uint8_t team) {
    return static_cast<int>(std::ranges::count(Relay().Players(), team, GetTeamCode));
}

bool CanJoinTeam(std::uint8_t checkTeamCode) {
    // His own team is refused first, so the count never includes the local player and < leaves a
    // place for him. With a team size of 5, a team of 4 passes and a team of 5 does not.
    return checkTeamCode != GetLocalTeamCode() && MembersOf(checkTeamCode) < GameValues::TDM_TEAM_SIZE;
}

void AssignTeam() {
    const int ownActor = Relay().LocalPlayer()->actor;
    // Several new players may choose at the same moment from the same team sizes. Each counts the
    // teamless players with a lower actor number, so waiting actors 3, 5 and 8 get 0, 1 and 2, and
    // ChooseTeam can tell them apart.
    const auto waitingAhead = std::ranges::count_if(Relay().Players(), [&](const PlayerRef& player) {
        return player->actor < ownActor && GetTeamCode(player) == 0;
    });
    Relay().JoinTeam(ChooseTeam(MembersOf(1), MembersOf(2), static_cast<int>(waitingAhead)));
}

bool IsBesideAnother(Vec3 place) {
    constexpr float Clearance = 8;  // m
    // Soldiers of both teams count here, whether alive or not, unlike in the view test below.
    return std::ranges::any_of(GameController::Instance()->Soldiers(), [&](const Ref<PlayerBehaviour>& soldier) {
        return glm::distance(soldier->playerObject->Position(), place) < Clearance;
    });
}

bool IsInAnOpponentsView(Vec3 place) {
    constexpr float Range = 40;  // m
    constexpr Vec3 Eyes{0, 1.6f, 0};
    return std::ranges::any_of(GameController::Instance()->Soldiers(), [&](const Ref<PlayerBehaviour>& soldier) {
        // Where the opponent is looking plays no part; a clear line within range is enough.
        // Because the eye height shifts the start of the ray and not its direction, the ray also
        // ends 1.6 m above the opponent's position. The cheap conditions come first, so that a ray
        // is cast only for living, deployed opponents nearby.
        const Vec3 way = soldier->playerObject->Position() - place;
        return soldier->Team != GetLocalTeamCode() && soldier->IsAlive() && !soldier->IsAwaitingDeployment() &&
               glm::length(way) < Range &&
               !Physics::Raycast({place + Eyes, way}, glm::length(way), {.layers = SceneryLayers});
    });
}

/// Returns a place for the local soldier in the area in which both teams deploy. If possible, it is away from other
/// soldiers and out of every opponent's sight.
Vec3 PickPlace(const GameManagement::SpawnPoint& area) {
    constexpr int HiddenDraws = 16;
    constexpr int MostDraws = 32;
    Vec3 place;
    // Draws 0 to 15 must be both clear of others and hidden. Draws 16 to 31 need only be clear, so
    // a crowded map still yields a place. If none fits, the last draw is used as it is, so the
    // caller gets a place in any case.
    for (int draw = 0; draw < MostDraws; ++draw) {
        place = area.GetSpawnPosition();
        if (!IsBesideAnother(place) && (draw >= HiddenDraws || !IsInAnOpponentsView(place))) {
            break;
        }
    }
    return place;
}

// Both players are dereferenced, so neither may be empty. OnKillPlayer checks this before each
// call.
Structures::KillFeed DescribeKill(const PlayerRef& killer, const PlayerRef& victim, int weaponId, bool headShot) {
    return {.Killer = killer->nickname,
            .Killed = victim->nickname,
            .HeadShot = headShot,
            .GunID = weaponId,
            .KillerTeam = GetTeamCode(killer),
            .KillerFlag = GetPlayerFlag(killer),
            .KilledFlag = GetPlayerFlag(victim),
            .KillerLevel = GetPlayerLevel(killer)};
}

}  // namespace

void TDM_Manager::OnStart() {
    if (!Relay().InRoom()) {
        return;  // The connection was lost while the scene was loading. The player is told already.
    }
    // The handlers must be in place before JoinTeam(0) below, because the choice of a team starts
    // from the property change which that call causes.
    Relay().playerPropertiesChanged.Add(this, &TDM_Manager::OnPlayerPropertiesChanged);
    Relay().playerLeft.Add(this, &TDM_Manager::RefreshPlayers);
    Relay().roomPropertiesChanged.Add(this, [this](const Online::RelayTable& changes) {
        if (changes.Contains(GameValues::TEAM1_SCORE) || changes.Contains(GameValues::TEAM2_SCORE)) {
            RefreshScores();
        }
    });

    const UserData& user = *UserData::Instance();
    Relay().JoinTeam(0);
    // The soldier is created at the waiting position and stays out of play until DeployRequest
    // moves him onto the map.
    Relay().CreateObject(Player::SoldierTemplatePath, Player::WaitingPosition, Quat(), {user.GetUsername()});
    SetPlayerFirstProperties(static_cast<std::uint8_t>(user.GetCountryFlag()),
                             static_cast<std::uint8_t>(user.GetRank()), 0, 0);
    ShowPresence();
    Kestrum::UI::LoadingSceneManager::Instance()->LoadLevelFinish();
}

void TDM_Manager::OnCreatePlayer(Player::PlayerBehaviour& soldier) {
    localPlayer = soldier;
}

// ---- Teams

void TDM_Manager::HandleSwitchTeam(std::uint8_t newTeamCode) {
    // Only asks for the change; the rest happens in OnLocalTeamChanged when the new property
    // arrives. Two clients may both pass this test for the last place, which is sorted out there.
    if (CanJoinTeam(newTeamCode)) {
        Relay().JoinTeam(newTeamCode);
    }
}

void TDM_Manager::OnPlayerPropertiesChanged(const PlayerRef& player, const Online::RelayTable& changes) {
    if (player->isLocal && changes.Contains(GameValues::PLAYER_TEAM)) {
        OnLocalTeamChanged();
    }
    RefreshPlayers();
}

void TDM_Manager::OnLocalTeamChanged() {
    const std::uint8_t team = GetLocalTeamCode();
    if (team == 0) {
        AssignTeam();
        return;
    }
    // All clients receive the changes of team in the same order. If too many players join a team at once, the last one
    // finds it too full here, and switches.
    if (MembersOf(team) > GameValues::TDM_TEAM_SIZE) {
        HandleSwitchTeam(OpposingTeam(team));
    }
    // Scores that arrived while the player had no team were skipped, so they are caught up on
    // here. This may find the goal already reached and finish the round, which is why the state is
    // tested afterwards.
    RefreshScores();
    // The exchange returns the old flag, so only the first team starts a countdown. Later switches
    // leave the deploy button as it is.
    if (!std::exchange(TeamFirstSetup, true) && state != GameState::Finish) {
        screen->SetDeployButtonState(DeploySeconds);
    }
}

void TDM_Manager::RefreshPlayers() {
    std::vector<UI::TDMPlayerEntry> entries;
    for (const PlayerRef& player : Relay().Players()) {
        // A player may be listed before his soldier exists on this client. He still gets a
        // scoreboard entry, and a later refresh sets the soldier's team.
        if (const auto soldier = GameController::Instance()->GetPlayerBehaviourWithPlayer(player)) {
            soldier->SetTeam(GetTeamCode(player));
        }
        entries.push_back({.Username = player->nickname,
                           .Level = GetPlayerLevel(player),
                           .Flag = GetPlayerFlag(player),
                           .Team = GetTeamCode(player),
                           .Kill = GetKills(player),
                           .Death = GetDeaths(player)});
    }
    screen->SetScoreboard(entries);
}

// ---- Life and death

void TDM_Manager::DeployRequest() {
    // The round can end between the countdown and the click, so the state is checked here and not
    // just on the screen.
    if (state == GameState::Finish || !localPlayer) {
        return;
    }
    screen->SetActiveWaitCamera(false);
    screen->ActiveGameCanvas();
    // The character controller is off during the jump and comes back only when position and view
    // are set.
    localPlayer->SetCharacterController(false);
    const GameManagement::SpawnPoint& map = *SpawnPoints.front();
    const Vec3 place = PickPlace(map);
    localPlayer->SetPosition(place);
    // Turns the soldier towards the middle of the area. The height difference is dropped first, so
    // only the heading changes; if the middle lies straight along Forward, the angle is 0.
    const Vec3 toMiddle = Flat(map.GetEntity().Position() - place);
    localPlayer->playerCompoments.playerCameraScript->LookAbout(SignedAngle(Axis::Forward, toMiddle, Axis::Up));
    localPlayer->SetCharacterController(true);
    localPlayer->SetPlayingState(true);
    if (MembersOf(OpposingTeam(GetLocalTeamCode())) == 0) {
        localPlayer->SendPlayerNotification(LocalizationSystem::GetLocalisedValue("noOpponents"),
                                            Kestrum::UI::PlayerNotificationType::info);
    }
}

void TDM_Manager::OnKillPlayer(PlayerRef killer, PlayerRef deadPerson, int weaponId, bool headShot) {
    if (!deadPerson) {
        return;
    }
    if (state == GameState::Finish) {
        // The round is over, so a kill no longer counts if its message arrives only now.
        GameCore::KillCam::Instance()->TurnOffKillCam();
        return;
    }
    // The victim's client records the death and the killer's client records the kill, so each is
    // counted once although other clients may get the call too. A player who kills himself takes
    // the first branch and earns his team nothing. Without a killer, the death counts but no card
    // is shown.
    if (deadPerson->isLocal) {
        PostDeaths(1);
        if (killer) {
            screen->SetActiveKillCam(DescribeKill(killer, deadPerson, weaponId, headShot));
        }
        StartLocalPlayerRespawn();
    } else if (killer && killer->isLocal) {
        if (const std::uint8_t team = GetLocalTeamCode(); team != 0) {
            SetTeamScore(team, 1);
            PostKill(1);
        }
        GameManagement::KillFeedManager::SendKillMessageEvent(DescribeKill(killer, deadPerson, weaponId, headShot));
    }
}

void TDM_Manager::StartLocalPlayerRespawn() {
    // The routine is kept so that FinishRound can stop it.
    respawn = Start(LocalPlayerRespawn());
}

Task<> TDM_Manager::LocalPlayerRespawn() {
    co_await Delay(GameValues::PLAYER_RESPAWN_TIME);
    // The soldier may have gone during the wait, so he is checked again before use.
    if (!localPlayer) {
        co_return;
    }
    localPlayer->TDM_ResetPlayer();
    if (!GameCore::KillCam::Instance()->mainCamera->IsEnabled()) {
        screen->SetActiveWaitCamera(true);  // Without a killer there is nothing else to see.
    }
    co_await Delay(DeployScreenDelay);
    ReadyToDeployScene();
}

void TDM_Manager::ReadyToDeployScene() {
    GameCore::KillCam::Instance()->TurnOffKillCam();
    screen->SetActiveKillCam(false);
    screen->SetActiveWaitCamera(true);
    screen->SetDeployCanvas();
    screen->SetDeployButtonState(DeploySeconds);
}

// ---- The score

void TDM_Manager::RefreshScores() {
    // Refusing after the finish also keeps FinishRound from running again when a late score
    // arrives.
    if (state == GameState::Finish || GetLocalTeamCode() == 0) {
        return;  // A new player needs a team before he can win or lose.
    }
    const int team1 = GetRoomScore(1);
    const int team2 = GetRoomScore(2);
    screen->SetScoreTexts(team1, team2);
    // The test is >= because two kills close together can carry a score past the goal without this
    // client seeing the exact number.
    if (std::max(team1, team2) >= GameManagement::GameModeHelper::Instance()->GameModeProfile.tdm_KillGoal) {
        FinishRound();
    }
}

void TDM_Manager::FinishRound() {
    // Set first, so that whatever the steps below set off already finds the round over.
    state = GameState::Finish;
    if (Relay().IsMaster()) {
        Relay().SetRoomOpen(false);
    }
    // A respawn still waiting would otherwise bring the deploy screen up over the result.
    respawn.Stop();
    GameCore::KillCam::Instance()->TurnOffKillCam();
    screen->FinishRound(GetRoomScore(1), GetRoomScore(2));
    // There may be no soldier yet if the goal was already reached when this player joined.
    if (localPlayer) {
        localPlayer->FinishRound();
    }
}

/// Lets new players into the room again, in case the previous master has closed it. After the round it stays closed.
void TDM_Manager::OnBecameMaster() {
    Relay().SetRoomOpen(state != GameState::Finish);
}

}  // namespace Kestrum::Morvask2::TDM
