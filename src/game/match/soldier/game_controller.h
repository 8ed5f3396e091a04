#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "online/relay/relay_value.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::GameManagement {

/// The rules and the soldiers of a match scene. It is on the entity tagged "GameController".
class GameController final : public Component {
public:
    using Soldier = Ref<Player::PlayerBehaviour>;

    /// Empty outside a match.
    static Ref<GameController> Instance();

    bool friendlyFire = false;
    bool respawn = false;   ///< Whether a dead player's view fades to black.
    float respawnTime = 2;  ///< s; the fade to black takes two seconds less

    void SetFriendlyFireState(bool state) { friendlyFire = state; }

    std::vector<Soldier> Soldiers() const;

    // Each returns nothing if there is no such soldier. Only the result of the first is cached.
    Soldier LocalPlayerBehaviour();
    Soldier GetMyPlayerBehavior() const;
    Soldier GetPlayerBehaviourWithActorNr(int actorNumber) const;
    Soldier GetPlayerBehaviourWithPlayer(const Online::PlayerRef& player) const;
    Soldier GetPlayerBehaviourWithUserID(std::string_view userId) const;

    /// -1 for an unknown player.
    int GetPlayerLevel(std::string_view userId) const;
    /// -2 without a local soldier.
    int GetMyViewId();
    /// -1 for an actor without a soldier.
    int GetViewIdWithActorNumber(int actorNumber) const;

private:
    Soldier m_LocalPlayerBehaviour;
};

}  // namespace Kestrum::Morvask2::GameManagement
