#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::UI {

/// What lies on the view of an operation's dead player while it goes dark: the message, and as much of the HUD as still
/// serves him.
class DeathScreen final : public Component {
public:
    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<Ui::Group> message;
    Ref<Ui::Image> wait;                      ///< Full when he comes back.
    std::vector<Ref<Ui::Group>> ofTheLiving;  ///< These go,
    std::vector<Ref<Ui::Group>> ofUse;        ///< and these step back.

    void OnStart() override;

private:
    void OnPlayerDead();
    void OnPlayerRespawn();
    void FadeHud(float living, float others) const;
};

}  // namespace Kestrum::Morvask2::UI
