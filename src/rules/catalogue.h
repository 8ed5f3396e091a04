/// The description of everything that a player can own, read from data/catalogue by the game and the server alike. An
/// item's id is its index in its list. Models, pictures and sounds are in src/content, which finds them by `shape` and
/// id.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "engine/core/json.h"
#include "engine/core/math.h"
#include "rules/game_values.h"
#include "rules/prices.h"

namespace Kestrum::Morvask2::Item {

/// The element with that id, or null. Use this for ids from other players and from the network, which may be out of
/// range.
template <class T>
const T* FindById(const std::vector<T>& items, int id) {
    return id >= 0 && id < static_cast<int>(items.size()) ? &items[id] : nullptr;
}

/// What all items and attachments have in common.
struct CatalogueEntry {
    int id = 0;
    int order = 0;        ///< Sort key within its list on the screen.
    std::string nameRef;  ///< Localisation key.
    std::string shape;    ///< Which model stands for it; "none" for an empty slot.
    std::string camouflage;
    bool NewNotification = false;
    int requireLevel = 1;  ///< The lowest rank that may buy it. Attachments are locked by the price table instead.
    bool achievementItem = false;
    int achievementID = 0;
};

/// The worn items that are hidden while this one is worn.
struct HideOptions {
    bool helmet = false;
    bool vest = false;
    bool backpack = false;
    bool extra = false;
};

struct SoldierItem : CatalogueEntry {
    SoldierItemType itemType = SoldierItemType::NoneSelected;
    HideOptions hideOptions;
    float ballisticProtection = 1;  ///< Factor on the damage to the covered zone: 0.1 protects best, 1 not at all.
    int ammoLoad = 0;               ///< magazines
    float weight = 0;               ///< kg
    bool nightVision = false;
};

struct WeaponAttachmentItem : CatalogueEntry {
    WeaponAttachmentType attachmentType = WeaponAttachmentType::noneSelected;
    bool isSlincer = false;
    // The equipment screen adds these to the stats that it shows. A match uses none of them.
    float damage = 0;
    float accuracy = 0;  ///< Added to the recoil, so less is better.
    float range = 0;
    float rateOfFire = 0;
    int magazineCapaticy = 0;
};

struct WeaponTPSRecoilSettings {
    float recoilMagnitude = 0.3f;
    float recoilMinY = 0.1f;  ///< The view kicks up by an angle between this and `recoilMaxY`.
    float recoilMaxY = 0.3f;
    float recoilAxisX = 0.1f;
};

struct WeaponFPSRecoilSettings {
    float PozisyonGeriDonusZamani = 6;  ///< How fast the weapon's position follows the recoil.
    float RotasyonGeriDonusZamani = 9;  ///< Not used: the recoil does not rotate the weapon.
    float Geritepme1 = 35;              ///< Not used, nor are the second and the fourth.
    float Geritepme2 = 50;
    float Geritepme3 = 35;  ///< How fast the recoil returns to zero.
    float Geritepme4 = 50;
    Engine::Vec3 GeriTepmeRotasyonu{-10, 4, 6};       ///< Rotation kick; not used.
    Engine::Vec3 GeriTepmeVurus{0.2f, 0.09f, -0.3f};  ///< Position kick.
};

struct WeaponScopeSettings {
    int id = 0;  ///< the id of the attachment
    GameValues::Scope scopeType = GameValues::Scope::ironsight;
    Engine::Vec3 cameraPosition;  ///< where the aiming camera is, in the weapon's space
    int fullscreenScopeID = 0;    ///< The overlay picture of a sniper rifle.
};

/// Where the left hand goes with one grip, in a match and in the menu.
struct WeaponGripSettings {
    int id = 0;  ///< the id of the attachment
    Engine::Vec3 position;
    Engine::Vec3 rotation;
    float handValue = 0;
    Engine::Vec3 Menu_position_Left;
    Engine::Vec3 Menu_rotation_Left;
    float Menu_handValue = 0;
};

struct WeaponItem : CatalogueEntry {
    WeaponType weaponType = WeaponType::noneSelected;
    BulletType bullet = BulletType::_9_19mm;
    float range = 0;           ///< m
    float rateOfFire = 0;      ///< shots a second
    int magazineCapaticy = 0;  ///< rounds
    float weight = 0;          ///< kg
    WeaponTPSRecoilSettings TpsRecoilSettings;
    WeaponFPSRecoilSettings FpsRecoilSettings;
    std::vector<WeaponAttachmentItem> attachments;
    Engine::Vec3 RightHandTargetPos;
    Engine::Vec3 RightHandTargetPos_Crouch;
    Engine::Vec3 Menu_RightHandPosition;
    Engine::Vec3 Menu_RightHandRotation;
    std::vector<WeaponScopeSettings> scopeSettings;  ///< One for each scope, beginning with that for no scope.
    std::vector<WeaponGripSettings> gripSettings;    ///< One for each grip, beginning with that for no grip.

