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

/// A list of vehicles: those of one class.
struct VehicleClassList {
    const char* panelName;
    VehicleClass vehicleClass = VehicleClass::noneSelected;
    HelicopterClass helicopterClass = HelicopterClass::noneSelected;

    bool Holds(const VehicleItem& vehicle) const;
};

/// In the order of the tabs.
std::span<const VehicleClassList> ClassListsOf(VehicleManagerType type);

/// A figure, and whether the equipped vehicle has less or more of it.
struct ComparedFigure {
    Ref<Ui::Text> text;
    Ref<Entity> upIcon;
    Ref<Entity> downIcon;

    void Compare(float value, float reference) const;
};

/// The land vehicles or the helicopters, shown on a stage of their own. Whatever is chosen is compared with the
/// equipped one. A land vehicle is always equipped; for a missing helicopter the first one stands in.
class VehicleItemManager final : public StageTab {
public:
    VehicleManagerType managerType = VehicleManagerType::Landvehicles;
    Ref<UI::TabManager> vehicleTabManager;  ///< By the type's class lists, as are the `listContents`.
    Template displayTemplate;               ///< With an AllVehicleMenuManager. It is made at first sight.

    Ref<UI::StatsBarUI> speedBar;
    Ref<UI::StatsBarUI> armorBar;
    ComparedFigure passanger;
    ComparedFigure weight;
    ComparedFigure gunner;  ///< What gun it carries.

    void SceneOpened() override;
    void SceneClosed() override;
    /// Shows the player's own country flag and clan badge on all models.
    void RefreshVehicleFlag();

    void OnCreate() override;

    // ---- For the store

    /// Puts the stage in the lobby soldier's place, and takes it away again.
    void OpenStage();
    void CloseStage();
    /// These show a vehicle as it is sold, or with one attachment, on the open stage.
    void SetStorePreviewModel(const VehicleItem& item);
    void SetStorePreviewModel(const VehicleItem& item, const VehicleAttachmentItem& attachment);
    /// The record has another equipped vehicle.
    void EquipItemRefresh();
    /// The record has another skin or flag on that vehicle.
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
