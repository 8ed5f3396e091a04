#pragma once

#include <string_view>

#include "engine/core/math.h"
#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Entity;
}

namespace Kestrum::Morvask2::Item {
class AllWeaponMenuManager;
class WeaponVisualManager;
}  // namespace Kestrum::Morvask2::Item

/// Hand weapons. Each has its origin in the middle of the pistol grip, +z along the barrel and +y up, so it goes under
/// a rig's holder with zero local position and rotation.
namespace Content {

/// The places of a player's weapon. Its tree is root / recoilCenter / recoilPosition / recoilRotation / visuals, with
/// everything else under `visuals`.
///
/// The catalogue holds what depends on the attachments: `scopeSettings[].cameraPosition` is the eye behind each sight
/// (looking along +z, with a near plane of at most 0.05 m), and `gripSettings` has the left hand's pose.
struct WeaponModel {
    Ref<Entity> root;
    Ref<Kestrum::Morvask2::Item::WeaponVisualManager> visualManager;
    Ref<Entity> recoilCenter;
    Ref<Entity> recoilPosition;  ///< moved by the recoil in the first-person view
    Ref<Entity> recoilRotation;
    Ref<Entity> visuals;
    Ref<Entity> leftHand;      ///< "Left Hand IK"
    Ref<Entity> rightHand;     ///< "Right Hand IK"
    Ref<Entity> muzzle;        ///< at the end of the bare barrel; +z is the shot
    Ref<Entity> ejectionPort;  ///< +z is where casings fly
};

/// Turns `root` into the catalogue's weapon with that id. It shows no attachment, not even iron sights, until its
/// manager dresses it: SetDefaultItems or SetNonDefaultItems.
WeaponModel BuildWeapon(Entity& root, int weaponId);

/// Gives `root` one hidden model of every weapon, and the manager that shows them. If the menu soldier holds the
/// weapons, also set `weaponHoldCharacter` and `menuCharacter`.
Kestrum::Morvask2::Item::AllWeaponMenuManager& BuildWeaponSet(Entity& root);

/// Turns `root` into one scope, grip or muzzle device on its own, as fitted to that weapon.
void BuildAttachment(Entity& root, int weaponId, int attachmentId);

/// Where the eye is behind a sight, in the weapon's space. Both names are shapes from the catalogue.
Vec3 SightPoint(std::string_view weaponShape, std::string_view sightShape);
/// Where the left hand holds a grip, in the weapon's space. Both names are shapes from the catalogue.
Vec3 GripPoint(std::string_view weaponShape, std::string_view gripShape);

enum class EnemyWeapon { MilitiaRifle, BattleRifle, Launcher };

struct EnemyWeaponModel {
    Ref<Entity> firePoint;  ///< "FirePoint": +z is the shot
    Ref<Entity> leftHand;   ///< "LeftHandIK"
    Ref<Entity> rocket;     ///< the one that sits in a launcher; empty on a rifle
    Bounds bounds;          ///< for a collider once it is dropped
};

EnemyWeaponModel BuildEnemyWeapon(Entity& root, EnemyWeapon weapon);

/// Turns `root` into the launcher's rocket, pointing along +z.
void BuildRocket(Entity& root);

}  // namespace Content
