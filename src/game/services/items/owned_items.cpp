/*
 * Keeps the records of owned weapons, land vehicles and helicopters, and the ids of owned soldier
 * items. The functions for the three kinds of record hand their own list to the shared helpers at
 * the top, which search it by id from the front, so the kinds behave alike. Overloads that take a
 * catalogue attachment unpack its id, and its type where needed, and call the overload with plain
 * ids. What is equipped is held apart in UsingItemsData, and nothing here checks that an equipped
 * id is also owned.
 */
#include "game/services/items/owned_items.h"

#include <algorithm>

#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Item {
namespace {

bool Contains(const std::vector<int>& ids, int id) {
    return std::ranges::find(ids, id) != ids.end();
}

// Keeps the list free of duplicates and in the order of first adding: 5 added to {3, 5} changes
// nothing.
void AddOnce(std::vector<int>& ids, int id) {
    if (!Contains(ids, id)) {
        ids.push_back(id);
    }
}

/// Returns null if the item is not owned.
auto* Find(auto& items, int id) {
    // The result points into the vector, so it must not be kept across an addition, which may move
    // the records. A const list gives a pointer to const.
    const auto found = std::ranges::find(items, id, &OwnedItem::id);
    return found != items.end() ? &*found : nullptr;
}

// The distance from the start of the vector's storage is the index, so the third record gives 2.
int IndexOf(const auto& items, int id) {
    const auto* item = Find(items, id);
    return item ? static_cast<int>(item - items.data()) : -1;
}

// A replaced record keeps its place in the list, but everything else comes from the new one. Its
// attachments and kill count are overwritten, not merged.
template <class Record>
void AddOrReplace(std::vector<Record>& items, Record item) {
    if (Record* old = Find(items, item.id)) {
        *old = std::move(item);
    } else {
        items.push_back(std::move(item));
    }
}

// Accepts null, so callers can pass the result of Find directly. An item that is not owned has no
// attachments.
bool OwnsAttachment(const OwnedItem* item, int attachmentId) {
    return item && item->HaveAttachment(attachmentId);
}

void GiveAttachment(OwnedItem* item, int attachmentId) {
    if (item) {
        item->AddHaveAttachments(attachmentId);
    }
}

// Every type other than Skin and noneSelected goes to the flag. The attachment need not be in
// HaveAttachments, so callers that care must check that first.
void Fit(VehicleItemVariables* vehicle, int attachmentId, VehicleAttachmentType type) {
    if (vehicle && type != VehicleAttachmentType::noneSelected) {
        (type == VehicleAttachmentType::Skin ? vehicle->skin : vehicle->flagModel) = attachmentId;
    }
}

}  // namespace

void OwnedItem::AddHaveAttachments(int attachmentId) {
    AddOnce(HaveAttachments, attachmentId);
}

bool OwnedItem::HaveAttachment(int attachmentId) const {
    return Contains(HaveAttachments, attachmentId);
}

// The inner braces fill the OwnedItem part (id, skin, attachments) and the rest fill scope, grip
// and muzzle, so the order must follow the declarations. The list bypasses AddOnce, so the four
// constants must differ for it to hold no id twice. The kill count stays 0.
WeaponItemVariables WeaponItemVariables::Bought(int id) {
    return {{id, DefaultSkin, {DefaultSkin, NoScope, NoGrip, NoMuzzle}}, NoScope, NoGrip, NoMuzzle};
}

// The flag stays at UseNoneFlag, which is not entered among the owned attachments.
VehicleItemVariables VehicleItemVariables::Bought(int id) {
    return {{id, DefaultSkin, {DefaultSkin}}};
}

// Compares only with the slot of the given type, so an id that is worn in another slot gives
// false. Types without a case here also give false.
bool UsingItemsData::UsingItem(int id, SoldierItemType type) const {
    switch (type) {
        case SoldierItemType::Helmet: return id == helmet;
        case SoldierItemType::Vest: return id == vest;
        case SoldierItemType::Backpack: return id == bag;
        case SoldierItemType::Extra: return id == extra;
        case SoldierItemType::Suit: return id == suit;
        default: return false;
    }
}

// Assigns a whole new object: fields that are not named, such as the weapons and vehicles, return
// to their declared defaults. The named ones must stay in declaration order, as C++ requires.
void UsingItemsData::ClearData() {
    constexpr int SignedOutSuit = 7;
    constexpr int SignedOutExtra = 5;
    *this = {.suit = SignedOutSuit, .extra = SignedOutExtra};
}

void HaveItemsData::AddSoldierItem(int id) {
    AddOnce(soldierItems, id);
}

bool HaveItemsData::HaveItem(int id) const {
    return Contains(soldierItems, id);
}

void HaveItemsData::AddWeaponItem(WeaponItemVariables weapon) {
    AddOrReplace(weaponItems, std::move(weapon));
}

int HaveItemsData::GetWeaponListIndex(int id) const {
    return IndexOf(weaponItems, id);
}

