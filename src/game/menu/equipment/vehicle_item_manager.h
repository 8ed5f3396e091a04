#pragma once

#include <span>

#include "game/menu/equipment/stage_tab.h"
#include "game/menu/equipment/vehicle_attachment_manager.h"
#include "rules/item_kinds.h"

namespace Kestrum::UI {
class StatsBarUI;
class TabManager;
}  // namespace Kestrum::UI

namespace Kestrum::Morvask2::Item {

/// A list of the vehicles of one class.
struct VehicleClassList {
    const char* panelName;
    VehicleClass vehicleClass = VehicleClass::noneSelected;
    HelicopterClass helicopterClass = HelicopterClass::noneSelected;

    bool Holds(const VehicleItem& vehicle) const;
};

/// Returns the lists in the order of the tabs.
std::span<const VehicleClassList> ClassListsOf(VehicleManagerType type);

/// One stat of a vehicle, with marks that show whether it is higher or lower than the equipped vehicle's.
struct ComparedFigure {
    Ref<Ui::Text> text;
    Ref<Entity> upIcon;
    Ref<Entity> downIcon;

    void Compare(float value, float reference) const;
};

/// The tab for land vehicles or for helicopters. It shows the chosen vehicle on a 3D stage, and compares it with the
/// equipped one or, if no helicopter is equipped, with the first.
class VehicleItemManager final : public StageTab {
public:
    VehicleManagerType managerType = VehicleManagerType::Landvehicles;
    Ref<UI::TabManager> vehicleTabManager;  ///< A tab for each list of ClassListsOf, in the order of `listContents`.
    Template displayTemplate;               ///< The 3D stage, with an AllVehicleMenuManager. Built when first needed.

    Ref<UI::StatsBarUI> speedBar;
    Ref<UI::StatsBarUI> armorBar;
    ComparedFigure passanger;
    ComparedFigure weight;
    ComparedFigure gunner;  ///< Shows the name of the vehicle's gun instead of a number.

    void SceneOpened() override;
    void SceneClosed() override;
    /// Shows the player's own country flag and clan badge on all models.
    void RefreshVehicleFlag();

    void OnCreate() override;

    // ---- For the store

    /// Shows the stage instead of the lobby's soldier. CloseStage reverses that.
    void OpenStage();
    void CloseStage();
    /// The next two show a vehicle on the open stage, either as it is sold or with one attachment.
    void SetStorePreviewModel(const VehicleItem& item);
    void SetStorePreviewModel(const VehicleItem& item, const VehicleAttachmentItem& attachment);
    /// Shows the equipped vehicle after it has changed in the record.
    void EquipItemRefresh();
    /// Shows the skin and flag of a vehicle after they have changed in the record.
    void EquipAttachmentRefresh(int vehicleId);

protected:
    std::vector<Listed> ListAllItems() const override;
    const CatalogueEntry& ItemOf(int itemId) const override;
    SoldierItemData PriceOf(int itemId) const override;
    bool ListsHidden() const override { return true; }
    Ownership OwnershipOf(int itemId) const override;
    bool CanCustomize(int) const override { return true; }
    std::string ClassText(int itemId) const override;
    void SetCamera(TabView view) override;
    void ShowDetails(int itemId) override;
    void PreviewModel(int itemId) override;
    void ResetPreviewModel() override;
    Future<FunctionResult> CallBuy(int itemId, CostType currency) override;
    Future<FunctionResult> CallEquip(int itemId) override;
    void OnBought(int itemId) override;
    void OnEquipped(int itemId) override;
    void OnChangeEnded(int itemId) override;

private:
    const VehicleItem& Vehicle(int itemId) const { return VehiclesOf(managerType).at(itemId); }
    int& EquippedId() const;
    const VehicleItem& EquippedVehicle() const;
    void ChooseFrom(int list);

    Ref<AllVehicleMenuManager> allVehicleMenuManager;
    bool vehicleSceneOpened = false;
};

}  // namespace Kestrum::Morvask2::Item
