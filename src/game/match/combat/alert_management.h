#pragma once

#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"
#include "game/base/framework/game_layers.h"

namespace Kestrum::Morvask2 {

/// Lets enemies hear gunfire. A co-operative scene has one, on its "GameController" entity.
class AlertManagement final : public Component {
public:
    /// Sends the message "AlertCallback", with the origin, to every collider of `alertMask` within the distance and to
    /// its parents.
    void AlertNearby(Vec3 origin, float soundWaveDistance) const;

    LayerMask alertMask = MaskOf(GameLayers::ENEMY_BLOCK);
};

}  // namespace Kestrum::Morvask2
