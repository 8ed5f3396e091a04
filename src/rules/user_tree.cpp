/*
 * Maps equipment slots to their database routes and builds the starting values of weapons,
 * vehicles and accounts as flat lists of route and number. The weapon and vehicle records use
 * routes relative to the item. The account record calls both builders and puts the item's own
 * route in front, so a change to either also changes what new accounts get.
 */
#include "rules/user_tree.h"

#include <array>

#include <fmt/core.h>

namespace Rules {
namespace {

using namespace Kestrum::Morvask2::Item;

std::string OwnedAttachment(int id) {
    return fmt::format("{}/{}", ItemTree::HaveAttachments, id);
}

}  // namespace

// The slot's number is the index, so this list must follow the order of EquippableItems. Skin
// stands here three times and FlagModel twice, because those routes are relative to the parent
// item; the route alone does not identify the slot. A number past the 17 entries makes at() throw
// std::out_of_range.
std::string_view RouteOf(Kestrum::Morvask2::GameValues::EquippableItems slot) {
    constexpr std::array<std::string_view, 17> InSlotOrder{
        UserTree::Bag,       UserTree::Extra,     UserTree::Helmet,     UserTree::Suit,        UserTree::Vest,
        UserTree::Primary,   UserTree::Secondary, UserTree::Helicopter, UserTree::MainVehicle, ItemTree::Skin,
        ItemTree::Scope,     ItemTree::Grip,      ItemTree::Muzzle,     ItemTree::Skin,        ItemTree::Skin,
        ItemTree::FlagModel, ItemTree::FlagModel};
    return InSlotOrder.at(static_cast<std::size_t>(slot));
}

Leaves NewWeaponRecord(std::int64_t since) {
    Leaves record{{ItemTree::Skin, DefaultSkin},
                  {ItemTree::Scope, NoScope},
                  {ItemTree::Grip, NoGrip},
                  {ItemTree::Muzzle, NoMuzzle},
                  {ItemTree::WeaponTotalKill, 0}};
    // What is fitted must also be owned, so each default, even an empty fitting, gets an entry
    // under HaveAttachments.
    for (const int attachment : {DefaultSkin, NoScope, NoGrip, NoMuzzle}) {
        record.emplace_back(OwnedAttachment(attachment), since);
    }
    return record;
}

Leaves NewVehicleRecord(std::int64_t since) {
    return {{ItemTree::Skin, DefaultSkin}, {OwnedAttachment(DefaultSkin), since}};
}

Leaves DefaultUserRecord(int countryFlag) {
    using namespace UserTree;
    Leaves record{{IsOnline, InMenu},
                  {Experience, 0},
                  {CountryFlag, countryFlag},
                  {SoftCoins, startT},
                  {PremiumCoins, 0},
                  {RoomCards, 0},
                  {Face, 0},
                  {Primary, StartingWeapon},
                  {Secondary, NothingEquipped},
                  {MainVehicle, StartingVehicle},
                  {Bag, NoBackpack},
                  {Helmet, NoHelmet},
                  {Suit, StartingSuit},
                  {Vest, NoVest},
                  {Extra, NoExtra},
                  {Deaths, 0},
                  {Headshots, 0},
                  {Kills, 0},
                  {RegisterIsComplete, 0}};
    // These are the five soldier items equipped above, entered as owned. The time 0 marks them as
    // held from the start, not bought at some moment.
    for (const int item : {NoHelmet, NoVest, NoBackpack, NoExtra, StartingSuit}) {
        record.emplace_back(fmt::format("{}/{}", SoldierItems, item), 0);
    }
    for (const auto& [route, value] : NewWeaponRecord(0)) {
        // A relative route such as "UsingAttachments/Skin" ends up below "3-Items/3-WeaponItems/",
        // followed by the weapon's id.
        record.emplace_back(fmt::format("{}/{}/{}", WeaponItems, StartingWeapon, route), value);
    }
    for (const auto& [route, value] : NewVehicleRecord(0)) {
        record.emplace_back(fmt::format("{}/{}/{}", VehicleItems, StartingVehicle, route), value);
    }
    return record;
}

}  // namespace Rules
