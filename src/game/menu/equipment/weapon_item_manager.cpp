/*
 * Runs the weapon tab: it fills the two slots, compares the chosen weapon with the one in the
 * selected slot, and sends purchases and changes to the store. The player's record decides what
 * the slots and models show, and they are redrawn from it after a change. A request keeps the slot
 * it began with in requestedSlot, apart from the slot now selected. The stage is built at the
 * first OpenStage and then only hidden, so previews need an earlier OpenStage, while the refresh
 * methods also work without a stage.
 */
#include "game/menu/equipment/weapon_item_manager.h"

#include <fmt/format.h>

#include "engine/scene/scene.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/game_colors.h"
#include "game/base/ui/widgets/stats_bar_ui.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/menu/equipment/weapon_attachment_manager.h"
#include "game/menu/equipment/weapon_stats.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/stage/all_weapon_menu_manager.h"
#include "game/menu/stage/menu_camera.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/items/weapon_visual_manager.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Item {

namespace {

const WeaponItem& Weapon(int itemId) {
    return ItemManagement::Get().weaponItems.at(itemId);
}

// Returns a reference into the record, so that OnEquipped and OnUnequipped can write through it.
// Any slot other than Primary means the second one.
int& StoredWeapon(int slot) {
    UsingItemsData& worn = UserData::Instance()->usingItemsData;
    return slot == WeaponItemManager::Primary ? worn.primaryWeapon : worn.secondaryWeapon;
}

/// Returns the weapon in a slot. A slot with an unknown id counts as empty.
int SlotWeapon(int slot) {
    const int itemId = StoredWeapon(slot);
    // Callers may therefore pass any result except NothingEquipped to Weapon().
    return FindById(ItemManagement::Get().weaponItems, itemId) ? itemId : NothingEquipped;
}

bool IsSecondSlotOpen() {
    // The slot opens on reaching SecondWeaponRank itself, not one rank later.
    return UserData::Instance()->GetRank() >= SecondWeaponRank;
}

/// Returns null if the weapon is not owned.
const WeaponItemVariables* RecordOf(int itemId) {
    const HaveItemsData& owned = UserData::Instance()->haveItemsData;
    // FindById is what turns a weapon without a record into null, and the callers rely on that to
    // tell owned weapons from others.
    return FindById(owned.weaponItems, owned.GetWeaponListIndex(itemId));
}

/// Shows the weapon as the player has fitted it, or bare if he does not own it.
void Dress(const Ref<WeaponVisualManager>& model, int itemId) {
    if (!model) {
        return;
    }
    if (const WeaponItemVariables* weapon = RecordOf(itemId)) {
        model->SetNonDefaultItems(weapon->skin, weapon->scope, weapon->grip, weapon->muzzle);
    } else {
        model->SetDefaultItems();
    }
}

std::string NameOf(int itemId) {
    return LocalizationSystem::GetLocalisedValue(Weapon(itemId).nameRef);
}

StoreGateway& Store() {
    return *DBManager::Instance()->store;
}

}  // namespace

// ---- The stage and the slots

void WeaponItemManager::MakeDisplay() {
    display = Instantiate(displayTemplate, {.parent = mainManager->lobbySoldier->GetEntity().Parent()});
    // The search includes inactive entities, so the manager is found even if the template starts
    // hidden.
    allWeaponMenuManager = display->GetInChildren<AllWeaponMenuManager>(Inactive::Include);
    // Remembers the rotation before the player can turn the table. CloseStage restores it.
    turntableAtRest = allWeaponMenuManager->GetEntity().Parent()->LocalRotation();
    // The attachment tab previews on the same models, so it gets the manager as soon as the stage
    // exists.
    customization.As<WeaponAttachmentManager>()->allWeaponMenuManager = allWeaponMenuManager;
}

