/*
 * Finds soldiers in the current scene by the player who controls them, by user ID or by ownership.
 * Each of these searches goes through the root entities again, and only the local player's soldier
 * is remembered. A search without a match gives an empty reference, which the methods that return
 * a number turn into a negative value.
 */
#include "game/match/soldier/game_controller.h"

#include <algorithm>

#include "engine/scene/scene.h"
#include "game/base/framework/singleton.h"
#include "game/match/soldier/player_behaviour.h"
#include "online/relay/room.h"

namespace Kestrum::Morvask2::GameManagement {

namespace {

template <class Test>
GameController::Soldier FirstOf(const std::vector<GameController::Soldier>& soldiers, Test matches) {
    // `matches` gets the soldier himself, so no entry of the list may be empty. Soldiers() adds
    // only those it found.
    const auto first = std::ranges::find_if(soldiers, [&](const auto& soldier) { return matches(*soldier); });
    return first != soldiers.end() ? *first : nullptr;
}

}  // namespace

Ref<GameController> GameController::Instance() {
    return SceneInstance<GameController>();
}

/// Soldiers are root entities, so there is no need to search the whole tree.
std::vector<GameController::Soldier> GameController::Soldiers() const {
    // The list is built anew for each call, so it holds no soldier who has left, but frequent
    // calls cost a pass over all roots.
    std::vector<Soldier> soldiers;
    for (const Entity& root : CurrentWorld().Roots()) {
        if (const Soldier soldier = root.Get<Player::PlayerBehaviour>()) {
            soldiers.push_back(soldier);
        }
    }
    return soldiers;
}

GameController::Soldier GameController::LocalPlayerBehaviour() {
    // Searches again as long as the reference is empty, so a call before the soldier exists does
    // no harm.
    if (!m_LocalPlayerBehaviour) {
        m_LocalPlayerBehaviour = GetMyPlayerBehavior();
    }
    return m_LocalPlayerBehaviour;
}

GameController::Soldier GameController::GetMyPlayerBehavior() const {
    return FirstOf(Soldiers(), [](const Player::PlayerBehaviour& soldier) { return soldier.IsMine(); });
}

GameController::Soldier GameController::GetPlayerBehaviourWithActorNr(int actorNumber) const {
    return FirstOf(Soldiers(), [&](const Player::PlayerBehaviour& soldier) {
        const Online::PlayerRef controller = soldier.onlinePlayer.pw->Controller();
        // A soldier may have no controller at the moment, and he then matches no actor number.
        return controller && controller->actor == actorNumber;
    });
}

GameController::Soldier GameController::GetPlayerBehaviourWithPlayer(const Online::PlayerRef& player) const {
    return player ? GetPlayerBehaviourWithUserID(player->userId) : nullptr;
}

GameController::Soldier GameController::GetPlayerBehaviourWithUserID(std::string_view userId) const {
    return FirstOf(Soldiers(), [&](const Player::PlayerBehaviour& soldier) { return soldier.userId == userId; });
}

int GameController::GetPlayerLevel(std::string_view userId) const {
    const Soldier soldier = GetPlayerBehaviourWithUserID(userId);
    // -1 means that no soldier has this user ID.
    return soldier ? soldier->playerItems.allValues.level : -1;
}

int GameController::GetMyViewId() {
    const Soldier soldier = LocalPlayerBehaviour();
    // -2 differs from the -1 of GetViewIdWithActorNumber, so two missing soldiers do not compare
    // as the same one.
    return soldier ? soldier->onlinePlayer.pw->Id() : -2;
}

int GameController::GetViewIdWithActorNumber(int actorNumber) const {
    const Soldier soldier = GetPlayerBehaviourWithActorNr(actorNumber);
    return soldier ? soldier->onlinePlayer.pw->Id() : -1;
}

}  // namespace Kestrum::Morvask2::GameManagement
