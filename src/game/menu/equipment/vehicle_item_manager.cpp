/*
 * Lists the vehicles of one `managerType` by class, shows the chosen one on a stage and compares
 * it with the equipped one. The same code serves land vehicles and helicopters, with `managerType`
 * selecting the catalogue, the class lists and the field of the player's record. The stage is
 * built at the first `OpenStage` and then kept, so methods that can run earlier test for it.
 * `vehicleSceneOpened` stops tab changes and finished requests from choosing a vehicle while the
 * scene is closed.
 */
#include "game/menu/equipment/vehicle_item_manager.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/scene/entity.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/widgets/stats_bar_ui.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/stage/all_vehicle_menu_manager.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/items/vehicle_classes.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Item {

namespace {

StoreGateway& Store() {
    return *DBManager::Instance()->store;
}

}  // namespace

// A list sets one of the two classes and leaves the other at its default. Both are compared, so a
// vehicle must also have that default in the class that does not apply to it.
bool VehicleClassList::Holds(const VehicleItem& vehicle) const {
    return vehicle.vehicleClass == vehicleClass && vehicle.helicopterClass == helicopterClass;
}

// The position in the result is the number of the tab, both in `ListAllItems` and in `ChooseFrom`,
// so the entries must stay in the order of the tabs. `panelName` has to match the tab's name,
// because `SceneOpened` opens it by that name.
std::span<const VehicleClassList> ClassListsOf(VehicleManagerType type) {
    // Static, because the returned span only points to the array and would otherwise outlive it.
    static constexpr std::array LandVehicleLists{
        VehicleClassList{"Unarmored", VehicleClass::Unarmored},
        VehicleClassList{"MRAP", VehicleClass::MRAP},
        VehicleClassList{"Medic", VehicleClass::Medic},
        VehicleClassList{"APC", VehicleClass::APC},
        VehicleClassList{"Truck", VehicleClass::Trucks},
        VehicleClassList{"UTV", VehicleClass::UTV},
        VehicleClassList{"IFV", VehicleClass::IFV},
        VehicleClassList{"MBT", VehicleClass::MBT},
        VehicleClassList{"SPH", VehicleClass::SPH},
    };
    static constexpr std::array HelicopterLists{
        VehicleClassList{.panelName = "Utility", .helicopterClass = HelicopterClass::Utilities},
        VehicleClassList{.panelName = "Attack", .helicopterClass = HelicopterClass::Attack},
    };
    // The two arrays differ in length and so in type. Naming the span in one branch gives the
    // expression a common type.
    return type == VehicleManagerType::Helicopter ? std::span<const VehicleClassList>(HelicopterLists)
                                                  : LandVehicleLists;
}

// Equal values hide both icons, as when the equipped vehicle is compared with itself.
void ComparedFigure::Compare(float value, float reference) const {
    upIcon->SetActive(value > reference);
    downIcon->SetActive(value < reference);
}

// ---- The stage

void VehicleItemManager::OnCreate() {
    StageTab::OnCreate();
    mainManager->insigniaChanged.Add(this, &VehicleItemManager::RefreshVehicleFlag);
    vehicleTabManager->tabChanged.Add(this, &VehicleItemManager::ChooseFrom);
}

void VehicleItemManager::OpenStage() {
    // Later openings reuse the stage, since `CloseStage` only deactivates it.
    if (!allVehicleMenuManager) {
        allVehicleMenuManager = Instantiate(displayTemplate).Get<AllVehicleMenuManager>();
        // The customising tab previews and changes attachments on this same stage, so it must get
        // it before it is opened.
        customization.As<VehicleAttachmentManager>()->allVehicleMenuManager = allVehicleMenuManager;
        // Changes of the insignia before this moment were ignored for lack of a stage, so the
        // current ones are set now.
        RefreshVehicleFlag();
    }
    mainManager->lobbySoldier->GetEntity().SetActive(false);
    allVehicleMenuManager->GetEntity().SetActive(true);
    allVehicleMenuManager->SetCurrentVehicle(EquippedVehicle());
}

void VehicleItemManager::CloseStage() {
    allVehicleMenuManager->GetEntity().SetActive(false);
    mainManager->lobbySoldier->GetEntity().SetActive(true);
}

void VehicleItemManager::SetCamera(TabView view) {
    // Customising and reviewing share one camera position.
    allVehicleMenuManager->SetVehicleCamera(view != TabView::Lists);
}

