/*
 * Builds the soldier's weapons from the item catalogue, each as an inactive entity on a common
 * rack. For each item, the model supplies the points to which the flashes, the casings and the
 * hand targets are attached. The item itself supplies the abilities, and its id picks both the
 * model and the sounds. The finished weapons are listed in the soldier's weapon settings, with the
 * scope settings from the camera.
 */
#include <fmt/format.h>

#include "content/effects/effects.h"
#include "content/models/weapons/weapon_model.h"
#include "content/sounds/sounds.h"
#include "content/templates/soldier/soldier_parts.h"
#include "engine/render/particles.h"
#include "game/match/soldier/weapon/recoil_fps.h"
#include "game/services/items/weapon_visual_manager.h"

namespace Content {

using namespace Kestrum::Morvask2;
using namespace Kestrum::Morvask2::Player::Weapon;

namespace {

constexpr float SilencerLength = 0.16f;  ///< m
constexpr float AimedFlashSize = 0.45f;
constexpr float SilencedFlashSize = 0.25f;

/// At 100 m, the distant sound of a shot replaces the near one, so both are equally loud there. The near sound has a
/// wide source, so that the player hears his own gun in front of him instead of in one ear.
const WeaponAudio ShotAudio{
    .Fire3PTemplate{
        .group = AudioGroup::Exterior, .spatialBlend = 1, .minDistance = 34, .maxDistance = 160, .width = 8},
    .FireDistantTemplate{.group = AudioGroup::Exterior, .spatialBlend = 1, .minDistance = 33, .maxDistance = 900}};

float FlashSizeOf(Item::WeaponType type) {
    return type == Item::WeaponType::SniperRifle ? 1.8f : 1.45f;
}

// The id is cast to `Sounds::Gun` without a check, so the ids in the catalogue must match the
// values of that enum. The clips are passed by position and must stay in the order of the fields
// of `WeaponSounds`.
WeaponSounds SoundsOf(int weaponId) {
    const Sounds::GunSounds gun = Sounds::OfGun(static_cast<Sounds::Gun>(weaponId));
    return {gun.fire, gun.silenced, gun.distant, gun.reload, gun.equip, gun.aim, gun.stopAiming, gun.empty};
}

PlayerWeapon& BuildPlayerWeapon(Entity& root, const Item::WeaponItem& item) {
    const WeaponModel model = BuildWeapon(root, item.id);
    PlayerWeapon& weapon = root.Add<PlayerWeapon>();
    weapon.abilities = &item;
    weapon.visualManager = model.visualManager;
    weapon.weaponVisuals = model.visuals;
    // The normal flash hangs from this child of the muzzle, the aimed one from the muzzle itself,
    // and the silenced one 0.16 m further forward, at the silencer's end.
    weapon.firePoint = model.muzzle->AddChild("FirePoint");
    weapon.LeftHandIKTarget = model.leftHand;
    weapon.RightHandIKTarget = model.rightHand;
    weapon.muzzleParticle = AddMuzzleFlash(*weapon.firePoint, FlashSizeOf(item.weaponType));
    // Only the normal flash gets a tracer. Its scatter is 0, whereas an enemy's rifle has 2.5
    // degrees.
    AddTracer(*weapon.muzzleParticle, 0);
    weapon.aimedMuzzleParticle = AddMuzzleFlash(*model.muzzle, AimedFlashSize);
    weapon.silencedMuzzleParticle =
        AddMuzzleFlash(model.muzzle->AddChild("Silencer").SetLocalPosition({0, 0, SilencerLength}), SilencedFlashSize);
    weapon.bulletCasingParticle = AddCasings(*model.ejectionPort, item.bullet);
    weapon.AudioSettings = ShotAudio;
    weapon.sounds = SoundsOf(item.id);
    weapon.fpsRecoil = root.Add<RecoilFps>();
    weapon.fpsRecoil->abilities = &item;
    weapon.fpsRecoil->RecoilPositionTranform = model.recoilPosition;
    return weapon;
}

}  // namespace

void AddSoldierWeapons(PlayerBehaviour& soldier, const WeaponScopeSettings& scope) {
    Entity& rack = soldier.playerObject->AddChild("Weapons");
    // The loop must go by reference, because the weapon and its recoil keep the address of `item`.
    // A copy would be gone after each turn, and the catalogue must not move its items while
    // weapons exist.
    for (const Item::WeaponItem& item : Item::ItemManagement::Get().weaponItems) {
        // The id comes first in the name, so that two items with the same shape still get
        // different names.
        Entity& root = rack.AddChild(fmt::format("{}-{}", item.id, item.shape)).SetActive(false);
        PlayerWeapon& weapon = BuildPlayerWeapon(root, item);
        weapon.ScopeSettings = scope;
        soldier.playerWeaponSettings.allWeapons.emplace_back(weapon);
    }
}

}  // namespace Content