void WeaponItemManager::OpenStage(TabView view) {
    if (!allWeaponMenuManager) {
        MakeDisplay();
    }
    // Dresses every model at each opening, because attachments may have changed in the record
    // while the stage was hidden.
    for (const WeaponItem& weapon : ItemManagement::Get().weaponItems) {
        Dress(allWeaponMenuManager->ModelOf(weapon.id), weapon.id);
    }
    allWeaponMenuManager->SetCurrentWeapons(SlotWeapon(Primary), SlotWeapon(Secondary));
    mainManager->lobbySoldier->GetEntity().SetActive(false);
    display->SetActive(true);
    SetCamera(view);
}

void WeaponItemManager::CloseStage() {
    // Without this the next opening would start at the angle where the player left the turntable.
    allWeaponMenuManager->GetEntity().Parent()->SetLocalRotation(turntableAtRest);
    display->SetActive(false);
    mainManager->lobbySoldier->GetEntity().SetActive(true);
}

void WeaponItemManager::SetCamera(TabView view) {
    // The number of the view is part of the animation's name: a view with the value 1 plays
    // "WeaponScene_1". Renumbering TabView would select other animations.
    mainManager->menuCameraAnimation->OnOpenView(fmt::format("WeaponScene_{}", static_cast<int>(view)));
}

void WeaponItemManager::SceneOpened() {
    OpenStage(TabView::Lists);
    weaponSceneOpened = true;
    // ChangeWeaponSelectorTab returns early while a request is running, so the slots are drawn
    // here in any case.
    RefreshWeaponTabs();
    ChangeWeaponSelectorTab(Primary);
}

void WeaponItemManager::SceneClosed() {
    // Cleared first, so that a request which ends later does not redraw a closed tab.
    // OnChangeEnded checks it.
    weaponSceneOpened = false;
    CloseOtherViews();
    ResetPreview();
    CloseStage();
}

void WeaponItemManager::OnItemsChanged() {
    StageTab::OnItemsChanged();
    RefreshWeaponTabs();
}

void WeaponItemManager::ChangeWeaponSelectorTab(int slot) {
    constexpr std::array TypeTabs{"Assault Rifle", "Smg", "Lmg", "Sniper Rifle"};
    // A running request also blocks the switch, so the selected slot does not change under it.
    if (IsRequestRunning() || (slot == Secondary && !IsSecondSlotOpen())) {
        return;
    }
    currentSelectorIndex = slot;
    RefreshWeaponTabs();
    if (const int weapon = SlotWeapon(slot); weapon != NothingEquipped) {
        // Types count from 1, so a weapon of type 2 opens "Smg". at() throws for a type outside 1
        // to 4.
        weaponTabManager->OpenPanel(TypeTabs.at(static_cast<std::size_t>(Weapon(weapon).weaponType) - 1));
        ItemButtonOnClick(weapon);
    } else if (ChosenItem() != NoItem) {
        // Chooses the same weapon again, because the offer now depends on this slot.
        ItemButtonOnClick(ChosenItem());
    }
}

void WeaponItemManager::RefreshWeaponTabs() {
    for (const int slot : {Primary, Secondary}) {
        const WeaponSelectionTab& tab = weaponSelection.at(slot);
        const int weapon = SlotWeapon(slot);
        // Locked and filled are independent: the lock depends on rank, the filling on the record.
        const bool isLocked = slot == Secondary && !IsSecondSlotOpen();
        const bool isFilled = weapon != NothingEquipped;
        tab.Locked->SetActive(isLocked);
        tab.Highlight->SetActive(slot == currentSelectorIndex);
        tab.WeaponImage->SetPicture(isFilled ? DynamicIcons::Instance()->GetWeaponIcons(weapon) : Ui::Picture());
        // A locked slot hides its name, so the text for an empty slot is seen only on an open one.
        tab.WeaponName->GetEntity().SetActive(!isLocked);
        tab.WeaponName->SetText(isFilled ? NameOf(weapon) : LocalizationSystem::GetLocalisedValue("emptySlot"));
    }
}

// ---- The list

std::vector<ItemTab::Listed> WeaponItemManager::ListAllItems() const {
    std::vector<Listed> listed;
    for (const WeaponItem& item : ItemManagement::Get().weaponItems) {
        // The signed type matters here: a weapon of type 0 gives -1 and is left out, as is one
        // whose type has no list.
        const int list = static_cast<int>(item.weaponType) - 1;
        if (list >= 0 && list < std::ssize(listContents)) {
            listed.push_back({&item, list});
        }
    }
    return listed;
}