void VehicleItemManager::RefreshVehicleFlag() {
    if (allVehicleMenuManager) {
        allVehicleMenuManager->SetInsignia(UserData::Instance()->GetCountryFlag(), mainManager->currentClanIcon);
    }
}

void VehicleItemManager::SceneOpened() {
    OpenStage();
    const VehicleItem& vehicle = EquippedVehicle();
    const auto lists = ClassListsOf(managerType);
    const auto list = std::ranges::find_if(lists, [&](const VehicleClassList& each) { return each.Holds(vehicle); });
    if (list != lists.end()) {
        vehicleTabManager->OpenPanel(list->panelName);
    }
    // Set only after the panel is opened, so that `ChooseFrom` ignores that tab change and the
    // vehicle is chosen once, by the next line.
    vehicleSceneOpened = true;
    ItemButtonOnClick(vehicle.id);
}

/// Chooses the equipped vehicle if the list has it, and otherwise the first one of the list.
void VehicleItemManager::ChooseFrom(int list) {
    if (!vehicleSceneOpened) {
        return;
    }
    const VehicleClassList& shown = ClassListsOf(managerType)[list];
    const VehicleItem& equipped = EquippedVehicle();
    // Not const, because a filter view can only be iterated when it is not const.
    auto listed =
        VehiclesOf(managerType) | std::views::filter([&](const VehicleItem& each) { return shown.Holds(each); });
    // The first vehicle is the one with the lowest `order`, whatever its place in the catalogue:
    // of 30, 10 and 20 it is the one with 10. Each class list needs at least one vehicle, because
    // the result is dereferenced.
    ItemButtonOnClick(shown.Holds(equipped) ? equipped.id
                                            : std::ranges::min_element(listed, {}, &VehicleItem::order)->id);
}

void VehicleItemManager::SceneClosed() {
    // Cleared first, so that a tab change during closing chooses nothing. The preview is then
    // reset while the stage is still active.
    vehicleSceneOpened = false;
    CloseOtherViews();
    ResetPreview();
    CloseStage();
}

void VehicleItemManager::PreviewModel(int itemId) {
    allVehicleMenuManager->PreviewItem(Vehicle(itemId));
}

void VehicleItemManager::ResetPreviewModel() {
    allVehicleMenuManager->ResetPreview();
}

// ---- The list

int& VehicleItemManager::EquippedId() const {
    // Returns a reference into the player's record, through which `OnEquipped` writes the new id.
    UsingItemsData& used = UserData::Instance()->usingItemsData;
    return managerType == VehicleManagerType::Helicopter ? used.helicopter : used.mainVehicle;
}

const VehicleItem& VehicleItemManager::EquippedVehicle() const {
    // An id that is not in the catalogue falls back to the first vehicle, so there is one to show
    // and compare with as long as the catalogue is not empty.
    const VehicleItem* equipped = FindById(VehiclesOf(managerType), EquippedId());
    return equipped ? *equipped : VehiclesOf(managerType).front();
}

std::vector<ItemTab::Listed> VehicleItemManager::ListAllItems() const {
    const auto lists = ClassListsOf(managerType);
    std::vector<Listed> listed;
    for (const VehicleItem& item : VehiclesOf(managerType)) {
        for (std::size_t list = 0; list < lists.size(); ++list) {
            // A vehicle that matches no list is not shown. The lists have different classes, so
            // none is added twice.
            if (lists[list].Holds(item)) {
                listed.push_back({&item, static_cast<int>(list)});
            }
        }
    }
    return listed;
}

const CatalogueEntry& VehicleItemManager::ItemOf(int itemId) const {
    return Vehicle(itemId);
}

SoldierItemData VehicleItemManager::PriceOf(int itemId) const {
    return Store().EquipmentStoreData.RecordOf(Vehicle(itemId));
}

Ownership VehicleItemManager::OwnershipOf(int itemId) const {
    // Having a record is what owning a vehicle means. The equipped mark uses the stored id, so a
    // vehicle that is only the fallback of `EquippedVehicle` is not marked.
    return {.owned = UserData::Instance()->haveItemsData.RecordOf(Vehicle(itemId)) != nullptr,
            .equipped = itemId == EquippedId()};
}

std::string VehicleItemManager::ClassText(int itemId) const {
    return ClassTextOf(Vehicle(itemId));
}

