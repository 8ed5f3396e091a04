#pragma once

#include <string>

#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::UI {

/// The local soldier's health and stamina, and the warning outside the operation's area.
class PlayerHud final : public Component {
public:
    Ref<Player::PlayerBehaviour> player;
    Ref<Ui::Image> healthBar;
    Ref<Ui::Image> staminaBar;
    Ref<Entity> limitImage;  ///< Shows while the soldier is tired.
    Ref<Ui::Group> leaveOpMain;
    Ref<Ui::Text> leaveOpTimer;

    void OnCreate() override;
    void OnUpdate() override;

private:
    void OnTired();
    void OnStaminaActiveAgain();
    void SetActiveLeaveOpArea(bool state);
    /// An empty text hides the warning.
    void UpdateLeaveAreaTimerText(const std::string& text);

    float m_health = 0;  ///< The health in the last frame.
};

}  // namespace Kestrum::Morvask2::UI
