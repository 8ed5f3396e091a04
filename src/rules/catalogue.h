/// The description of everything that a player can own, read from data/catalogue by the game and the server alike.
/// An id is the index in its list. Models, pictures and sounds are content, which finds them by `shape` and id.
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

/// The element with that id, or null. Ids from other players and from the network go through this.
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

/// The other worn items that are not drawn while this one is worn.
struct HideOptions {
    bool helmet = false;
    bool vest = false;
    bool backpack = false;
    bool extra = false;
};

struct SoldierItem : CatalogueEntry {
    SoldierItemType itemType = SoldierItemType::NoneSelected;
    HideOptions hideOptions;
    float ballisticProtection = 1;  ///< Factor on the damage to the zone that it covers: 0.1 is the best, 1 none.
    int ammoLoad = 0;               ///< magazines
    float weight = 0;               ///< kg
    bool nightVision = false;
};

struct WeaponAttachmentItem : CatalogueEntry {
    WeaponAttachmentType attachmentType = WeaponAttachmentType::noneSelected;
    bool isSlincer = false;
    // Added to the weapon's stats while it is fitted.
    float damage = 0;
    float accuracy = 0;  ///< Added to the recoil, so less is better.
    float range = 0;
    float rateOfFire = 0;
    int magazineCapaticy = 0;
};

struct WeaponTPSRecoilSettings {
    float recoilMagnitude = 0.3f;
    float recoilMinY = 0.1f;  ///< The view kicks up by an angle between this and the next.
    float recoilMaxY = 0.3f;
    float recoilAxisX = 0.1f;
};

struct WeaponFPSRecoilSettings {
    float PozisyonGeriDonusZamani = 6;  ///< How fast the position returns.
    float RotasyonGeriDonusZamani = 9;  ///< How fast the rotation returns.
    float Geritepme1 = 35;              ///< The spring rates of the four kick vectors.
    float Geritepme2 = 50;
    float Geritepme3 = 35;
    float Geritepme4 = 50;
    Engine::Vec3 GeriTepmeRotasyonu{-10, 4, 6};       ///< Rotation kick.
    Engine::Vec3 GeriTepmeVurus{0.2f, 0.09f, -0.3f};  ///< Position kick.
};

struct WeaponScopeSettings {
    int id = 0;  ///< Of the attachment.
    GameValues::Scope scopeType = GameValues::Scope::ironsight;
    Engine::Vec3 cameraPosition;  ///< Of the aiming camera, in the weapon's space.
    int fullscreenScopeID = 0;    ///< The overlay picture of a sniper rifle.
};

/// Where the left hand goes with one grip, in a match and in the menu.
struct WeaponGripSettings {
    int id = 0;  ///< Of the attachment.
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
    std::vector<WeaponScopeSettings> scopeSettings;  ///< One for each scope, the none scope first.
    std::vector<WeaponGripSettings> gripSettings;    ///< One for each grip, the none grip first.

    float GetDamage() const;
    /// The accuracy stat with the modifiers of the fitted grip and muzzle. Not clamped.
    float GetAccuracy(std::span<const float> components = {}) const;
    /// The settings of that attachment, or of the none attachment for an id that has none.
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
    int stretcher = 0;   ///< So many of an ambulance's last seats heal.
    float maxSpeed = 0;  ///< km/h
    float weight = 0;    ///< kg
    int armor = 0;
    float armorMultiplier = 1;  ///< Factor on the damage taken.
    bool armored = false;
    std::string weapon;  ///< Its entry in the table of vehicle weapons, and the text key of its name. Empty for none.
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
    /// The same for the tables that `open` gives by file name.
    static Engine::Result<ItemManagement> Load(const std::function<Engine::Result<Engine::Json>(std::string)>& open);

    /// The lightest and the heaviest load in kg, between which stamina is scaled.
    float GetMinCharacterWeight() const;
    float GetMaxCharacterWeight() const;
};

/// The slot that an item of that kind fills.
GameValues::EquippableItems SlotOf(SoldierItemType type);
GameValues::EquippableItems SlotOf(WeaponAttachmentType type);
GameValues::EquippableItems SlotOf(VehicleAttachmentType type, VehicleType parentType);
/// What stands in the slot when it is empty. Suits and skins cannot be taken off.
int NoneIdOf(SoldierItemType type);
int NoneIdOf(WeaponAttachmentType type);

}  // namespace Kestrum::Morvask2::Item
