#pragma once

#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::UI {

/// Points at each attacker who has lately hit the local soldier, or between those who stand close together. The markers
/// are its entity's children.
class HurtHUD final : public Component {
public:
    static constexpr float MarkerSpan = 32;  ///< degrees that a marker covers. Nearer ones would lie upon each other.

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
        float angle = 0;  ///< degrees from the top, to the left
    };

    void SetRotation(HurtData& marker) const;
    void JoinNeighbours();

    std::vector<HurtData> hurtUIdata;
};

}  // namespace Kestrum::Morvask2::UI
