/// The price table, which operators keep in the database under "Store/Equipments/PublicData". Field names are its keys.
#pragma once

#include <vector>

#include "engine/core/json.h"
#include "rules/item_kinds.h"

namespace Kestrum::Morvask2::Item {

struct SoldierItem;
struct WeaponItem;
struct WeaponAttachmentItem;
struct VehicleItem;
struct VehicleAttachmentItem;

/// The fields with which every price record begins.
struct SoldierItemData {
    Item::CostType CostType = Item::CostType::NotSold;
    int MorvaskValue = 0;          ///< premium coins
    int ZizazurValue = 0;          ///< soft coins
    bool HideInEquipment = false;  ///< Listed only for those who own it.
    ItemRarity Rarity = ItemRarity::Common;
};

struct WeaponAttachmentData : SoldierItemData {
    WeaponAttachmentType AttachmentType = WeaponAttachmentType::noneSelected;
    Item::UnlockCriteria UnlockCriteria = Item::UnlockCriteria::None;
    int RequireKill = 0;  ///< with this weapon
    int RequireLevel = 0;
};

struct VehicleAttachmentData : SoldierItemData {
    VehicleAttachmentType AttachmentType = VehicleAttachmentType::noneSelected;
};

struct WeaponItemData : SoldierItemData {
    std::vector<WeaponAttachmentData> Attachments;
};

struct VehicleItemData : SoldierItemData {
    std::vector<VehicleAttachmentData> Attachments;
};

/// Every list is indexed by id. An item that the table lacks counts as common, listed and unlocked, and costs 0 soft
/// coins.
struct EquipmentStoreData {
    std::vector<SoldierItemData> Soldier;
    std::vector<WeaponItemData> Weapons;
    std::vector<VehicleItemData> LandVehicles;
    std::vector<VehicleItemData> Helicopters;
    bool DataDownloaded = false;

    SoldierItemData RecordOf(const SoldierItem& item) const;
    SoldierItemData RecordOf(const WeaponItem& item) const;
    SoldierItemData RecordOf(const VehicleItem& item) const;
    WeaponAttachmentData RecordOf(const WeaponAttachmentItem& item, const WeaponItem& parent) const;
    WeaponAttachmentData RecordOf(const WeaponAttachmentItem& item, int parentItemId) const;
    SoldierItemData RecordOf(const VehicleAttachmentItem& item, const VehicleItem& parent) const;
    SoldierItemData RecordOf(const VehicleAttachmentItem& item, int parentItemId, VehicleType type) const;

    // These accept the arguments of any overload of RecordOf.

    CostType GetCostType(const auto&... item) const { return RecordOf(item...).CostType; }
    ItemRarity GetRarity(const auto&... item) const { return RecordOf(item...).Rarity; }
    bool ItemHideInEquipment(const auto&... item) const { return RecordOf(item...).HideInEquipment; }
    /// Returns the price in premium coins if `type` is 0, and otherwise in soft coins.
    int GetValue(int type, const auto&... item) const {
        const SoldierItemData record = RecordOf(item...);
        return type == 0 ? record.MorvaskValue : record.ZizazurValue;
    }

    UnlockCriteria GetUnlockCriteria(const WeaponAttachmentItem& item, int parentItemId) const;
    int GetRequireKill(const WeaponAttachmentItem& item, int parentItemId) const;
    int GetUnlockLevel(const WeaponAttachmentItem& item, int parentItemId) const;

    Engine::Json ToJson() const;
    /// Fills the lists in order and sets `DataDownloaded`. A failure keeps the lists read before it.
    Engine::Result<> Read(const Engine::Json& stored);
};

/// Reads one stored record of any kind. Values that it lacks keep their defaults.
Engine::Result<WeaponAttachmentData> ReadPriceRecord(const Engine::Json& stored);

/// A pack of room cards, under "Store/Cards".
struct CardData {
    int Price = 0;  ///< premium coins
    int Value = 0;  ///< cards

    bool operator==(const CardData&) const = default;
};

Engine::Result<std::vector<CardData>> ReadCardData(const Engine::Json& stored);

}  // namespace Kestrum::Morvask2::Item
