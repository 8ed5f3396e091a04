#pragma once

#include <array>

#include "game/menu/equipment/item_tab.h"
#include "rules/item_kinds.h"

namespace Kestrum::UI {
class StatsBarUI;
class TabManager;
}  // namespace Kestrum::UI

namespace Kestrum::Morvask2::Item {

class AllVehicleMenuManager;

/// A list of land vehicles.
struct VehicleClassList {
    VehicleClass vehicleClass;
    const char* panelName;
    const char* classKey;
};

/// In the order of the tabs.
inline constexpr std::array LandVehicleLists{
    VehicleClassList{VehicleClass::Unarmored, "Unarmored", "lightVehicle"},
    VehicleClassList{VehicleClass::MRAP, "MRAP", "mrap"},
    VehicleClassList{VehicleClass::Medic, "Medic", "medic"},
    VehicleClassList{VehicleClass::APC, "APC", "apc"},
    VehicleClassList{VehicleClass::Trucks, "Truck", "truck"},
    VehicleClassList{VehicleClass::UTV, "UTV", "utv"},
    VehicleClassList{VehicleClass::IFV, "IFV", "ifv"},
    VehicleClassList{VehicleClass::MBT, "MBT", "mbt"},
    VehicleClassList{VehicleClass::SPH, "SPH", "sph"},
};

/// A figure, and whether the equipped vehicle has less or more of it.
struct ComparedFigure {
    Ref<Ui::Text> text;
    Ref<Entity> upIcon;
    Ref<Entity> downIcon;

    void Compare(float value, float reference) const;
};

/// The land vehicles, shown on a stage of their own. Whatever is chosen is compared with the equipped one, and one is
/// always equipped.
class VehicleItemManager final : public ItemTab {
public:
    Ref<UI::TabManager> vehicleTabManager;  ///< By LandVehicleLists, as are the `listContents`.
    Template displayTemplate;               ///< With an AllVehicleMenuManager. It is made at first sight.

    Ref<Ui::Text> typeText;
    Ref<UI::StatsBarUI> speedBar;
    Ref<UI::StatsBarUI> armorBar;
    ComparedFigure passanger;
    ComparedFigure weight;

    void SceneOpened() override;
    void SceneClosed() override;

protected:
    std::vector<Listed> ListAllItems() const override;
    const CatalogueEntry& ItemOf(int itemId) const override;
    SoldierItemData PriceOf(int itemId) const override;
    Ownership OwnershipOf(int itemId) const override;
    void ShowDetails(int itemId) override;
    void PreviewModel(int itemId) override;
    void ResetPreviewModel() override;
    Future<FunctionResult> CallBuy(int itemId, CostType currency) override;
    Future<FunctionResult> CallEquip(int itemId) override;
    void OnBought(int itemId) override;
    void OnEquipped(int itemId) override;
    void OnChangeEnded(int itemId) override;

private:
    Ref<AllVehicleMenuManager> allVehicleMenuManager;
    Quat turntableAtRest;
    bool vehicleSceneOpened = false;
};

}  // namespace Kestrum::Morvask2::Item
