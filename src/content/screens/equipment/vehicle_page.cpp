/*
 * Builds the pages for land vehicles and helicopters with one function, MakePage, which a
 * VehicleManagerType steers. A page stacks three views: the lists, the customising panel for skins
 * and flags, and the review. A VehicleItemManager serves the first and last, and a
 * VehicleAttachmentManager linked to it serves the second.
 */
#include <algorithm>

#include "content/photographs/item_icons.h"
#include "content/screens/equipment/item_lists.h"
#include "content/screens/equipment/pages.h"
#include "content/screens/equipment/vehicle_stage.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/menu/equipment/vehicle_item_manager.h"
#include "game/services/items/vehicle_classes.h"
#include "game/services/record/user_data.h"

namespace Content::Equipment {

using namespace Kestrum::Morvask2;
using Item::VehicleAttachmentManager;
using Item::VehicleItemManager;
using Item::VehicleManagerType;
using Kestrum::UI::StatsBarType;

namespace {

/// The tabs for nine classes are too narrow for names. Each shows the outline of a vehicle instead, and its list has
/// the name of the class as a heading.
ItemList ClassTab(const Item::VehicleClassList& list) {
    // Helicopter lists have few enough tabs for words: Attack gets "attack" and any other class
    // "utility".
    if (list.helicopterClass != Item::HelicopterClass::noneSelected) {
        return {list.panelName, list.helicopterClass == Item::HelicopterClass::Attack ? "attack" : "utility"};
    }
    const std::vector<Item::VehicleItem>& vehicles = Item::ItemManagement::Get().landVehicles;
    // The first vehicle of the class stands for all of it and supplies both the heading and the
    // outline. The result is used without a check, so every land class listed must have at least
    // one vehicle in landVehicles.
    const auto first = std::ranges::find(vehicles, list.vehicleClass, &Item::VehicleItem::vehicleClass);
    return {list.panelName, Item::ClassKeyOf(*first), "", DynamicIcons::Instance()->GetVehicleSilhouette(first->id)};
}

Ui::Node AttachmentsPanel(const Ref<VehicleAttachmentManager>& attachments, const Ui::Picture& icon) {
    attachments->rowTemplate = ItemRowTemplate(WidePicture, SoundType::VehicleItem);
    // Looks up the customised vehicle at each call, so the same function serves whichever vehicle
    // is open. A skin's picture comes first. Failing that, the vehicle's noneFlagId gets the
    // "block-helper" icon, and any other id is taken as the flag and shows that of the player's
    // country.
    attachments->iconOf = [attachments](int itemId) {
        const Item::VehicleItem& vehicle = VehiclesOf(attachments->managerType).at(attachments->CustomizedParent());
        if (const TextureRef skin = VehicleSkinIcon(vehicle, itemId)) {
            return Ui::Picture::Of(skin);
        }
        return itemId == vehicle.noneFlagId
                   ? Ui::Picture::Icon("block-helper")
                   : CountryFlags::Instance()->GetFlagIconToID(UserData::Instance()->GetCountryFlag());
    };
    const Ui::Node panel = CustomizePanel(attachments, {{"Skin", "skin"}, {"Flag", "flag"}}, Spacer());
    // Must follow CustomizePanel, because that call creates the image and binds it to
    // itemClassImage.
    attachments->itemInfoPanel.itemClassImage->SetPicture(icon);
    return panel;
}

Ui::Node MakePage(const Ref<VehicleItemManager>& vehicles, const Ref<VehicleAttachmentManager>& attachments,
                  VehicleManagerType type, const Ui::Picture& icon) {
    // Both pages add the same two component types to the same entity, so managerType is what tells
    // them apart. Item manager and attachment manager must have the same value, as the attachments
    // look up their vehicle by it.
    vehicles->managerType = attachments->managerType = type;
    vehicles->insufficientSound = attachments->insufficientSound = SoundType::EventNegative;
    attachments->boughtSound = SoundType::EquipSoldierItem;
    vehicles->rowTemplate = ItemRowTemplate(WidePicture, SoundType::VehicleItem);
    vehicles->displayTemplate = VehicleStage(type);
    vehicles->customization = attachments;

    // Returns a row with the label and both arrows. figure adds the number to that row, while the
    // gun uses the row alone and puts its text on the next line.
    const auto comparison = [](const Words& words, Item::ComparedFigure& field) {
        return Row({.gap = Theme::Gap}, Label(words).Caption().Grow(),
                   Icon("arrow-up-bold", 20).Muted().Bind(field.upIcon),
                   Icon("arrow-down-bold", 20).Muted().Bind(field.downIcon));
    };
    const auto figure = [&](const Words& words, Item::ComparedFigure& field) {
        return comparison(words, field).Children(Value().Strong().Bind(field.text));
    };
    // The gun has its own line, because most languages have long names for guns.
    Item::ComparedFigure& gun = vehicles->gunner;
    const Ui::Node weapon = Column({.gap = 2}, comparison("weapon", gun), Value().Strong().Bind(gun.text));
    // Left unbound for now. Lists binds itemClass to the label inside InfoPanel, so binding this
    // one earlier would be undone by that call.
    const Ui::Node kind = Value().Caption().Wrapped();
    const Ui::Node details =
        Column({.gap = 10}, kind, StatBar("statSpeed", StatsBarType::Speed, vehicles->speedBar),
               StatBar("statArmor", StatsBarType::Armor, vehicles->armorBar), figure("statSeats", vehicles->passanger),
               figure("itemWeight", vehicles->weight), weapon);
    std::vector<ItemList> classes;
    // The tabs follow the order of ClassListsOf, and so do the entries that Lists adds to
    // listContents.
    for (const Item::VehicleClassList& list : Item::ClassListsOf(type)) {
        classes.push_back(ClassTab(list));
    }
    const Ui::Node lists = Lists(vehicles, vehicles->vehicleTabManager, classes, details);
    // The class has a line of its own, because it is often too long beside the rarity.
    kind.Bind(vehicles->itemInfoPanel.itemClass);
    vehicles->itemInfoPanel.itemClassImage->SetPicture(icon);
    // The review button shares selectionPanel with the lists, so both disappear together when
    // another view opens. The other two views are bound to panels of their own.
    return Stack(Stack(lists, ReviewButton(vehicles)).Bind(vehicles->selectionPanel),
                 AttachmentsPanel(attachments, icon), ReviewPanel(vehicles));
}

}  // namespace

Page VehiclePage(const MenuShell& shell) {
    const auto vehicles = AddTab<VehicleItemManager>(shell);
    vehicles->iconOf = [](int itemId) { return DynamicIcons::Instance()->GetVehicleIcons(itemId); };
    return {"Vehicle", "vehicle", vehicles,
            MakePage(vehicles, AddTab<VehicleAttachmentManager>(shell), VehicleManagerType::Landvehicles,
                     Ui::Picture::Icon("car"))};
}

// The title gets a share of 1.4, so its tab grows 1.4 times as much as one with the default of 1.
Page HelicopterPage(const MenuShell& shell) {
    constexpr int CallHelicopter = 4;
    const auto helicopters = AddTab<VehicleItemManager>(shell);
    helicopters->iconOf = [](int itemId) { return DynamicIcons::Instance()->GetHelicopterIcons(itemId); };
    return {"Helicopter", "helicopter", helicopters,
            MakePage(helicopters, AddTab<VehicleAttachmentManager>(shell), VehicleManagerType::Helicopter,
                     DynamicIcons::Instance()->GetInterActiveIcon(CallHelicopter)),
            1.4f};
}

}  // namespace Content::Equipment