bool HaveItemsData::HaveWeaponAttachment(int id, int attachmentId) const {
    return OwnsAttachment(Find(weaponItems, id), attachmentId);
}

void HaveItemsData::AddWeaponAttachment(int id, int attachmentId) {
    GiveAttachment(Find(weaponItems, id), attachmentId);
}

void HaveItemsData::AddWeaponAttachment(int id, const WeaponAttachmentItem& attachment) {
    AddWeaponAttachment(id, attachment.id);
}

// Fits the attachment without adding it to the owned ones or checking that it is there.
// AddWeaponAttachment does the adding.
void HaveItemsData::ChangeWeaponAttachment(int id, int attachmentId, WeaponAttachmentType type) {
    WeaponItemVariables* weapon = Find(weaponItems, id);
    if (!weapon) {
        return;
    }
    switch (type) {
        case WeaponAttachmentType::Skin: weapon->skin = attachmentId; break;
        case WeaponAttachmentType::Scope: weapon->scope = attachmentId; break;
        case WeaponAttachmentType::Grip: weapon->grip = attachmentId; break;
        case WeaponAttachmentType::Muzzle: weapon->muzzle = attachmentId; break;
        case WeaponAttachmentType::noneSelected: break;
    }
}

void HaveItemsData::ChangeWeaponAttachment(int id, const WeaponAttachmentItem& attachment) {
    ChangeWeaponAttachment(id, attachment.id, attachment.attachmentType);
}

int HaveItemsData::GetWeaponTotalKill(int id) const {
    const WeaponItemVariables* weapon = Find(weaponItems, id);
    return weapon ? weapon->totalKill : 0;
}

// Stores a new total instead of adding to the old one: with 10 stored, a value of 3 leaves 3.
void HaveItemsData::SetWeaponTotalKill(int id, int value) {
    if (WeaponItemVariables* weapon = Find(weaponItems, id)) {
        weapon->totalKill = value;
    }
}

void HaveItemsData::AddVehicleItem(VehicleItemVariables vehicle) {
    AddOrReplace(vehicleItems, std::move(vehicle));
}

int HaveItemsData::GetVehicleListIndex(int id) const {
    return IndexOf(vehicleItems, id);
}

bool HaveItemsData::HaveVehicleAttachment(int id, int attachmentId) const {
    return OwnsAttachment(Find(vehicleItems, id), attachmentId);
}

void HaveItemsData::AddVehicleAttachment(int id, int attachmentId) {
    GiveAttachment(Find(vehicleItems, id), attachmentId);
}

void HaveItemsData::AddVehicleAttachment(int id, const VehicleAttachmentItem& attachment) {
    AddVehicleAttachment(id, attachment.id);
}

void HaveItemsData::ChangeVehicleAttachment(int id, int attachmentId, VehicleAttachmentType type) {
    Fit(Find(vehicleItems, id), attachmentId, type);
}

void HaveItemsData::ChangeVehicleAttachment(int id, const VehicleAttachmentItem& attachment) {
    ChangeVehicleAttachment(id, attachment.id, attachment.attachmentType);
}

// Helicopters share the record type of land vehicles but have their own list. The same id may
// therefore stand in both without a clash, and the vehicle functions do not find a helicopter.
void HaveItemsData::AddHelicopter(VehicleItemVariables helicopter) {
    AddOrReplace(helicopterItems, std::move(helicopter));
}

int HaveItemsData::GetHelicopterListIndex(int id) const {
    return IndexOf(helicopterItems, id);
}

bool HaveItemsData::HaveHelicopterAttachment(int id, int attachmentId) const {
    return OwnsAttachment(Find(helicopterItems, id), attachmentId);
}

void HaveItemsData::AddHelicopterAttachment(int id, int attachmentId) {
    GiveAttachment(Find(helicopterItems, id), attachmentId);
}

void HaveItemsData::AddHelicopterAttachment(int id, const VehicleAttachmentItem& attachment) {
    AddHelicopterAttachment(id, attachment.id);
}

void HaveItemsData::ChangeHelicopterAttachment(int id, int attachmentId, VehicleAttachmentType type) {
    Fit(Find(helicopterItems, id), attachmentId, type);
}

void HaveItemsData::ChangeHelicopterAttachment(int id, const VehicleAttachmentItem& attachment) {
    ChangeHelicopterAttachment(id, attachment.id, attachment.attachmentType);
}

// The catalogue entry decides which list is searched. The caller may change the record through the
// pointer, but must not keep it while records are added.
VehicleItemVariables* HaveItemsData::RecordOf(const VehicleItem& vehicle) {
    return Find(vehicle.IsHelicopter() ? helicopterItems : vehicleItems, vehicle.id);
}

const VehicleItemVariables* HaveItemsData::RecordOf(const VehicleItem& vehicle) const {
    return Find(vehicle.IsHelicopter() ? helicopterItems : vehicleItems, vehicle.id);
}

}  // namespace Kestrum::Morvask2::Item
