/*
 * Serves the gear tab by looking each item up by id in the catalogue and passing it to the store,
 * the player's record or the lobby's soldier. The `Call…` methods only send a request, while the
 * `On…` methods change the record, and `Wear` then changes the soldier to match. Tab numbers,
 * camera views and positions in `ListedKinds` are the same numbers, so they can only be reordered
 * together. `OnCreate` has to run first, because each turn of the soldier starts from the rotation
 * it stores.
 */
#include "game/menu/equipment/soldier_item_manager.h"

#include <algorithm>
#include <array>

#include "engine/scene/entity.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/stage/menu_camera.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Item {

using enum SoldierItemType;

namespace {

/// The kinds of gear, in the order of the tabs. The camera's views have the same order.
constexpr std::array ListedKinds{Suit, Helmet, Vest, Backpack, Extra};

// The id is used directly as the index, so an item's position in the catalogue's list must equal
// its id.
const SoldierItem& Gear(int itemId) {
    return ItemManagement::Get().soldierItems.at(itemId);
}

// Each kind except the suit has its own id for an empty slot. These ids are catalogue entries like
// other items, so they can be listed, chosen and passed to `Gear`.
int EmptySlotOf(SoldierItemType kind) {
    switch (kind) {
        case Helmet: return NoHelmet;
        case Vest: return NoVest;
        case Backpack: return NoBackpack;
        case Extra: return NoExtra;
        default: return NothingEquipped;
    }
}

// Returns a reference, so that `IsCovered` can read the slot and `Wear` can write it through the
// same mapping. A kind without a case of its own ends at the suit.
int& WornOf(UsingItemsData& worn, SoldierItemType kind) {
    switch (kind) {
        case Helmet: return worn.helmet;
        case Vest: return worn.vest;
        case Backpack: return worn.bag;
        case Extra: return worn.extra;
        default: return worn.suit;
    }
}

/// Whether the worn item of this kind is hidden by another worn item.
bool IsCovered(SoldierItemType kind) {
    // A suit would also get the flag for extras here, but the test `kind != Suit` below gives
    // false before the flag is read.
    bool HideOptions::* const flag = kind == Helmet     ? &HideOptions::helmet
                                     : kind == Vest     ? &HideOptions::vest
                                     : kind == Backpack ? &HideOptions::backpack
                                                        : &HideOptions::extra;
    UsingItemsData& worn = UserData::Instance()->usingItemsData;
    return kind != Suit && std::ranges::any_of(ListedKinds, [&](SoldierItemType other) {
               // A worn id without a catalogue entry gives null and hides nothing. For a vest, a
               // worn suit with `hideOptions.vest` set gives true, while the worn vest itself is
               // skipped.
               const SoldierItem* item = FindById(ItemManagement::Get().soldierItems, WornOf(worn, other));
               return other != kind && item && item->hideOptions.*flag;
           });
}

StoreGateway& Store() {
    return *DBManager::Instance()->store;
}

}  // namespace

void SoldierItemManager::OnCreate() {
    turntableAtRest = mainManager->lobbySoldier->GetEntity().LocalRotation();
    combatTabManager->tabChanged.Add(this, &SoldierItemManager::ChangeTabIndex);
}

void SoldierItemManager::SceneOpened() {
    SetSoldierCamera(combatTabManager->currentPanelIndex);
}

// The rotation is restored last, so that it also undoes a turn that a tab change may have made
// while the tabs were reset.
void SoldierItemManager::SceneClosed() {
    ResetPreview();
    combatTabManager->ResetTabs();
    mainManager->lobbySoldier->GetEntity().SetLocalRotation(turntableAtRest);
}

void SoldierItemManager::ChangeTabIndex(int index) {
    ResetPreview();
    SetSoldierCamera(index);
}

void SoldierItemManager::SetSoldierCamera(int view) {
    // The backpack is on the soldier's back, so its view needs half a turn. `at` throws if the
    // view is not a position in `ListedKinds`.
    const float turn = ListedKinds.at(view) == Backpack ? 180 : 0;
    // The turn is applied to the stored rotation and not to the current one, so opening the
    // backpack's view twice still gives 180 degrees and not 360.
    mainManager->lobbySoldier->GetEntity().SetLocalRotation(turntableAtRest * Euler(0, turn, 0));
    mainManager->menuCameraAnimation->OnOpenView("SoldierScene_" + std::to_string(view));
}

void SoldierItemManager::SetStorePreviewModel(const SoldierItem& item) {
    // The position in `ListedKinds` is the view, so a vest gives 2 and opens "SoldierScene_2". A
    // kind that is not listed would give 5, and `SetSoldierCamera` would throw.
    SetSoldierCamera(static_cast<int>(std::ranges::find(ListedKinds, item.itemType) - ListedKinds.begin()));
    mainManager->lobbySoldier->SetDefualtSoldier();
    mainManager->lobbySoldier->SetStorePreview(item);
}

void SoldierItemManager::SetStorePreviewModel(const SoldierItem& helmet, const SoldierItem& suit,
                                              const SoldierItem& vest, const SoldierItem& backpack,
                                              const SoldierItem& extra) {
    // View 0 is the suit's, in which the soldier is not turned.
    SetSoldierCamera(0);
    mainManager->lobbySoldier->SetDefualtSoldier();
    mainManager->lobbySoldier->SetStorePreview(helmet, suit, vest, backpack, extra);
}

