#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Item {
struct WeaponItem;
}

namespace Kestrum::Morvask2::Player::Weapon {

/// The recoil of a weapon that is fired through its sight: the model follows a kick that dies away.
class RecoilFps final : public Component {
public:
    Ref<Entity> RecoilPositionTranform;
    const Item::WeaponItem* abilities = nullptr;  ///< In the item catalogue, which outlives the weapon.

    void Fire();

    void OnFixedUpdate() override;

private:
    Vec3 CurrentRecoil3;  ///< m: the kick
};

}  // namespace Kestrum::Morvask2::Player::Weapon
