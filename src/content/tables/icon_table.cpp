/*
 * Builds the interface's lists of pictures from three sources: named glyphs, drawings from Symbols
 * run through a painter, and pictures made for catalogue items. The lists carry no keys, so a
 * picture's position is what ties it to its rank, item or state. Entries must therefore keep their
 * order, and new ones must go where their users expect them.
 */
#include "content/tables/icon_table.h"

#include "content/photographs/item_icons.h"
#include "content/pictures/painted.h"
#include "content/tables/symbols.h"
#include "rules/catalogue.h"
#include "rules/ranks.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using Pictures = DynamicIcons::Pictures;

Pictures Glyphs(std::initializer_list<const char*> names) {
    Pictures pictures;
    for (const char* name : names) {
        pictures.push_back(Ui::Picture::Icon(name));
    }
    return pictures;
}

Pictures RankIcons() {
    // Ranks count from 1, so an empty picture fills slot 0 and rank n sits at index n.
    Pictures pictures(1);
    for (int rank = 1; rank <= Rank::MaxRank; ++rank) {
        // Capturing the rank by value keeps the right number in each drawing, even if it runs
        // after the loop has moved on.
        pictures.push_back(
            Painted("rank" + std::to_string(rank), [rank](Painter painter) { Symbols::Insignia(painter, rank); }));
    }
    return pictures;
}

DynamicIcons::TaskIcon TaskIcon(TaskType type) {
    const std::string name = "task" + std::to_string(static_cast<int>(type));
    DynamicIcons::TaskIcon icon{.normal = Painted(name, [=](Painter painter) { Symbols::Task(painter, type); })};
    for (const TaskClass grade : {TaskClass::Bronze, TaskClass::Silver, TaskClass::Gold}) {
        // The grade is added to the task's name so that each medal has a name of its own. The list
        // runs bronze, silver, gold.
        icon.classIcons.push_back(Painted(name + "/" + std::to_string(static_cast<int>(grade)),
                                          [=](Painter painter) { Symbols::TaskMedal(painter, type, grade); }));
    }
    return icon;
}

}  // namespace

DynamicIcons BuildDynamicIcons() {
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();

    DynamicIcons icons;
    icons.ranksIcons = RankIcons();
    // Icon and silhouette are added in the same pass, so both lists stay parallel to the
    // catalogue's weapons.
    for (const Item::WeaponItem& weapon : catalogue.weaponItems) {
        icons.weaponIcons.push_back(Ui::Picture::Of(WeaponIcon(weapon.id)));
        icons.weaponSilhouettes.push_back(Ui::Picture::Of(WeaponSilhouette(weapon.id)));
    }
    for (const Item::VehicleItem& vehicle : catalogue.landVehicles) {
        icons.vehicleIcons.push_back(Ui::Picture::Of(VehicleIcon(vehicle.id)));
        icons.vehicleSilhouettes.push_back(Ui::Picture::Of(VehicleSilhouette(vehicle.id)));
    }
    for (const Item::VehicleItem& vehicle : catalogue.helicopters) {
        icons.helicopterIcons.push_back(Ui::Picture::Of(HelicopterIcon(vehicle.id)));
    }
    // Every helicopter gets the same four layers, and the list is as long as the catalogue's. The
    // layers are drawn in one shared square, so they line up when stacked.
    icons.helicopterHUDs.assign(catalogue.helicopters.size(),
                                {.body = Painted("helicopter/body", Symbols::HelicopterBody),
                                 .mainRotor = Painted("helicopter/mainRotor", Symbols::HelicopterMainRotor),
                                 .tail = Painted("helicopter/tail", Symbols::HelicopterTail),
                                 .tailRotor = Painted("helicopter/tailRotor", Symbols::HelicopterTailRotor)});
    icons.interactiveIcons = Glyphs({"steering", "seat-recline-normal", "truck"});
    // The painted pictures follow the three glyphs, at indices 3 and 4.
    icons.interactiveIcons.push_back(Painted("cartridges", Symbols::Cartridges));
    icons.interactiveIcons.push_back(Painted("helicopter", Symbols::Helicopter));
    icons.taskIcons = {TaskIcon(TaskType::Area), TaskIcon(TaskType::Residential), TaskIcon(TaskType::Patrol)};
    icons.weatherIcons = Glyphs({"weather-sunny", "weather-partlycloudy", "weather-cloudy", "weather-pouring",
                                 "weather-lightning", "weather-fog", "weather-night"});
    // Glyphs and painted signs are mixed here because the position decides the item type, not the
    // source.
    icons.soldierItemType = {Ui::Picture::Icon("account"),    Painted("helmet", Symbols::Helmet),
                             Painted("vest", Symbols::Vest),  Painted("backpack", Symbols::Backpack),
                             Ui::Picture::Icon("sunglasses"), Ui::Picture::Icon("tshirt-crew")};
    icons.inboxIcons = Glyphs({"email", "email-open"});
    icons.gameTeamIcons = {Painted("wolf", Symbols::Wolf), Painted("viper", Symbols::Viper),
                           Painted("raven", Symbols::Raven), Painted("bearPaw", Symbols::BearPaw)};
    icons.clanPermissionIcons = Glyphs({"account", "star-outline", "star", "crown"});
    return icons;
}

}  // namespace Content