void SoldierItemManager::RefreshCurrentItems() {
    const UsingItemsData& worn = UserData::Instance()->usingItemsData;
    // Undoes the half turn that a backpack's preview leaves behind. The camera stays where it is.
    mainManager->lobbySoldier->GetEntity().SetLocalRotation(turntableAtRest);
    // The suit comes last here but first in `ListedKinds`. The ids are all plain integers, so the
    // compiler would not notice two that were swapped.
    mainManager->lobbySoldier->SetAllSoldierItem(worn.helmet, worn.vest, worn.bag, worn.extra, worn.suit);
}

std::vector<ItemTab::Listed> SoldierItemManager::ListAllItems() const {
    std::vector<Listed> listed;
    for (const SoldierItem& item : ItemManagement::Get().soldierItems) {
        const auto kind = std::ranges::find(ListedKinds, item.itemType);
        // Items of a kind without a tab are left out. For the others, the position found is the
        // number of their tab.
        if (kind != ListedKinds.end()) {
            listed.push_back({&item, static_cast<int>(kind - ListedKinds.begin())});
        }
    }
    return listed;
}

const CatalogueEntry& SoldierItemManager::ItemOf(int itemId) const {
    return Gear(itemId);
}

SoldierItemData SoldierItemManager::PriceOf(int itemId) const {
    return Store().EquipmentStoreData.RecordOf(Gear(itemId));
}

Ownership SoldierItemManager::OwnershipOf(int itemId) const {
    const UserData& user = *UserData::Instance();
    // An empty slot counts as owned, so it can be chosen without being bought.
    return {.owned = IsEmptySlot(itemId) || user.haveItemsData.HaveItem(itemId),
            .equipped = user.usingItemsData.UsingItem(itemId, Gear(itemId).itemType)};
}

bool SoldierItemManager::IsEmptySlot(int itemId) const {
    return itemId == EmptySlotOf(Gear(itemId).itemType);
}

/// A suit can be replaced but not taken off.
bool SoldierItemManager::CanTakeOff(int itemId) const {
    return Gear(itemId).itemType != Suit;
}

std::string SoldierItemManager::ClassText(int itemId) const {
    // The keys follow the numeric values of `SoldierItemType` and not the order of the tabs, so
    // the suit is last here. A new kind needs a key at its own value.
    constexpr std::array Keys{"", "Helmet", "Vest", "Backpack", "Extra", "Suit"};
    return LocalizationSystem::GetLocalisedValue(Keys.at(static_cast<std::size_t>(Gear(itemId).itemType)));
}

void SoldierItemManager::ShowDetails(int itemId) {
    // These two figures stand for a full bar: an `ammoLoad` of 2 or a weight of 3 fills a quarter.
    // They must not be smaller than the catalogue's largest values, or the fill exceeds 1.
    constexpr float MostMagazines = 8;
    constexpr float HeaviestKilograms = 12;
    const SoldierItem& item = Gear(itemId);
    itemInfoPanel.itemClassImage->SetPicture(
        DynamicIcons::Instance()->GetSoldierItemType(static_cast<int>(item.itemType)));
    // The scale is reversed: 0.1 gives a full bar and 1 an empty one, so a lower figure counts as
    // better protection.
    ballisticSlider->SetFill(ExtensionMethods::Remap(item.ballisticProtection, 0.1f, 1, 1, 0));
    ammoLoadSlider->SetFill(static_cast<float>(item.ammoLoad) / MostMagazines);
    weightSlider->SetFill(item.weight / HeaviestKilograms);
    // This depends on the kind and on what is worn now, so it is the same for each item of a tab.
    coveredInfo->SetActive(IsCovered(item.itemType));
}

void SoldierItemManager::PreviewModel(int itemId) {
    // Removes the previous preview first, so that previews of two items are not combined.
    mainManager->lobbySoldier->ResetPreview();
    mainManager->lobbySoldier->PreviewItem(Gear(itemId));
}

void SoldierItemManager::ResetPreviewModel() {
    mainManager->lobbySoldier->ResetPreview();
}

Future<FunctionResult> SoldierItemManager::CallBuy(int itemId, CostType currency) {
    return Store().CallBuyItem(Gear(itemId), currency);
}

Future<FunctionResult> SoldierItemManager::CallEquip(int itemId) {
    return Store().CallEquipItem(Gear(itemId));
}

Future<FunctionResult> SoldierItemManager::CallUnequip(int itemId) {
    // The request names the slot and not the item, since a slot holds one item at a time.
    return Store().CallUnequipItem(SlotOf(Gear(itemId).itemType));
}

void SoldierItemManager::OnBought(int itemId) {
    UserData::Instance()->haveItemsData.AddSoldierItem(itemId);
}

void SoldierItemManager::OnEquipped(int itemId) {
    Wear(Gear(itemId).itemType, itemId);
}

void SoldierItemManager::OnUnequipped(int itemId) {
    const SoldierItemType kind = Gear(itemId).itemType;
    // Taking gear off means wearing the empty id of its kind, so the record and the soldier change
    // in the same way as for a real item.
    Wear(kind, EmptySlotOf(kind));
}

void SoldierItemManager::Wear(SoldierItemType kind, int itemId) {
    WornOf(UserData::Instance()->usingItemsData, kind) = itemId;
    mainManager->lobbySoldier->Wear(kind, itemId);
}

}  // namespace Kestrum::Morvask2::Item
