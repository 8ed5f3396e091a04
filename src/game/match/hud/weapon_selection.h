#pragma once

#include <array>

#include "engine/scene/entity.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::InputSystem {
class MobileInput;
}

namespace Kestrum::Morvask2::Player {
class PlayerBehaviour;
}

namespace Kestrum::Morvask2::UI {

/// The two weapon slots: what is in them, their rounds, and which one is in hand.
class WeaponSelection final : public Component {
public:
    struct WeaponSlot {
        Ref<Ui::Image> Icon;
        Ref<Ui::Text> Ammo;
        Ref<Ui::Image> Frame;
    };

    Ref<Player::PlayerBehaviour> playerBehaviour;
    Ref<InputSystem::MobileInput> mobileInput;
    std::array<WeaponSlot, 2> weaponSlots;
    Ref<Entity> resupplyHint;  ///< Shows while the weapon in hand has no round left, loaded or carried.

    /// `weapon2` is -1 if the soldier has only one weapon.
    void InitWeapons(int weapon1, int weapon2);
    /// Updates the ammunition counts and the colours of both slots.
    void RefreshAmmoUI();
    void ChangeWeapon(int index);
    void Weapon1Request();
    void Weapon2Request();

    void OnCreate() override;

private:
    std::array<int, 2> weapons{-1, -1};  ///< catalogue ids
    int selected = -1;
};

}  // namespace Kestrum::Morvask2::UI