    float GetDamage() const;
    /// The accuracy stat with the modifiers of the fitted grip and muzzle. Not clamped.
    float GetAccuracy(std::span<const float> components = {}) const;
    /// The weapon's settings for this attachment or, if it has none, those for an empty slot.
    const WeaponScopeSettings& ScopeSettingsOf(int scopeId) const;
    const WeaponGripSettings& GripSettingsOf(int gripId) const;
};

struct VehicleAttachmentItem : CatalogueEntry {
    VehicleAttachmentType attachmentType = VehicleAttachmentType::noneSelected;
};

struct VehicleItem : CatalogueEntry {
    VehicleClass vehicleClass = VehicleClass::noneSelected;
    HelicopterClass helicopterClass = HelicopterClass::noneSelected;
    VehicleType type = VehicleType::noneSelected;
    VehicleSize size = VehicleSize::Small;
    int passanger = 0;
    int stretcher = 0;   ///< how many of the last seats are stretchers, where players heal
    float maxSpeed = 0;  ///< km/h
    float weight = 0;    ///< kg
    int armor = 0;
    float armorMultiplier = 1;  ///< Factor on the damage taken.
    bool armored = false;
    std::string weapon;  ///< The weapon's key in the table of vehicle weapons and in the texts. Empty for none.
    bool ambulance = false;
    bool twoArmed = false;
    std::vector<VehicleAttachmentItem> attachments;
    int noneFlagId = NoFlagShown;  ///< The attachment shown when no flag is equipped.

    bool IsHelicopter() const { return type == VehicleType::Helicopter; }
    bool IsArmed() const { return !weapon.empty(); }
};

struct ItemManagement {
    std::vector<SoldierItem> soldierItems;
    std::vector<WeaponItem> weaponItems;
    std::vector<VehicleItem> landVehicles;
    std::vector<VehicleItem> helicopters;
    /// What a new server charges. The game shows the table that it downloads, which operators may have changed.
    EquipmentStoreData listPrices;

    /// The game's catalogue. Throws, naming the entry, if its files are faulty.
    static const ItemManagement& Get();
    /// Reads and checks data/catalogue.
    static Engine::Result<ItemManagement> Load();
    /// Like `Load()`, but gets each table from `open`, by its file name.
    static Engine::Result<ItemManagement> Load(const std::function<Engine::Result<Engine::Json>(std::string)>& open);

    /// The lightest and the heaviest load in kg, between which stamina is scaled.
    float GetMinCharacterWeight() const;
    float GetMaxCharacterWeight() const;
};

/// The slot that an item of that kind fills.
GameValues::EquippableItems SlotOf(SoldierItemType type);
GameValues::EquippableItems SlotOf(WeaponAttachmentType type);
GameValues::EquippableItems SlotOf(VehicleAttachmentType type, VehicleType parentType);
/// The id that an empty slot holds. Suits and skins cannot be taken off.
int NoneIdOf(SoldierItemType type);
int NoneIdOf(WeaponAttachmentType type);

}  // namespace Kestrum::Morvask2::Item
