#pragma once

#include "engine/core/math.h"
#include "game/base/framework/singleton.h"
#include "online/relay/relay_value.h"
#include "online/transport/disconnect_cause.h"

namespace Online {
class NetworkView;
}

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::GameManagement {

/// What the controllers of both modes have in common: they announce the scene, leave it, report a lost connection, and
/// put the room in order when the player becomes its master. Soldiers know their match only as this class. A match
/// scene has exactly one.
class MatchController : public Component {
public:
    /// Empty outside a match.
    static Ref<MatchController> Instance() { return SceneInstance<MatchController>(); }

    /// Leaves the room for the main menu.
    void LeaveGame();

    /// In an operation, returns where the local soldier respawns.
    virtual Vec3 GetRandomSoldierSpawnPoint() { return {}; }
    /// Called in a team deathmatch when the local soldier has been created. He is not deployed yet.
    virtual void OnCreatePlayer(Player::PlayerBehaviour& /*soldier*/) {}
    /// Called on every client of a team deathmatch. `killer` is empty if that player has left, and also after a fall,
    /// when `weaponId` is -1. The victim's HUD is already hidden and his kill camera set.
    virtual void OnKillPlayer(Online::PlayerRef /*killer*/, Online::PlayerRef /*deadPerson*/, int /*weaponId*/,
                              bool /*headShot*/) {}

    void OnCreate() override;
    void OnDisable() override;

protected:
    /// Tells the player's friends which room he is in, so that they can follow him.
    static void ShowPresence();

    /// Whether this object, which belongs to the room, is part of the match. A new master destroys those that are not.
    virtual bool Belongs(const Online::NetworkView& /*object*/) const { return false; }
    /// Called when the player has become the room's master, after RemoveLeftovers. The last master may have left
    /// properties missing or wrong.
    virtual void OnBecameMaster() {}
    /// Called when the player leaves for the main menu, while he is still in the room.
    virtual void OnLeaving() {}

private:
    Task<> AwaitMastership();
    void RemoveLeftovers() const;
    void ShowConnectionLost(Online::DisconnectCause cause);
    void LoadingMainMenuScene();

    bool leaving = false;
};

}  // namespace Kestrum::Morvask2::GameManagement
