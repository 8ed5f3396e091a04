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

/// What the controllers of both modes do alike: announce the scene, leave it, hand over when the link is lost, and put
/// the room in order when the player becomes its master. It is also all that a soldier knows of its match. A match
/// scene has exactly one.
class MatchController : public Component {
public:
    /// Empty outside a match.
    static Ref<MatchController> Instance() { return SceneInstance<MatchController>(); }

    /// Leaves the room for the main menu.
    void LeaveGame();

    /// In an operation: where the local soldier comes back.
    virtual Vec3 GetRandomSoldierSpawnPoint() { return {}; }
    /// In a team deathmatch: the local soldier has been made, out of play.
    virtual void OnCreatePlayer(Player::PlayerBehaviour& /*soldier*/) {}
    /// In a team deathmatch, on every client. The killer is empty if it has left, and after a fall, when the weapon id
    /// is -1 too. The victim's HUD is already hidden and its kill camera set.
    virtual void OnKillPlayer(Online::PlayerRef /*killer*/, Online::PlayerRef /*deadPerson*/, int /*weaponId*/,
                              bool /*headShot*/) {}

    void OnCreate() override;
    void OnDisable() override;

protected:
    /// Tells the player's friends which room he is in, so that they can follow him.
    static void ShowPresence();

    /// Whether this object of the room has a place in the match. A new master removes those that have none.
    virtual bool Belongs(const Online::NetworkView& /*object*/) const { return false; }
    /// The player has become the room's master, and its objects are in order. Whatever else the last master wrote or
    /// left out may need mending.
    virtual void TakeCharge() {}
    /// The player has chosen to go, and is still in the room.
    virtual void OnLeaving() {}

private:
    Task<> AwaitCharge();
    void RemoveLeftovers() const;
    void TellOfLostLink(Online::DisconnectCause cause);
    void LoadingMainMenuScene();

    bool leaving = false;
};

}  // namespace Kestrum::Morvask2::GameManagement
