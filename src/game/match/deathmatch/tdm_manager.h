#pragma once

#include <cstdint>
#include <vector>

#include "game/match/mode/match_controller.h"
#include "online/relay/relay_value.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::GameManagement {
class SpawnPoint;
}

namespace Kestrum::Morvask2::UI {
class TDM_UI;
}

namespace Kestrum::Morvask2::TDM {

/// The controller of a team deathmatch, on the entity named "TDM_Manager". On each client, it picks the local player's
/// team, publishes his kills and deaths, adds the kills to his team's score, and ends the round at the kill goal.
class TDM_Manager final : public GameManagement::MatchController {
public:
    enum class GameState { Waiting, Playing, Finish };

    std::vector<Ref<GameManagement::SpawnPoint>> SpawnPoints;  ///< Both teams deploy at the first one.
    Ref<UI::TDM_UI> screen;
    Ref<Player::PlayerBehaviour> localPlayer;

    /// Empty outside a team deathmatch.
    static Ref<TDM_Manager> Instance() { return MatchController::Instance().As<TDM_Manager>(); }

    GameState State() const { return state; }

    void OnCreatePlayer(Player::PlayerBehaviour& soldier) override;
    void OnKillPlayer(Online::PlayerRef killer, Online::PlayerRef deadPerson, int weaponId, bool headShot) override;
    /// Puts the local soldier into play.
    void DeployRequest();
    /// Moves the local player to a team, unless that team is full.
    static void HandleSwitchTeam(std::uint8_t newTeamCode);

    void OnStart() override;

private:
    void OnPlayerPropertiesChanged(const Online::PlayerRef& player, const Online::RelayTable& changes);
    void OnLocalTeamChanged();
    void RefreshPlayers();
    void RefreshScores();
    void StartLocalPlayerRespawn();
    Task<> LocalPlayerRespawn();
    void ReadyToDeployScene();
    void FinishRound();
    void OnBecameMaster() override;

    GameState state = GameState::Waiting;
    bool TeamFirstSetup = false;
    Routine respawn;
};

}  // namespace Kestrum::Morvask2::TDM
