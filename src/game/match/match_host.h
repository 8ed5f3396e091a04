#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/framework/engine.h"
#include "online/relay/relay_value.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::GameManagement {

/// What a soldier asks of the controller of its match, whichever the mode. A match scene has exactly one.
class MatchHost : public Component {
public:
    virtual void LeaveGame() = 0;

    /// Co-operative mode: where the local soldier comes back.
    virtual Vec3 GetRandomSoldierSpawnPoint() { return {}; }

    /// Team deathmatch: the local soldier has been made, out of play.
    virtual void OnCreatePlayer(Player::PlayerBehaviour& /*soldier*/) {}

    /// Team deathmatch, on every client. The killer is empty if it has left, and after a fall or a desertion, when the
    /// weapon id is -1 too. The victim's HUD is already hidden and its kill camera set.
    virtual void OnKillPlayer(Online::PlayerRef /*killer*/, Online::PlayerRef /*deadPerson*/, int /*weaponId*/,
                              bool /*headShot*/) {}
};

}  // namespace Kestrum::Morvask2::GameManagement