void VehicleItemManager::ShowDetails(int itemId) {
    const VehicleItem& vehicle = Vehicle(itemId);
    const VehicleItem& reference = EquippedVehicle();
    // The equipped vehicle gives the bar's base value and the chosen one the value compared with
    // it.
    speedBar->SetValue(reference.maxSpeed);
    speedBar->ToCompareValue(vehicle.maxSpeed);
    armorBar->SetValue(static_cast<float>(reference.armor));
    armorBar->ToCompareValue(static_cast<float>(vehicle.armor));

    const std::string seats = std::to_string(vehicle.passanger);
    // A medic vehicle also shows its stretchers: 2 seats and 4 stretchers give "2+ 4".
    passanger.text->SetText(
        vehicle.vehicleClass == VehicleClass::Medic ? seats + "+ " + std::to_string(vehicle.stretcher) : seats);
    passanger.Compare(static_cast<float>(vehicle.passanger), static_cast<float>(reference.passanger));
    // Rounds to whole kilograms before formatting, so 12499.6 is shown as 12500.
    weight.text->SetText(ExtensionMethods::ToCurrency(std::lround(vehicle.weight)) + " kg");
    // The up icon means heavier here, not better.
    weight.Compare(vehicle.weight, reference.weight);
    gunner.text->SetText(LocalizationSystem::GetLocalisedValue(vehicle.IsArmed() ? vehicle.weapon : "none"));
    // The two answers count as 1 and 0, so the up icon appears when only the chosen vehicle is
    // armed.
    gunner.Compare(vehicle.IsArmed(), reference.IsArmed());
}

// ---- Requests

Future<FunctionResult> VehicleItemManager::CallBuy(int itemId, CostType currency) {
    return Store().CallBuyItem(Vehicle(itemId), currency);
}

Future<FunctionResult> VehicleItemManager::CallEquip(int itemId) {
    return Store().CallEquipItem(Vehicle(itemId));
}

void VehicleItemManager::OnBought(int itemId) {
    HaveItemsData& owned = UserData::Instance()->haveItemsData;
    if (owned.RecordOf(Vehicle(itemId))) {
        return;  // Another device has already bought the vehicle and may have customised it, so its record stays.
    }
    // Helicopters and land vehicles are kept in separate records, so the new one must go to the
    // matching one.
    if (managerType == VehicleManagerType::Helicopter) {
        owned.AddHelicopter(VehicleItemVariables::Bought(itemId));
    } else {
        owned.AddVehicleItem(VehicleItemVariables::Bought(itemId));
    }
}

void VehicleItemManager::OnEquipped(int itemId) {
    EquippedId() = itemId;
    EquipItemRefresh();
}

void VehicleItemManager::OnChangeEnded(int itemId) {
    // A request can end after the player has left the scene, and then there is no choice to
    // refresh.
    if (vehicleSceneOpened) {
        ItemButtonOnClick(itemId);
    }
}

// ---- The store

void VehicleItemManager::SetStorePreviewModel(const VehicleItem& item) {
    // Needs the stage, so `OpenStage` must have run before either store preview.
    allVehicleMenuManager->StoreViewModel(item);
    allVehicleMenuManager->SetVehicleCamera(true);
}

void VehicleItemManager::SetStorePreviewModel(const VehicleItem& item, const VehicleAttachmentItem& attachment) {
    allVehicleMenuManager->StoreViewModel(item, attachment);
    allVehicleMenuManager->SetVehicleCamera(true);
}

void VehicleItemManager::EquipItemRefresh() {
    // Without a stage nothing is lost, because `OpenStage` reads the equipped vehicle itself.
    if (allVehicleMenuManager) {
        allVehicleMenuManager->SetCurrentVehicle(EquippedVehicle());
    }
}

void VehicleItemManager::EquipAttachmentRefresh(int vehicleId) {
    const VehicleItem& vehicle = Vehicle(vehicleId);
    const VehicleItemVariables* record = UserData::Instance()->haveItemsData.RecordOf(vehicle);
    // Both are needed: the stage to show the change, and the record to know which skin and flag
    // are worn.
    if (!allVehicleMenuManager || !record) {
        return;
    }
    for (const int worn : {record->skin, record->flagModel}) {
        // An id without an entry among the vehicle's attachments is skipped, so the stage keeps
        // what it shows for that part.
        if (const VehicleAttachmentItem* attachment = FindById(vehicle.attachments, worn)) {
            allVehicleMenuManager->ChangeAttachment(vehicle, *attachment);
        }
    }
}

}  // namespace Kestrum::Morvask2::Item
