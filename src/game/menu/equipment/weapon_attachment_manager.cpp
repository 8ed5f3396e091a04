/*
 * Lists the attachments of one weapon, shows their effect on its stats, and buys, fits or removes
 * them. Lists, prices and previews refer to the weapon in customizedParent, while the Call methods
 * and their results refer to requestedParent, so a result is recorded for the weapon that was
 * asked for. After a successful request the player's record changes first, then the models on the
 * stage and in the lobby. The weapon must be owned, because its fittings are read from its record.
 */
#include "game/menu/equipment/weapon_attachment_manager.h"

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/widgets/stats_bar_ui.h"
#include "game/menu/equipment/weapon_stats.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/stage/all_weapon_menu_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Item {

using enum WeaponAttachmentType;

namespace {

// The weapon's id goes straight to at(), whereas the list of owned weapons needs its own index,
// which RecordOf looks up first.
const WeaponItem& Weapon(int weaponId) {
    return ItemManagement::Get().weaponItems.at(weaponId);
}

HaveItemsData& Owned() {
    return UserData::Instance()->haveItemsData;
}

/// Returns the player's record of an owned weapon. Other weapons cannot be customised.
const WeaponItemVariables& RecordOf(int weaponId) {
    return Owned().weaponItems.at(Owned().GetWeaponListIndex(weaponId));
}

StoreGateway& Store() {
    return *DBManager::Instance()->store;
}

}  // namespace

void WeaponAttachmentManager::SceneOpened() {
    AttachmentTab::SceneOpened();
    // Runs after the base class, so the bars end up showing the weapon as fitted, with no
    // difference marked.
    ShowStats();
}

const CatalogueEntry& WeaponAttachmentManager::ParentOf(int parentId) const {
    return Weapon(parentId);
}

// An attachment id is looked up in the weapon being customised, so it has a meaning only together
// with customizedParent.
const WeaponAttachmentItem& WeaponAttachmentManager::Attachment(int itemId) const {
    return Weapon(customizedParent).attachments.at(itemId);
}

// ---- The lists

std::vector<ItemTab::Listed> WeaponAttachmentManager::ListAllItems() const {
    std::vector<Listed> listed;
    for (const WeaponAttachmentItem& item : Weapon(customizedParent).attachments) {
        if (item.attachmentType != noneSelected) {
            // Kinds count from 1 and lists from 0: kind 1 goes to list 0 and kind 4 to list 3. The
            // entries skipped above belong to no list.
            listed.push_back({&item, static_cast<int>(item.attachmentType) - 1});
        }
    }
    return listed;
}

const CatalogueEntry& WeaponAttachmentManager::ItemOf(int itemId) const {
    return Attachment(itemId);
}

SoldierItemData WeaponAttachmentManager::PriceOf(int itemId) const {
    return Store().EquipmentStoreData.RecordOf(Attachment(itemId), customizedParent);
}

Ownership WeaponAttachmentManager::OwnershipOf(int itemId) const {
    // FittingOf picks the field to compare with, so a scope is checked against the record's scope
    // and a grip against its grip.
    return {.owned = Owned().HaveWeaponAttachment(customizedParent, itemId),
            .equipped = RecordOf(customizedParent).*FittingOf(Attachment(itemId).attachmentType) == itemId};
}

UnlockCondition WeaponAttachmentManager::ConditionOf(int itemId) const {
    // The qualifier is needed to reach the free function, because the plain name would find this
    // member. Rank belongs to the player, but the kills are those made with this weapon.
    return Item::ConditionOf(Store().EquipmentStoreData.RecordOf(Attachment(itemId), customizedParent),
                             UserData::Instance()->GetRank(), RecordOf(customizedParent).totalKill);
}

bool WeaponAttachmentManager::IsEmptySlot(int itemId) const {
    // An empty slot is an entry with an id of its own. Skins have none, which fits CanTakeOff.
    return itemId == NoScope || itemId == NoGrip || itemId == NoMuzzle;
}

/// A skin can be replaced but not taken off.
bool WeaponAttachmentManager::CanTakeOff(int itemId) const {
    return Attachment(itemId).attachmentType != Skin;
}

// ---- The chosen attachment

