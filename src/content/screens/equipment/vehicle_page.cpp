#include "content/screens/equipment/item_lists.h"
#include "content/screens/equipment/pages.h"
#include "content/screens/equipment/vehicle_stage.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/menu/equipment/vehicle_item_manager.h"

namespace Content::Equipment {

using namespace Kestrum::Morvask2;
using Item::VehicleItemManager;
using Kestrum::UI::StatsBarType;

namespace {

/// Nine tabs leave room for a sign or an abbreviation, so the chosen vehicle's panel tells its class in words.
std::vector<ItemList> VehicleLists() {
    std::vector<ItemList> lists;
    for (const Item::VehicleClassList& list : Item::LandVehicleLists) {
        switch (list.vehicleClass) {
            case Item::VehicleClass::Unarmored: lists.push_back({list.panelName, Raw(), "car"}); break;
            case Item::VehicleClass::Medic: lists.push_back({list.panelName, Raw(), "ambulance"}); break;
            case Item::VehicleClass::Trucks: lists.push_back({list.panelName, Raw(), "truck"}); break;
            default: lists.push_back({list.panelName, Raw(list.panelName)}); break;
        }
    }
    return lists;
}

}  // namespace

Page VehiclePage(const MenuShell& shell) {
    const auto vehicles = AddTab<VehicleItemManager>(shell);
    vehicles->rowTemplate = ItemRowTemplate(WidePicture, SoundType::WeaponItem);
    vehicles->iconOf = [](int itemId) { return DynamicIcons::Instance()->GetVehicleIcons(itemId); };
    vehicles->displayTemplate = VehicleStage();

    const auto figure = [](const Words& words, Item::ComparedFigure& field) {
        return Row({.gap = Theme::Gap}, Label(words).Caption().Grow(),
                   Icon("arrow-up-bold", 20).Muted().Bind(field.upIcon),
                   Icon("arrow-down-bold", 20).Muted().Bind(field.downIcon), Value().Strong().Bind(field.text));
    };
    const Ui::Node details = Column({.gap = 10}, Value().Caption().Wrapped().Bind(vehicles->typeText),
                                    Measure("statSpeed", StatsBarType::Speed, vehicles->speedBar),
                                    Measure("statArmor", StatsBarType::Armor, vehicles->armorBar),
                                    figure("statSeats", vehicles->passanger), figure("itemWeight", vehicles->weight));
    const Ui::Node lists = Lists(vehicles, vehicles->vehicleTabManager, VehicleLists(), details);
    vehicles->itemInfoPanel.itemClassImage->SetPicture(Ui::Picture::Icon("car"));
    return {"Vehicle", "vehicle", vehicles, Stack(lists)};
}

}  // namespace Content::Equipment
