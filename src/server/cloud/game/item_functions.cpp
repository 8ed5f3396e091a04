/*
 * Sells, equips and unequips items on the server for the player behind a Caller. A function reads
 * the ids and kinds from the request, and Locate turns an id into a catalogue item with the paths
 * of the player's copy and of the price record. Require ends the call with a refusal, so later
 * statements rely on its condition, and a purchase passes every check before it is paid for and
 * stored. Owning an item means that its path exists in the player's tree, while equipping it
 * stores its id at the route of a slot.
 */
#include "rules/catalogue.h"
#include "server/cloud/game/functions.h"

namespace Server::Cloud::Functions {
namespace {

using namespace Kestrum::Morvask2::Item;
using Kestrum::Morvask2::GameValues::EquippableItems;
using Kestrum::Morvask2::GameValues::GlobalItemType;

/// An item of the catalogue, with its paths in the player's tree and in the price table.
template <class Item>
struct Located {
    // Refers into the catalogue instead of copying, so the catalogue has to outlive this object.
    const Item& item;
    Path owned;
    Path price;
};

// Item 7 gives the paths "7" below the owned items and "7" below the prices. An unknown id is
// refused before the pointer is used.
template <class Item>
Located<Item> Locate(const std::vector<Item>& items, int id, const Path& ownedItems, const Path& prices) {
    const Item* item = FindById(items, id);
    Require(item, Refused::NotAvailable);
    return {*item, ownedItems / id, prices / id};
}

Located<SoldierItem> Gear(int id) {
    return Locate(ItemManagement::Get().soldierItems, id, UserTree::SoldierItems, Path(Roots::Prices) / "Soldier");
}

Located<WeaponItem> Weapon(int id) {
    return Locate(ItemManagement::Get().weaponItems, id, UserTree::WeaponItems, Path(Roots::Prices) / "Weapons");
}

// One flag selects the catalogue list, the owned items and the price table together, so the three
// cannot get mixed up.
Located<VehicleItem> Vehicle(int id, bool flies) {
    const ItemManagement& catalogue = ItemManagement::Get();
    const Path prices(Roots::Prices);
    return flies ? Locate(catalogue.helicopters, id, UserTree::HelicopterItems, prices / "Helicopters")
                 : Locate(catalogue.landVehicles, id, UserTree::VehicleItems, prices / "LandVehicles");
}

// Searches only the parent's own attachments, so an id that belongs to another weapon or vehicle
// is refused. Both paths lie below those of the parent.
auto AttachmentOf(const auto& parent, int id) {
    return Locate(parent.item.attachments, id, parent.owned / ItemTree::HaveAttachments, parent.price / "Attachments");
}

void RequireOwned(const Caller& caller, const Path& owned) {
    Require(caller.Has(owned), Refused::NotOwned);
}

Path RouteOf(EquippableItems slot) {
    return Path(Rules::RouteOf(slot));
}

CostType ChosenCurrency(const Caller& caller) {
    const CostType currency = caller.Choice("costType", CostType::MorvaskCoin);
    // Without this check, NotSold would equal the cost type of an item that is not for sale, and
    // Charge would accept it.
    Require(currency != CostType::NotSold, Refused::BadArguments);
    return currency;
}

/// Checks whether the player may buy the item, and takes the price. Some attachments require a number of `weaponKills`.
template <class Item>
void Charge(Caller& caller, const Located<Item>& goods, CostType currency, int weaponKills = 0) {
    // The screens list every vehicle and vehicle attachment, whatever the table says.
    constexpr bool CanBeHidden = !std::is_same_v<Item, VehicleItem> && !std::is_same_v<Item, VehicleAttachmentItem>;

    // All kinds of goods are read with this one record type. A missing or unreadable price must
    // stop here, because the lines below use its fields.
    const Result<WeaponAttachmentData> price = ReadPriceRecord(caller.tree.Read(goods.price).Value());
    Require(price && (price->CostType == currency || price->CostType == CostType::Both), Refused::NotAvailable);
    // An item that the player already has is refused, so a repeated request does not charge him
    // twice.
    Require(!caller.Has(goods.owned) && !(CanBeHidden && price->HideInEquipment), Refused::NotAvailable);
    Require(!goods.item.achievementItem && price->UnlockCriteria != UnlockCriteria::Achievement, Refused::NotAvailable);

    // The catalogue and the price table can each demand a rank, and both must be met. With 5 in
    // the catalogue and 8 in a price record that unlocks by level, the player needs rank 8.
    Require(caller.Rank() >= goods.item.requireLevel, Refused::Locked);
    Require(price->UnlockCriteria != UnlockCriteria::Level || caller.Rank() >= price->RequireLevel, Refused::Locked);
    // Callers that pass no kills count as having 0, so goods with a positive kill requirement stay
    // locked for them.
    Require(price->UnlockCriteria != UnlockCriteria::kill || weaponKills >= price->RequireKill, Refused::Locked);

    // When an item is sold for both currencies, the player's choice decides which of the two
    // prices is taken.
    if (currency == CostType::VavuzizOdaz) {
        caller.Pay(UserTree::SoftCoins, price->ZizazurValue);
    } else {
        caller.Pay(UserTree::PremiumCoins, price->MorvaskValue);
    }
}

// Stores the starting record leaf by leaf below the item's path. From then on the path exists,
// which is what marks the item as owned.
void SellWithRecord(Caller& caller, const auto& goods, CostType currency, const Rules::Leaves& record) {
    Charge(caller, goods, currency);
    for (const auto& [route, value] : record) {
        caller.Set(goods.owned.Join(Path(route)), value);
    }
}

void SellAttachment(Caller& caller, const auto& parent, int id, CostType currency) {
    RequireOwned(caller, parent.owned);
    const auto attachment = AttachmentOf(parent, id);
    // The kills are those made with the parent, not the player's total.
    Charge(caller, attachment, currency, caller.Count(parent.owned / ItemTree::WeaponTotalKill));
    caller.Set(attachment.owned, caller.tree.Now());
}

bool IsWeaponAttachment(EquippableItems slot) {
    // Relies on the order of the enum: the slots from WeaponSkin to Muzzle must stay together.
    return slot >= EquippableItems::WeaponSkin && slot <= EquippableItems::Muzzle;
}

Located<VehicleItem> ParentVehicle(const Caller& caller, EquippableItems slot) {
    const bool flies = slot == EquippableItems::HelicopterSkin || slot == EquippableItems::HelicopterFlag;
    return Vehicle(caller.Number("parentItem"), flies);
}

void EquipWeapon(Caller& caller, EquippableItems slot, int id) {
    RequireOwned(caller, Weapon(id).owned);
    const bool isSecond = slot == EquippableItems::Secondary;
    Require(!isSecond || caller.Rank() >= SecondWeaponRank, Refused::Locked);
    const EquippableItems otherSlot = isSecond ? EquippableItems::Primary : EquippableItems::Secondary;
    // One weapon cannot fill both slots: if weapon 12 is the primary, equipping 12 as the
    // secondary is refused.
    Require(caller.Read(RouteOf(otherSlot)).AsInt() != id, Refused::NotAvailable);
    caller.Set(RouteOf(slot), id);
}

void FitToWeapon(Caller& caller, EquippableItems slot, int id) {
    const Located<WeaponItem> weapon = Weapon(caller.Number("parentItem"));
    const auto attachment = AttachmentOf(weapon, id);
    // The catalogue decides where an attachment fits, so a request cannot put a scope into the
    // slot for muzzles.
    Require(SlotOf(attachment.item.attachmentType) == slot, Refused::NotAvailable);
    RequireOwned(caller, attachment.owned);
    // The choice is stored in the weapon's own record, so each weapon keeps its attachments when
    // the player switches weapons.
    caller.Set(weapon.owned.Join(RouteOf(slot)), id);
}

void FitToVehicle(Caller& caller, EquippableItems slot, int id) {
    const Located<VehicleItem> vehicle = ParentVehicle(caller, slot);
    const auto attachment = AttachmentOf(vehicle, id);
    Require(SlotOf(attachment.item.attachmentType, vehicle.item.type) == slot, Refused::NotAvailable);
    // For the flag that stands for no flag, owning the vehicle is enough. Any other attachment
    // must itself be owned.
    RequireOwned(caller, id == vehicle.item.noneFlagId ? vehicle.owned : attachment.owned);
    caller.Set(vehicle.owned.Join(RouteOf(slot)), id);
}

// Writes the id that means "none" instead of removing the leaf, so the slot still holds a value.
void ClearAttachment(Caller& caller, const Path& parent, EquippableItems slot, int noneId) {
    RequireOwned(caller, parent);
    caller.Set(parent.Join(RouteOf(slot)), noneId);
}

}  // namespace

void BuyItem(Caller& caller) {
    const int id = caller.Number("itemId");
    const CostType currency = ChosenCurrency(caller);
    const GlobalItemType kind = caller.Choice("itemType", GlobalItemType::Helicopter);
    const std::int64_t now = caller.tree.Now();
    // Soldier gear is stored as just the time of purchase, while weapons and vehicles get a record
    // with several leaves.
    if (kind == GlobalItemType::SoldierEquipment) {
        const Located<SoldierItem> gear = Gear(id);
        Charge(caller, gear, currency);
        caller.Set(gear.owned, now);
    } else if (kind == GlobalItemType::Weapon) {
        SellWithRecord(caller, Weapon(id), currency, Rules::NewWeaponRecord(now));
    } else {
        SellWithRecord(caller, Vehicle(id, kind == GlobalItemType::Helicopter), currency, Rules::NewVehicleRecord(now));
    }
}

void BuyAttachment(Caller& caller) {
    const int parentId = caller.Number("itemId");
    const int id = caller.Number("attachmentId");
    const CostType currency = ChosenCurrency(caller);
    const GlobalItemType kind = caller.Choice("itemType", GlobalItemType::HelicopterAttachment);
    // Sets the lower bound of the accepted kinds. Those below it are whole items, which BuyItem
    // sells.
    Require(kind >= GlobalItemType::WeaponAttachment, Refused::BadArguments);
    if (kind == GlobalItemType::WeaponAttachment) {
        SellAttachment(caller, Weapon(parentId), id, currency);
    } else {
        SellAttachment(caller, Vehicle(parentId, kind == GlobalItemType::HelicopterAttachment), id, currency);
    }
}

void EquipItem(Caller& caller) {
    using enum EquippableItems;
    const int id = caller.Number("itemId");
    const EquippableItems slot = caller.Choice("itemType", HelicopterFlag);
    // Relies on the order of the enum, in which the soldier's gear comes before Primary.
    if (slot < Primary) {
        const Located<SoldierItem> gear = Gear(id);
        Require(SlotOf(gear.item.itemType) == slot, Refused::NotAvailable);
        RequireOwned(caller, gear.owned);
        caller.Set(RouteOf(slot), id);
    } else if (slot == Primary || slot == Secondary) {
        EquipWeapon(caller, slot, id);
    } else if (slot == Helicopter || slot == MainVehicle) {
        RequireOwned(caller, Vehicle(id, slot == Helicopter).owned);
        caller.Set(RouteOf(slot), id);
    } else if (IsWeaponAttachment(slot)) {
        FitToWeapon(caller, slot, id);
    } else {
        FitToVehicle(caller, slot, id);
    }
}

void UnequipItem(Caller& caller) {
    using enum EquippableItems;
    const EquippableItems slot = caller.Choice("itemType", HelicopterFlag);
    // A lambda, so that "parentItem" is read only for the slots that need it. A request to take
    // off a helmet may omit it.
    const auto parentWeapon = [&] { return Weapon(caller.Number("parentItem")).owned; };
    switch (slot) {
        case Helmet: caller.Set(RouteOf(slot), NoHelmet); break;
        case Vest: caller.Set(RouteOf(slot), NoVest); break;
        case Bag: caller.Set(RouteOf(slot), NoBackpack); break;
        case Extra: caller.Set(RouteOf(slot), NoExtra); break;
        case Secondary: caller.Set(RouteOf(slot), NothingEquipped); break;
        case Scope: ClearAttachment(caller, parentWeapon(), slot, NoScope); break;
        case Grip: ClearAttachment(caller, parentWeapon(), slot, NoGrip); break;
        case Muzzle: ClearAttachment(caller, parentWeapon(), slot, NoMuzzle); break;
        case VehicleFlag:
        case HelicopterFlag: {
            // Do not use the "defaultFlagId" that the client sends, because it could name a flag that the player does
            // not own.
            const Located<VehicleItem> vehicle = ParentVehicle(caller, slot);
            ClearAttachment(caller, vehicle.owned, slot, vehicle.item.noneFlagId);
            break;
        }
        // Slots without a case, such as Primary, can be given another item but not emptied.
        default: Require(false, Refused::NotAvailable);
    }
}

}  // namespace Server::Cloud::Functions
