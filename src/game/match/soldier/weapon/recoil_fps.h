#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Item {
struct WeaponItem;
}

namespace Kestrum::Morvask2::Player::Weapon {

/// The jolt of a weapon that is fired down its sight: a kick that dies away, and the model that trails after it.
class RecoilFps final : public Component {
public:
    Ref<Entity> RecoilPositionTranform;
    const Item::WeaponItem* abilities = nullptr;  ///< In the catalogue, which lasts.

    void Fire();

    void OnFixedUpdate() override;

private:
    Vec3 CurrentRecoil3;  ///< m: the kick
};

}  // namespace Kestrum::Morvask2::Player::Weapon
