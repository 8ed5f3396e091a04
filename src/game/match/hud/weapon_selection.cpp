/*
 * Shows the soldier's two weapon slots and repaints them when something changes, not on every
 * frame. InitWeapons stores the weapon ids and resets both slots, and RefreshAmmoUI then colours
 * those that have a weapon. Shots, reloads, ammunition changes and a change of weapon all lead to
 * the same refresh. Requests to switch go to the mobile input and leave the selection here as it
 * is until ChangeWeapon is called.
 */
#include "game/match/hud/weapon_selection.h"

#include <fmt/core.h>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/game_colors.h"
#include "game/match/controls/mobile_input.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/player_weapon.h"

namespace Kestrum::Morvask2::UI {

using Player::PrimarySlot;
using Player::SecondarySlot;

namespace {

enum SlotColor { Normal, Selected, Empty };

Color ColorOf(SlotColor color) {
    return GameColors::Instance()->Get(GameColors::WeaponSlots, color);
}

}  // namespace

void WeaponSelection::OnCreate() {
    playerBehaviour->PlayerFire.Add(this, &WeaponSelection::RefreshAmmoUI);
    playerBehaviour->PlayerReloaded.Add(this, &WeaponSelection::RefreshAmmoUI);
    playerBehaviour->AmmoLoadChanged.Add(this, &WeaponSelection::RefreshAmmoUI);
}

void WeaponSelection::InitWeapons(int weapon1, int weapon2) {
    weapons = {weapon1, weapon2};
    for (const int index : {PrimarySlot, SecondarySlot}) {
        const WeaponSlot& slot = weaponSlots[index];
        if (weapons[index] != Item::NothingEquipped) {
            slot.Icon->SetPicture(DynamicIcons::Instance()->GetWeaponSilhouette(weapons[index]));
        }
        slot.Icon->GetEntity().SetActive(weapons[index] != Item::NothingEquipped);
        // Icon and count start in the hidden colour and keep it if RefreshAmmoUI skips the slot,
        // which it does for an empty slot or one whose weapon behaviour is not there yet.
        slot.Icon->SetColor(GameColors::Instance()->Hide);
        slot.Ammo->SetColor(GameColors::Instance()->Hide);
        slot.Frame->SetColor(ColorOf(Normal));
    }
    RefreshAmmoUI();
}

void WeaponSelection::RefreshAmmoUI() {
    const std::array carried{playerBehaviour->FirstWeaponBehavior(), playerBehaviour->SecondWeaponBehavior()};
    // Both slots show this one reserve beside their own magazine.
    const int reserve = playerBehaviour->Ammo();
    bool isOutOfAmmo = false;
    for (const int index : {PrimarySlot, SecondarySlot}) {
        if (weapons[index] == Item::NothingEquipped || !carried[index]) {
            continue;
        }
        const WeaponSlot& slot = weaponSlots[index];
        const int magazine = carried[index]->bulletInMagazine;
        const SlotColor frame = index == selected ? Selected : Normal;
        // An empty magazine alone is not enough: 0/30 keeps the normal or selected colour, and
        // only 0/0 turns to Empty.
        const SlotColor contents = magazine == 0 && reserve == 0 ? Empty : frame;
        slot.Ammo->SetText(fmt::format("<size=20>{}</size>/{}", magazine, reserve));
        slot.Ammo->SetColor(ColorOf(contents));
        slot.Icon->SetColor(ColorOf(contents));
        slot.Frame->SetColor(ColorOf(frame));
        // Only the weapon in hand can raise the hint. While `selected` is still -1, no slot
        // matches and the hint stays hidden.
        isOutOfAmmo |= index == selected && contents == Empty;
    }
    resupplyHint->SetActive(isOutOfAmmo);
}

void WeaponSelection::ChangeWeapon(int index) {
    selected = index;
    RefreshAmmoUI();
}

void WeaponSelection::Weapon1Request() {
    mobileInput->FirstWeaponRequest();
}

void WeaponSelection::Weapon2Request() {
    if (weapons[SecondarySlot] != Item::NothingEquipped) {
        mobileInput->SecondWeaponRequest();
    }
}

}  // namespace Kestrum::Morvask2::UI
