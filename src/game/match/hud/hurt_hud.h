#pragma once

#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::UI {

/// Points at each attacker who has lately hit the local soldier, or between attackers who stand close together. The
/// markers are children of its entity.
class HurtHUD final : public Component {
public:
    static constexpr float MarkerSpan = 32;  ///< width of a marker in degrees; nearer ones would overlap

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
        float angle = 0;  ///< degrees anticlockwise from the top
    };

    void SetRotation(HurtData& marker) const;
    void JoinNeighbours();

    std::vector<HurtData> hurtUIdata;
};

}  // namespace Kestrum::Morvask2::UI
