/*
 * Lists, buys and equips the skins and flags of a single vehicle. Display methods read
 * `customizedParent`, while requests and the record changes that follow them read
 * `requestedParent`, so a result is applied to the vehicle of the request and not to the one on
 * view. Attachment ids count within one vehicle, which is why each lookup goes through the vehicle
 * first.
 */
#include "game/menu/equipment/vehicle_attachment_manager.h"

#include "game/base/localization/localization_system.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/menu/stage/all_vehicle_menu_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Item {

namespace {

// The flags' position among the tabs. `SceneOpened` uses it to find their button and
// `ListAllItems` to sort them, and skins have position 0.
constexpr int FlagList = 1;

HaveItemsData& Owned() {
    return UserData::Instance()->haveItemsData;
}

StoreGateway& Store() {
    return *DBManager::Instance()->store;
}

bool IsSkin(const VehicleAttachmentItem& item) {
    return item.attachmentType == VehicleAttachmentType::Skin;
}

}  // namespace

const std::vector<VehicleItem>& VehiclesOf(VehicleManagerType type) {
    const ItemManagement& catalogue = ItemManagement::Get();
    return type == VehicleManagerType::Helicopter ? catalogue.helicopters : catalogue.landVehicles;
}

void VehicleAttachmentManager::SceneOpened() {
    AttachmentTab::SceneOpened();
    // A vehicle without flag models has `NoFlagModels` in place of the id for no flag, and the
    // button of its empty list is hidden.
    const bool hasFlags = Vehicle(customizedParent).noneFlagId != NoFlagModels;
    tabManager->panels.at(FlagList).buttonObject->SetActive(hasFlags);
}

const CatalogueEntry& VehicleAttachmentManager::ParentOf(int parentId) const {
    return Vehicle(parentId);
}

// The id is an index into this vehicle's own attachments, so the same number means something else
// on another vehicle.
const VehicleAttachmentItem& VehicleAttachmentManager::Attachment(int itemId) const {
    return Vehicle(customizedParent).attachments.at(itemId);
}

// ---- The lists

std::vector<ItemTab::Listed> VehicleAttachmentManager::ListAllItems() const {
    std::vector<Listed> listed;
    for (const VehicleAttachmentItem& item : Vehicle(customizedParent).attachments) {
        // Placeholder entries are skipped. What remains goes to the flags unless it is a skin, so
        // a third type of attachment would need a list of its own here.
        if (item.attachmentType != VehicleAttachmentType::noneSelected) {
            listed.push_back({&item, IsSkin(item) ? 0 : FlagList});
        }
    }
    return listed;
}

const CatalogueEntry& VehicleAttachmentManager::ItemOf(int itemId) const {
    return Attachment(itemId);
}

SoldierItemData VehicleAttachmentManager::PriceOf(int itemId) const {
    // The vehicle is passed along because the attachment's id is not unique without it.
    return Store().EquipmentStoreData.RecordOf(Attachment(itemId), Vehicle(customizedParent));
}

Ownership VehicleAttachmentManager::OwnershipOf(int itemId) const {
    const VehicleItem& vehicle = Vehicle(customizedParent);
    const VehicleItemVariables* record = Owned().RecordOf(vehicle);
    // No record means that the player does not own the vehicle, so there is no skin or flag to
    // compare with.
    if (!record) {
        return {};
    }
    // The record can hold `UseNoneFlag` instead of the vehicle's own id for no flag. If that id is
    // 4, both `UseNoneFlag` and 4 mark attachment 4 as equipped.
    const int flag = record->flagModel == UseNoneFlag ? vehicle.noneFlagId : record->flagModel;
    return {.owned = IsEmptySlot(itemId) || record->HaveAttachment(itemId),
            .equipped = itemId == (IsSkin(Attachment(itemId)) ? record->skin : flag)};
}

/// Whether the attachment means that the vehicle has no flag. It need not be bought.
bool VehicleAttachmentManager::IsEmptySlot(int itemId) const {
    return itemId == Vehicle(customizedParent).noneFlagId;
}

/// A skin can be replaced but not taken off.
bool VehicleAttachmentManager::CanTakeOff(int itemId) const {
    return !IsSkin(Attachment(itemId));
}

// ---- The chosen attachment

std::string VehicleAttachmentManager::ClassText(int itemId) const {
    return LocalizationSystem::GetLocalisedValue(IsSkin(Attachment(itemId)) ? "skin" : "flag");
}

void VehicleAttachmentManager::PreviewModel(int itemId) {
    allVehicleMenuManager->PreviewAttachment(Attachment(itemId), Vehicle(customizedParent));
}

void VehicleAttachmentManager::ResetPreviewModel() {
    allVehicleMenuManager->ResetAttachmentPreview();
}

// ---- Requests

Future<FunctionResult> VehicleAttachmentManager::CallBuy(int itemId, CostType currency) {
    const VehicleItem& vehicle = Vehicle(requestedParent);
    return Store().CallBuyAttachmentItem(vehicle, vehicle.attachments.at(itemId), currency);
}

Future<FunctionResult> VehicleAttachmentManager::CallEquip(int itemId) {
    const VehicleItem& vehicle = Vehicle(requestedParent);
    return Store().CallEquipItem(vehicle.attachments.at(itemId), vehicle.id, vehicle.type);
}

// The id is not needed: skins cannot be taken off, so the slot is always the flag's, and the
// request names the vehicle's id for no flag as the replacement.
Future<FunctionResult> VehicleAttachmentManager::CallUnequip(int) {
    constexpr int NoWeapon = 0;
    const VehicleItem& vehicle = Vehicle(requestedParent);
    return Store().CallUnequipItem(SlotOf(VehicleAttachmentType::Flag, vehicle.type), vehicle.id, NoWeapon,
                                   vehicle.noneFlagId);
}

void VehicleAttachmentManager::OnBought(int itemId) {
    // The vehicle must already have a record, because the attachment is added to it.
    Owned().RecordOf(Vehicle(requestedParent))->AddHaveAttachments(itemId);
}

void VehicleAttachmentManager::OnEquipped(int itemId) {
    const VehicleItem& vehicle = Vehicle(requestedParent);
    const VehicleAttachmentItem& attachment = vehicle.attachments.at(itemId);
    // Has to be a reference, so that the assignment below changes the player's record and not a
    // copy.
    VehicleItemVariables& record = *Owned().RecordOf(vehicle);
    (IsSkin(attachment) ? record.skin : record.flagModel) = itemId;
    allVehicleMenuManager->ChangeAttachment(vehicle, attachment);
}

void VehicleAttachmentManager::OnUnequipped(int) {
    // Having no flag is itself an attachment, so equipping it updates both the record and the
    // stage. The record then holds the real id and not `UseNoneFlag`, which `OwnershipOf` treats
    // alike.
    OnEquipped(Vehicle(requestedParent).noneFlagId);
}

}  // namespace Kestrum::Morvask2::Item