const CatalogueEntry& WeaponItemManager::ItemOf(int itemId) const {
    return Weapon(itemId);
}

SoldierItemData WeaponItemManager::PriceOf(int itemId) const {
    return Store().EquipmentStoreData.RecordOf(Weapon(itemId));
}

Ownership WeaponItemManager::OwnershipOf(int itemId) const {
    const UserData& user = *UserData::Instance();
    // The slot number has a meaning only if the weapon is equipped, because a weapon in neither
    // slot also gets 2.
    return {.owned = user.haveItemsData.HaveWeapon(itemId),
            .equipped = user.usingItemsData.UsingWeapon(itemId),
            .slot = itemId == user.usingItemsData.primaryWeapon ? 1 : 2};
}

/// The second slot's weapon can be taken off, but the first slot is never empty.
bool WeaponItemManager::CanTakeOff(int itemId) const {
    return currentSelectorIndex == Secondary && itemId == SlotWeapon(Secondary);
}

std::string WeaponItemManager::ClassText(int itemId) const {
    // Must keep the same order as the panel names in ChangeWeaponSelectorTab. Type 3 gives "lmg".
    constexpr std::array TypeKeys{"assaultRifle", "smg", "lmg", "sniperRifle"};
    const std::size_t type = static_cast<std::size_t>(Weapon(itemId).weaponType) - 1;
    return LocalizationSystem::GetLocalisedValue(TypeKeys.at(type));
}

/// Shows how many attachments of an owned weapon the player has unlocked by his rank or kills.
void WeaponItemManager::SetWeaponProgression(int itemId) {
    // Stays at zero for a weapon that is not owned, which hides the whole display below.
    WeaponProgression progression;
    if (const WeaponItemVariables* owned = RecordOf(itemId)) {
        progression = ProgressionOf(Weapon(itemId), Store().EquipmentStoreData, UserData::Instance()->GetRank(),
                                    owned->totalKill);
    }
    weaponProgressionMain->SetActive(progression.total > 0);
    // Also prevents a division by zero. With 3 of 8 unlocked, the bar is filled to 0.375 and the
    // text is "3/8".
    if (progression.total > 0) {
        weaponProgressionBar->SetFill(static_cast<float>(progression.unlocked) / static_cast<float>(progression.total));
        weaponProgressionText->SetText(std::to_string(progression.unlocked) + "/" + std::to_string(progression.total));
    }
}

void WeaponItemManager::ShowDetails(int itemId) {
    const WeaponItem& weapon = Weapon(itemId);
    SetWeaponProgression(itemId);

    // If the slot is empty, the weapon is compared with itself.
    const int slotWeapon = SlotWeapon(currentSelectorIndex);
    const int other = slotWeapon == NothingEquipped ? itemId : slotWeapon;
    // Either weapon may lack a record, in which case StatsOf gives the figures of the bare weapon.
    const WeaponStats reference = StatsOf(Weapon(other), RecordOf(other));
    const WeaponStats shown = StatsOf(weapon, RecordOf(itemId));
    for (std::size_t index = 0; index < shown.size(); ++index) {
        // The bar's own value is that of the weapon in the slot, and the compared value that of
        // the chosen one.
        statsBars[index]->SetValue(reference[index]);
        statsBars[index]->ToCompareValue(shown[index]);
    }
    magazineCapText->SetText(std::to_string(weapon.magazineCapaticy));
    // With 40 rounds against 30 only the up icon shows. Equal magazines show neither, as does a
    // weapon compared with itself.
    magUpIcon->SetActive(weapon.magazineCapaticy > Weapon(other).magazineCapaticy);
    magDownIcon->SetActive(weapon.magazineCapaticy < Weapon(other).magazineCapaticy);
    // Hidden when the weapon is compared with itself, so its own name is not given as the
    // reference.
    compareInfoText->GetEntity().SetActive(other != itemId);
    compareInfoText->SetText(LocalizationSystem::GetLocalisedValue("compare") + " " +
                             GameColors::NotificationColorCodeInText + NameOf(other) + "</color>");
}

