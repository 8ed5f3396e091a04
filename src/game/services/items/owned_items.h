/// The items that a player owns and has equipped.
#pragma once

#include <vector>

#include "rules/item_kinds.h"

namespace Kestrum::Morvask2::Item {

struct VehicleItem;
struct WeaponAttachmentItem;
struct VehicleAttachmentItem;

/// The common data of owned weapons and vehicles.
struct OwnedItem {
    int id = 0;
    int skin = DefaultSkin;
    std::vector<int> HaveAttachments;  ///< Never the same id twice.

    void AddHaveAttachments(int attachmentId);
    bool HaveAttachment(int attachmentId) const;
};

struct WeaponItemVariables : OwnedItem {
    int scope = 0;
    int grip = 0;
    int muzzle = 0;
    int totalKill = 0;

    /// A weapon in its state at purchase, with the four default attachments.
    static WeaponItemVariables Bought(int id);
};

struct VehicleItemVariables : OwnedItem {
    int flagModel = UseNoneFlag;

    /// A vehicle in its state at purchase, with the default skin.
    static VehicleItemVariables Bought(int id);
};

/// The ids of the equipped items.
struct UsingItemsData {
    int primaryWeapon = StartingWeapon;
    int secondaryWeapon = NothingEquipped;
    int mainVehicle = StartingVehicle;
    int helicopter = NothingEquipped;
    int bag = NoBackpack;
    int helmet = NoHelmet;
    int suit = StartingSuit;
    int vest = NoVest;
    int extra = NoExtra;

    bool UsingItem(int id, SoldierItemType type) const;
    bool UsingWeapon(int id) const { return id == primaryWeapon || id == secondaryWeapon; }
    bool UsingVehicle(int id) const { return id == mainVehicle; }
    bool UsingHelicopter(int id) const { return id == helicopter; }
    /// Equips the outfit that is shown while nobody is signed in.
    void ClearData();
};

/// The owned items, in the order in which they were added. Functions with an id that is not owned change nothing. They
/// return false or 0, or -1 as a list index.
struct HaveItemsData {
    std::vector<int> soldierItems;
    std::vector<WeaponItemVariables> weaponItems;
    std::vector<VehicleItemVariables> vehicleItems;
    std::vector<VehicleItemVariables> helicopterItems;

    void AddSoldierItem(int id);
    bool HaveItem(int id) const;
    int TotalSoldierItemCount() const { return static_cast<int>(soldierItems.size()); }
    void ClearSoldierItemData() { soldierItems.clear(); }

    /// Adds the weapon, or replaces the one with the same id.
    void AddWeaponItem(WeaponItemVariables weapon);
    /// Returns -1 if the weapon is not owned.
    int GetWeaponListIndex(int id) const;
    bool HaveWeapon(int id) const { return GetWeaponListIndex(id) >= 0; }
    bool HaveWeaponAttachment(int id, int attachmentId) const;
    void AddWeaponAttachment(int id, int attachmentId);
    void AddWeaponAttachment(int id, const WeaponAttachmentItem& attachment);
    void ChangeWeaponAttachment(int id, int attachmentId, WeaponAttachmentType type);
    void ChangeWeaponAttachment(int id, const WeaponAttachmentItem& attachment);
    int GetWeaponTotalKill(int id) const;
    void SetWeaponTotalKill(int id, int value);

    void AddVehicleItem(VehicleItemVariables vehicle);
    int GetVehicleListIndex(int id) const;
    bool HaveVehicle(int id) const { return GetVehicleListIndex(id) >= 0; }
    bool HaveVehicleAttachment(int id, int attachmentId) const;
    void AddVehicleAttachment(int id, int attachmentId);
    void AddVehicleAttachment(int id, const VehicleAttachmentItem& attachment);
    void ChangeVehicleAttachment(int id, int attachmentId, VehicleAttachmentType type);
    void ChangeVehicleAttachment(int id, const VehicleAttachmentItem& attachment);

    void AddHelicopter(VehicleItemVariables helicopter);
    int GetHelicopterListIndex(int id) const;
    bool HaveHelicopter(int id) const { return GetHelicopterListIndex(id) >= 0; }
    bool HaveHelicopterAttachment(int id, int attachmentId) const;
    void AddHelicopterAttachment(int id, int attachmentId);
    void AddHelicopterAttachment(int id, const VehicleAttachmentItem& attachment);
    void ChangeHelicopterAttachment(int id, int attachmentId, VehicleAttachmentType type);
    void ChangeHelicopterAttachment(int id, const VehicleAttachmentItem& attachment);

    /// Returns the record of an owned land vehicle or helicopter, or null.
    VehicleItemVariables* RecordOf(const VehicleItem& vehicle);
    const VehicleItemVariables* RecordOf(const VehicleItem& vehicle) const;

    void ClearData() { *this = {}; }
};

}  // namespace Kestrum::Morvask2::Item
