#pragma once

#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::UI {

/// Points at each attacker who has lately hit the local soldier. The markers are its entity's children.
class HurtHUD final : public Component {
public:
    Ref<Player::PlayerBehaviour> player;
    Template hurtPrefab;       ///< An image whose top points at the attacker.
    float decayFactor = 0.8f;  ///< opacity lost in a second

    /// Another hit by the same attacker renews its marker.
    void DrawHurtUI(Entity& shotOrigin);

    void OnCreate() override;
    void OnUpdate() override;

private:
    struct HurtData {
        Ref<Entity> shotOrigin;
        Ref<Ui::Image> hurtImg;
    };

    void SetRotation(const HurtData& marker) const;

    std::vector<HurtData> hurtUIdata;
};

}  // namespace Kestrum::Morvask2::UI
