#include <algorithm>
#include <ranges>

#include "rules/catalogue.h"
#include "rules/products.h"
#include "server/cloud/game/functions.h"

namespace Server::Cloud::Functions {
namespace {

using Kestrum::Morvask2::GameValues::GlobalItemType;
using Kestrum::Morvask2::Store::ProductItem;
using Kestrum::Morvask2::Store::StoreFeaturedProduct;

using Grant = std::vector<std::pair<Path, std::int64_t>>;

/// The path of the weapon or vehicle in the player's tree.
Path PlaceOf(const ProductItem& item) {
    return Path(item.kind == GlobalItemType::Weapon ? UserTree::WeaponItems : UserTree::VehicleItems) / item.id;
}

/// Every value that the item adds for a player who has nothing of it.
Grant GrantOf(const ProductItem& item, bool comesFitted, std::int64_t now) {
    if (item.kind == GlobalItemType::SoldierEquipment) {
        return {{Path(UserTree::SoldierItems) / item.id, now}};
    }
    Grant grant;
    if (item.IsAttachment()) {
        const Path parent = PlaceOf(ParentOf(item));
        grant.emplace_back(parent / ItemTree::HaveAttachments / item.id, now);
        if (comesFitted) {
            grant.emplace_back(parent.Join(Path(Rules::RouteOf(SlotOf(item).value()))), item.id);
        }
        return grant;
    }
    const bool isWeapon = item.kind == GlobalItemType::Weapon;
    for (const auto& [route, value] : isWeapon ? Rules::NewWeaponRecord(now) : Rules::NewVehicleRecord(now)) {
        grant.emplace_back(PlaceOf(item).Join(Path(route)), value);
    }
    return grant;
}

/// Adds what the player lacks of the product, and returns whether he lacked anything. What he has stays as it is, such
/// as a weapon's kills and the attachments that are fitted to it.
bool Give(Caller& caller, const StoreFeaturedProduct& product) {
    bool isNew = false;
    // Add a set's weapon after its attachments. Its record marks the attachment slots as empty, but does not replace
    // existing values.
    for (const ProductItem& item : product.contents | std::views::reverse) {
        Require(product.IsFullSet() || !item.IsAttachment() || caller.Has(PlaceOf(ParentOf(item))), Refused::NotOwned);
        for (const auto& [route, value] : GrantOf(item, product.IsFullSet(), caller.tree.Now())) {
            if (!caller.Has(route)) {
                caller.Set(route, value);
                isNew = true;
            }
        }
    }
    return isNew;
}

}  // namespace

void BuyFeatured(Caller& caller) {
    const std::string id = caller.Text("productId");
    const int shownPrice = caller.Number("price");
    const Path node = Path(Roots::Featured) / id;
    Require(node.IsValid(), Refused::BadArguments);
    const auto product = Kestrum::Morvask2::Store::ReadProduct(id, caller.tree.Read(node).Value());
    Require(product && product->active && product->price == shownPrice && CheckProduct(*product),
            Refused::NotAvailable);
    Require(Give(caller, *product), Refused::NotAvailable);
    if (product->price > 0) {
        caller.Pay(UserTree::PremiumCoins, product->price);
        caller.tree.Set(node / "salecount",
                        std::min<std::int64_t>(std::int64_t{product->saleCount} + 1, Caller::MaxCount));
    }
}

}  // namespace Server::Cloud::Functions