void WeaponItemManager::PreviewModel(int itemId) {
    allWeaponMenuManager->PreviewItem(Weapon(itemId));
}

void WeaponItemManager::ResetPreviewModel() {
    allWeaponMenuManager->ResetPreview();
}

// ---- Requests

Future<FunctionResult> WeaponItemManager::CallBuy(int itemId, CostType currency) {
    return Store().CallBuyItem(Weapon(itemId), currency);
}

Future<FunctionResult> WeaponItemManager::CallEquip(int itemId) {
    // Uses the slot saved at the start of the request, the same one that OnEquipped writes.
    return Store().CallEquipItem(Weapon(itemId), requestedSlot);
}

Future<FunctionResult> WeaponItemManager::CallUnequip(int) {
    // Only the second slot can be emptied, so the item's id is not needed.
    return Store().CallUnequipItem(GameValues::EquippableItems::Secondary);
}

void WeaponItemManager::OnBought(int itemId) {
    // Keeps an existing record, with its kills and attachments, from being joined by a second one
    // for the same weapon.
    if (!RecordOf(itemId)) {
        UserData::Instance()->haveItemsData.AddWeaponItem(WeaponItemVariables::Bought(itemId));
    }
    // The lobby's soldier has his own model of the weapon, which must show the same attachments.
    Dress(mainManager->lobbyWeapons->ModelOf(itemId), itemId);
}

void WeaponItemManager::OnEquipped(int itemId) {
    // The record must change before the refresh, which reads the first slot from it. For the
    // second slot the refresh just shows the first weapon again.
    StoredWeapon(requestedSlot) = itemId;
    EquipItemRefresh();
}

void WeaponItemManager::OnUnequipped(int) {
    // Needs no refresh of the lobby, which is given only the first weapon. OnChangeEnded redraws
    // the slots.
    StoredWeapon(Secondary) = NothingEquipped;
}

void WeaponItemManager::OnRequestBegins() {
    // Must run before CallEquip and OnEquipped, which both read requestedSlot.
    requestedSlot = currentSelectorIndex;
}

void WeaponItemManager::OnChangeEnded(int itemId) {
    // The record is already up to date, so a closed tab needs nothing more. An open one chooses
    // the item again to renew its offer and comparison.
    if (weaponSceneOpened) {
        RefreshWeaponTabs();
        ItemButtonOnClick(itemId);
    }
}

// ---- The store

void WeaponItemManager::SetStorePreviewModel(const WeaponItem& item) {
    // Needs OpenStage first, because the manager is null until the stage is built.
    allWeaponMenuManager->StoreViewModel(item);
}

void WeaponItemManager::SetStorePreviewModel(const WeaponItem& item, const WeaponAttachmentItem& skin,
                                             const WeaponAttachmentItem& scope, const WeaponAttachmentItem& grip,
                                             const WeaponAttachmentItem& muzzle) {
    allWeaponMenuManager->StoreViewModel(item, skin, scope, grip, muzzle);
}

void WeaponItemManager::SetStorePreviewModel(const WeaponItem& item, const WeaponAttachmentItem& attachment) {
    allWeaponMenuManager->StoreViewModel(item, attachment);
}

void WeaponItemManager::EquipItemRefresh() {
    mainManager->lobbyWeapons->OnChangeWeapon(SlotWeapon(Primary));
    // A stage that is not built yet misses nothing, since OpenStage sets both weapons from the
    // record.
    if (allWeaponMenuManager) {
        allWeaponMenuManager->currentPrimaryWeapon = SlotWeapon(Primary);
    }
}

void WeaponItemManager::EquipAttachmentRefresh(int weaponId) {
    Dress(mainManager->lobbyWeapons->ModelOf(weaponId), weaponId);
    // OpenStage dresses all models, so a stage built later also shows the change.
    if (allWeaponMenuManager) {
        Dress(allWeaponMenuManager->ModelOf(weaponId), weaponId);
    }
}

}  // namespace Kestrum::Morvask2::Item