void WeaponAttachmentManager::ShowStats() {
    const WeaponItem& weapon = Weapon(customizedParent);
    const WeaponStats present = StatsOf(weapon, &RecordOf(customizedParent));
    magazineCapText->SetText(std::to_string(weapon.magazineCapaticy));
    for (std::size_t index = 0; index < present.size(); ++index) {
        statsBars[index]->SetValue(present[index]);
        statsBars[index]->ToCompareValue(present[index]);
    }
}

std::string WeaponAttachmentManager::ClassText(int itemId) const {
    constexpr std::array Keys{"skin", "scope", "grip", "muzzle"};
    // Kind 2 gives index 1 and so "scope". The keys must stay in the order of the enum.
    const std::size_t kind = static_cast<std::size_t>(Attachment(itemId).attachmentType) - 1;
    return LocalizationSystem::GetLocalisedValue(Keys.at(kind));
}

void WeaponAttachmentManager::ShowDetails(int itemId) {
    // This is a copy, so trying an attachment leaves the player's record alone. The other fittings
    // stay in it, and the bars compare two complete weapons. A skin or scope moves no bar, since
    // StatsOf reads only grip and muzzle.
    WeaponItemVariables fitted = RecordOf(customizedParent);
    fitted.*FittingOf(Attachment(itemId).attachmentType) = itemId;
    const WeaponStats stats = StatsOf(Weapon(customizedParent), &fitted);
    for (std::size_t index = 0; index < stats.size(); ++index) {
        statsBars[index]->ToCompareValue(stats[index]);
    }
}

void WeaponAttachmentManager::PreviewModel(int itemId) {
    // Clears the last preview first, so that a scope tried on before does not stay while a grip is
    // shown.
    allWeaponMenuManager->ResetAttachmentPreview();
    allWeaponMenuManager->PreviewAttachment(Attachment(itemId), Weapon(customizedParent));
}

void WeaponAttachmentManager::ResetPreviewModel() {
    allWeaponMenuManager->ResetAttachmentPreview();
}

// ---- Requests

Future<FunctionResult> WeaponAttachmentManager::CallBuy(int itemId, CostType currency) {
    const WeaponItem& weapon = Weapon(requestedParent);
    return Store().CallBuyAttachmentItem(weapon, weapon.attachments.at(itemId), currency);
}

Future<FunctionResult> WeaponAttachmentManager::CallEquip(int itemId) {
    return Store().CallEquipItem(Weapon(requestedParent).attachments.at(itemId), requestedParent);
}

Future<FunctionResult> WeaponAttachmentManager::CallUnequip(int itemId) {
    return Store().CallUnequipItem(SlotOf(Weapon(requestedParent).attachments.at(itemId).attachmentType),
                                   requestedParent);
}

void WeaponAttachmentManager::OnBought(int itemId) {
    Owned().AddWeaponAttachment(requestedParent, itemId);
}

void WeaponAttachmentManager::OnEquipped(int itemId) {
    const WeaponItem& weapon = Weapon(requestedParent);
    const WeaponAttachmentItem& attachment = weapon.attachments.at(itemId);
    // The stage and the lobby have separate models, so both are changed after the record.
    Owned().ChangeWeaponAttachment(weapon.id, attachment);
    allWeaponMenuManager->ChangeAttachment(weapon, attachment);
    // ChangeAttachment also puts this weapon into the hands of the lobby's soldier. OnChangeWeapon gives him the
    // player's first weapon again.
    mainManager->lobbyWeapons->ChangeAttachment(weapon, attachment);
    mainManager->lobbyWeapons->OnChangeWeapon(UserData::Instance()->usingItemsData.primaryWeapon);
}

void WeaponAttachmentManager::OnUnequipped(int itemId) {
    // Taking off means fitting the empty entry of the same kind, so the record and both models
    // change in the same way as for any other attachment.
    OnEquipped(NoneIdOf(Weapon(requestedParent).attachments.at(itemId).attachmentType));
}

void WeaponAttachmentManager::OnChangeEnded(int itemId) {
    // ShowDetails moves only the compared values, so the bars' own values must be brought up to
    // the new fitting here.
    ShowStats();
    AttachmentTab::OnChangeEnded(itemId);
}

}  // namespace Kestrum::Morvask2::Item
