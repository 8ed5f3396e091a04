#include "game/menu/equipment/vehicle_item_manager.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/entity.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/widgets/stats_bar_ui.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/stage/all_vehicle_menu_manager.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/store_gateway.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Item {

namespace {

const VehicleItem& Vehicle(int itemId) {
    return ItemManagement::Get().landVehicles.at(itemId);
}

const VehicleItem& EquippedVehicle() {
    return Vehicle(UserData::Instance()->usingItemsData.mainVehicle);
}

auto ListOf(const VehicleItem& vehicle) {
    return std::ranges::find(LandVehicleLists, vehicle.vehicleClass, &VehicleClassList::vehicleClass);
}

StoreGateway& Store() {
    return *DBManager::Instance()->store;
}

}  // namespace

void ComparedFigure::Compare(float value, float reference) const {
    upIcon->SetActive(value > reference);
    downIcon->SetActive(value < reference);
}

// ---- The stage

void VehicleItemManager::SceneOpened() {
    if (!allVehicleMenuManager) {
        allVehicleMenuManager = Instantiate(displayTemplate).Get<AllVehicleMenuManager>();
        turntableAtRest = allVehicleMenuManager->rotateObject->LocalRotation();
    }
    vehicleSceneOpened = true;
    mainManager->lobbySoldier->GetEntity().SetActive(false);
    allVehicleMenuManager->GetEntity().SetActive(true);
    allVehicleMenuManager->SetCurrentVehicle(EquippedVehicle());
    if (const auto list = ListOf(EquippedVehicle()); list != LandVehicleLists.end()) {
        vehicleTabManager->OpenPanel(list->panelName);
    }
    ItemButtonOnClick(EquippedVehicle().id);
}

void VehicleItemManager::SceneClosed() {
    vehicleSceneOpened = false;
    ResetPreview();
    allVehicleMenuManager->GetEntity().SetActive(false);
    mainManager->lobbySoldier->GetEntity().SetActive(true);
}

void VehicleItemManager::PreviewModel(int itemId) {
    allVehicleMenuManager->rotateObject->SetLocalRotation(turntableAtRest);
    allVehicleMenuManager->PreviewItem(Vehicle(itemId));
}

void VehicleItemManager::ResetPreviewModel() {
    allVehicleMenuManager->ResetPreview();
}

// ---- The list

std::vector<ItemTab::Listed> VehicleItemManager::ListAllItems() const {
    std::vector<Listed> listed;
    for (const VehicleItem& item : ItemManagement::Get().landVehicles) {
        if (const auto list = ListOf(item); list != LandVehicleLists.end()) {
            listed.push_back({&item, static_cast<int>(list - LandVehicleLists.begin())});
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
    const UserData& user = *UserData::Instance();
    return {.owned = user.haveItemsData.HaveVehicle(itemId), .equipped = user.usingItemsData.UsingVehicle(itemId)};
}

void VehicleItemManager::ShowDetails(int itemId) {
    const VehicleItem& vehicle = Vehicle(itemId);
    const VehicleItem& reference = EquippedVehicle();
    const auto list = ListOf(vehicle);
    typeText->SetText(list == LandVehicleLists.end() ? std::string()
                                                     : LocalizationSystem::GetLocalisedValue(list->classKey));
    speedBar->SetValue(reference.maxSpeed);
    speedBar->ToCompareValue(vehicle.maxSpeed);
    armorBar->SetValue(static_cast<float>(reference.armor));
    armorBar->ToCompareValue(static_cast<float>(vehicle.armor));

    const std::string seats = std::to_string(vehicle.passanger);
    passanger.text->SetText(
        vehicle.vehicleClass == VehicleClass::Medic ? seats + "+ " + std::to_string(vehicle.stretcher) : seats);
    passanger.Compare(static_cast<float>(vehicle.passanger), static_cast<float>(reference.passanger));
    weight.text->SetText(ExtensionMethods::ToCurrency(std::lround(vehicle.weight)) + " kg");
    weight.Compare(vehicle.weight, reference.weight);
}

// ---- Requests

Future<FunctionResult> VehicleItemManager::CallBuy(int itemId, CostType currency) {
    return Store().CallBuyItem(Vehicle(itemId), currency);
}

Future<FunctionResult> VehicleItemManager::CallEquip(int itemId) {
    return Store().CallEquipItem(Vehicle(itemId));
}

void VehicleItemManager::OnBought(int itemId) {
    UserData::Instance()->haveItemsData.AddVehicleItem(VehicleItemVariables::Bought(itemId));
}

void VehicleItemManager::OnEquipped(int itemId) {
    UserData::Instance()->usingItemsData.mainVehicle = itemId;
    allVehicleMenuManager->SetCurrentVehicle(Vehicle(itemId));
}

void VehicleItemManager::OnChangeEnded(int itemId) {
    if (vehicleSceneOpened) {
        ItemButtonOnClick(itemId);
    }
}

}  // namespace Kestrum::Morvask2::Item
