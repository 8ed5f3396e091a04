#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::UI {

/// What an operation's dead player sees while his view goes dark: the message, and the parts of the HUD that are still
/// of use to him.
class DeathScreen final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<Ui::Group> message;
    Ref<Ui::Image> wait;  ///< Fills up until he respawns.
    std::vector<Ref<Ui::Group>> hiddenWhileDead;
    std::vector<Ref<Ui::Group>> dimmedWhileDead;

    void OnStart() override;

private:
    void OnPlayerDead();
    void OnPlayerRespawn();
    void FadeHud(float hiddenParts, float dimmedParts) const;
};

}  // namespace Kestrum::Morvask2::UI
