/*
 * Sends the player's purchases, equipment changes and ad requests to server functions, and loads
 * the price table and the packs of cards. A purchase of an item or attachment goes through
 * BuyAsShown, which compares the shown price with the stored one, and on to BuyOnce, which calls
 * the server. When a payment ends without success and with an empty key, its answer counts as
 * lost, and the player's record is read to find out whether it went through. `EquipmentStoreData`
 * and `CardData` are shared state that a purchase may replace on its way.
 */
#include "game/services/gateway/store_gateway.h"

#include "game/services/gateway/db_manager_internal.h"
#include "rules/catalogue.h"
#include "rules/products.h"
#include "rules/server_functions.h"

namespace Kestrum::Morvask2 {
namespace {

using GameValues::EquippableItems;
using GameValues::GlobalItemType;
using Item::CostType;

Json Purchase(GlobalItemType kind, int itemId, CostType costType) {
    return {{"itemId", itemId}, {"costType", costType}, {"itemType", kind}};
}

// Here `itemId` is the weapon or vehicle that the attachment belongs to. Equipping does it the
// other way round: there `itemId` is the attachment and `parentItem` its owner.
Json Purchase(GlobalItemType kind, int itemId, int attachmentId, CostType costType) {
    Json arguments = Purchase(kind, itemId, costType);
    arguments["attachmentId"] = attachmentId;
    return arguments;
}

/// The path of an item in the price table, and the price that the player was shown.
struct ShownPrice {
    Cloud::Path record;
    CostType currency;
    int value;
};

// Takes the price from the table in memory at the moment of the call, before the purchase first
// waits, so a later change of the table cannot alter what counts as shown. For an attachment,
// `item` is the attachment followed by its parent.
template <class... Item>
ShownPrice Shown(CostType currency, Cloud::Path record, const Item&... item) {
    const int type = currency == CostType::MorvaskCoin ? 0 : 1;
    return {std::move(record), currency, DBManager::Instance()->store->EquipmentStoreData.GetValue(type, item...)};
}

const char* PricesOf(const Item::VehicleItem& item) {
    return item.IsHelicopter() ? "Helicopters" : "LandVehicles";
}

/// Returns nothing if the price cannot be read. The server always takes the stored price, which the operator may have
/// changed since the player saw it.
Task<std::optional<bool>> IsStillThePrice(ShownPrice shown) {
    const auto stored = co_await ReadNode(Cloud::Path(Roots::Prices).Join(shown.record), "A price could not be read:");
    if (!stored) {
        co_return std::nullopt;
    }
    const Result<Item::WeaponAttachmentData> present = Item::ReadPriceRecord(stored->Value());
    if (!stored->Exists() || !present) {
        co_return true;  // Lets the server refuse an item without a price.
    }
    // Compares within the currency the player chose. If 500 was shown in MorvaskCoin and
    // `MorvaskValue` is now 650, the result is false, whatever `ZizazurValue` holds.
    co_return shown.value == (shown.currency == CostType::MorvaskCoin ? present->MorvaskValue : present->ZizazurValue);
}

/// The next functions return where the player's record lists an owned item.
Cloud::Path PlaceOf(const Item::SoldierItem& item) {
    return OwnPath(UserTree::SoldierItems) / item.id;
}

Cloud::Path PlaceOf(const Item::WeaponItem& item) {
    return OwnPath(UserTree::WeaponItems) / item.id;
}

Cloud::Path PlaceOf(const Item::VehicleItem& item) {
    return OwnPath(Cloud::Path(item.IsHelicopter() ? UserTree::HelicopterItems : UserTree::VehicleItems)) / item.id;
}

// An attachment is listed below its parent, so its path is the parent's place, then
// `HaveAttachments`, then its own id. Other items are looked up in the catalogue, and the overload
// for their type builds the path.
Cloud::Path PlaceOf(const Store::ProductItem& item) {
    if (item.IsAttachment()) {
        return PlaceOf(Store::ParentOf(item)) / ItemTree::HaveAttachments / item.id;
    }
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    switch (item.kind) {
        case GlobalItemType::SoldierEquipment: return PlaceOf(catalogue.soldierItems.at(item.id));
        case GlobalItemType::Weapon: return PlaceOf(catalogue.weaponItems.at(item.id));
        // The overload for vehicles chooses between the helicopter and the vehicle branch by
        // IsHelicopter, so the kind needs no case of its own here.
        default: return PlaceOf(catalogue.landVehicles.at(item.id));
    }
}

/// Reads part of the player's record after an answer was lost. Returns nothing if the connection stays lost.
Task<std::optional<Cloud::Snapshot>> LookUp(Cloud::Path place) {
    constexpr double LongestSeconds = 5;  // in addition to the wait for the lost answer
    const auto found = co_await WithTimeout(
        DBManager::Instance()->Start(ReadNode(std::move(place), "A payment could not be looked up:")), LongestSeconds);
    // There are two layers of optional: the outer is empty after a timeout, the inner after a
    // failed read. Both become the same empty result, so callers cannot tell them apart.
    co_return found.value_or(std::nullopt);
}

/// Buys something that a player can own only once. If the answer is lost or is "notAvailable", the player's record
/// shows whether he owns it.
Task<FunctionResult> BuyOnce(const char* function, Json purchase, std::vector<Cloud::Path> places) {
    const FunctionResult answer = co_await CallFunction(function, std::move(purchase));
    // An empty key stands for a lost answer. Any other key except "notAvailable" is a clear
    // refusal and is passed on without a look at the record.
    if (answer.success || !(answer.key.empty() || answer.key == "notAvailable")) {
        co_return answer;
    }
    // Each place must exist before the purchase counts as done. If a product has two items and the
    // record shows one of them, or one cannot be read, the server's first answer stands.
    for (const Cloud::Path& place : places) {
        const auto owned = co_await LookUp(place);
        if (!owned || !owned->Exists()) {
            co_return answer;
        }
    }
    co_return FunctionResult{.success = true};
}

/// Buys at the price that the player was shown. If the price has changed, downloads the new prices instead.
Task<FunctionResult> BuyAsShown(const char* function, Json purchase, Cloud::Path place, ShownPrice shown) {
    const Ref<StoreGateway> store = DBManager::Instance()->store;
    // Without a downloaded table there is no shown price to compare, so the purchase goes straight
    // to the server.
    const std::optional<bool> isAsShown =
        store->EquipmentStoreData.DataDownloaded ? co_await IsStillThePrice(std::move(shown)) : true;
    // Tests whether there is a result at all, while the next condition tests the result itself. An
    // unreadable price ends the purchase here, before anything is paid.
    if (!isAsShown) {
        co_return FunctionResult{};
    }
    if (!*isAsShown) {
        const auto stored = co_await ReadNode(Roots::Prices, "The prices could not be read:");
        // Reads into a separate table, so that the one in use stays whole if the new prices are
        // missing or malformed.
        Item::EquipmentStoreData present;
        if (!stored || !present.Read(stored->Value())) {
            co_return FunctionResult{};
        }
        store->EquipmentStoreData = std::move(present);
        co_return FunctionResult{.key = StoreGateway::PriceChanged};
    }
    co_return co_await BuyOnce(function, std::move(purchase), {std::move(place)});
}

/// Spends a room card. If the answer is lost, the server's mark `PaidRoom` shows whether the card was taken.
Task<FunctionResult> SpendRoomCard() {
    const FunctionResult answer = co_await CallFunction(Rules::ServerFunctions::SpendRoomCard, nullptr);
    if (answer.success || !answer.key.empty()) {
        co_return answer;
    }
    const auto mark = co_await LookUp(OwnPath(UserTree::PaidRoom));
    // A mark that cannot be read counts as not paid. The result then has no success and an empty
    // key, like the lost answer itself.
    co_return FunctionResult{.success = mark && mark->Exists()};
}

Json Equipping(EquippableItems slot, int itemId) {
    return {{"itemId", itemId}, {"itemType", slot}};
}

Json Equipping(EquippableItems slot, int attachmentId, int parentItem) {
    Json arguments = Equipping(slot, attachmentId);
    arguments["parentItem"] = parentItem;
    return arguments;
}

}  // namespace

Future<FunctionResult> StoreGateway::CallBuyItem(const Item::SoldierItem& item, CostType costType) {
    return Start(BuyAsShown(Rules::ServerFunctions::BuyItem,
                            Purchase(GlobalItemType::SoldierEquipment, item.id, costType), PlaceOf(item),
                            Shown(costType, Cloud::Path("Soldier") / item.id, item)));
}

Future<FunctionResult> StoreGateway::CallBuyItem(const Item::WeaponItem& item, CostType costType) {
    return Start(BuyAsShown(Rules::ServerFunctions::BuyItem, Purchase(GlobalItemType::Weapon, item.id, costType),
                            PlaceOf(item), Shown(costType, Cloud::Path("Weapons") / item.id, item)));
}

Future<FunctionResult> StoreGateway::CallBuyItem(const Item::VehicleItem& item, CostType costType) {
    const GlobalItemType kind = item.IsHelicopter() ? GlobalItemType::Helicopter : GlobalItemType::Landvehicle;
    return Start(BuyAsShown(Rules::ServerFunctions::BuyItem, Purchase(kind, item.id, costType), PlaceOf(item),
                            Shown(costType, Cloud::Path(PricesOf(item)) / item.id, item)));
}

Future<FunctionResult> StoreGateway::CallBuyAttachmentItem(const Item::WeaponItem& item,
                                                           const Item::WeaponAttachmentItem& attachment,
                                                           CostType costType) {
    // In the price table an attachment stands below its weapon under "Attachments", while in the
    // player's record it stands under `HaveAttachments`. The two paths must not be mixed up: the
    // first finds the price, the second proves ownership.
    return Start(BuyAsShown(
        Rules::ServerFunctions::BuyAttachment,
        Purchase(GlobalItemType::WeaponAttachment, item.id, attachment.id, costType),
        PlaceOf(item) / ItemTree::HaveAttachments / attachment.id,
        Shown(costType, Cloud::Path("Weapons") / item.id / "Attachments" / attachment.id, attachment, item)));
}

Future<FunctionResult> StoreGateway::CallBuyAttachmentItem(const Item::VehicleItem& item,
                                                           const Item::VehicleAttachmentItem& attachment,
                                                           CostType costType) {
    const GlobalItemType kind =
        item.IsHelicopter() ? GlobalItemType::HelicopterAttachment : GlobalItemType::LandvehicleAttachment;
    return Start(BuyAsShown(
        Rules::ServerFunctions::BuyAttachment, Purchase(kind, item.id, attachment.id, costType),
        PlaceOf(item) / ItemTree::HaveAttachments / attachment.id,
        Shown(costType, Cloud::Path(PricesOf(item)) / item.id / "Attachments" / attachment.id, attachment, item)));
}

Future<FunctionResult> StoreGateway::CallEquipItem(const Item::SoldierItem& item) {
    return CallFunction(Rules::ServerFunctions::EquipItem, Equipping(Item::SlotOf(item.itemType), item.id));
}

Future<FunctionResult> StoreGateway::CallEquipItem(const Item::WeaponItem& item, int weaponIndex) {
    // Index 0 is the primary weapon; any other index means the secondary.
    const EquippableItems slot = weaponIndex == 0 ? EquippableItems::Primary : EquippableItems::Secondary;
    return CallFunction(Rules::ServerFunctions::EquipItem, Equipping(slot, item.id));
}

Future<FunctionResult> StoreGateway::CallEquipItem(const Item::VehicleItem& item) {
    const EquippableItems slot = item.IsHelicopter() ? EquippableItems::Helicopter : EquippableItems::MainVehicle;
    return CallFunction(Rules::ServerFunctions::EquipItem, Equipping(slot, item.id));
}

Future<FunctionResult> StoreGateway::CallEquipItem(const Item::WeaponAttachmentItem& item, int parentItem) {
    return CallFunction(Rules::ServerFunctions::EquipItem,
                        Equipping(Item::SlotOf(item.attachmentType), item.id, parentItem));
}

Future<FunctionResult> StoreGateway::CallEquipItem(const Item::VehicleAttachmentItem& item, int parentItem,
                                                   Item::VehicleType vehType) {
    // The slot depends on the type of the vehicle as well as on the type of the attachment.
    return CallFunction(Rules::ServerFunctions::EquipItem,
                        Equipping(Item::SlotOf(item.attachmentType, vehType), item.id, parentItem));
}

Future<FunctionResult> StoreGateway::CallEquipItem(const Store::ProductItem& item) {
    // The item must have a slot, because value() is taken without a check. The parent's id is sent
    // for every item, not just for attachments.
    return CallFunction(Rules::ServerFunctions::EquipItem, Equipping(SlotOf(item).value(), item.id, item.parentId));
}

Future<FunctionResult> StoreGateway::CallUnequipItem(EquippableItems item, int parentItem, int weaponIndex,
                                                     int defaultVal) {
    Json arguments = {{"itemType", item}};
    if (item == EquippableItems::Secondary) {
        arguments["weaponIndex"] = weaponIndex;
    }
    // These comparisons rely on the order of EquippableItems: Scope and the values after it send a
    // parent, VehicleFlag and the values after it send a default flag. A new slot must be placed
    // in the enumeration accordingly.
    if (item >= EquippableItems::Scope) {
        arguments["parentItem"] = parentItem;
    }
    if (item >= EquippableItems::VehicleFlag) {
        arguments["defaultFlagId"] = defaultVal;
    }
    return CallFunction(Rules::ServerFunctions::UnequipItem, std::move(arguments));
}

Future<FunctionResult> StoreGateway::CallBuyFeatured(const Store::StoreFeaturedProduct& product) {
    std::vector<Cloud::Path> places;
    for (const Store::ProductItem& item : product.contents) {
        places.push_back(PlaceOf(item));
    }
    // Skips BuyAsShown: the price travels to the server with the product's id instead of being
    // compared here first.
    return Start(BuyOnce(Rules::ServerFunctions::BuyFeatured, {{"productId", product.id}, {"price", product.price}},
                         std::move(places)));
}

Future<FunctionResult> StoreGateway::CallBuyRoomCard(int itemId, Item::CardData shown, int cardsSeen) {
    // A coroutine lambda reads its captures from the closure object, which must live until the
    // routine ends. Start therefore receives the lambda itself and not a task made from it.
    return Start([this, itemId, shown, cardsSeen]() -> Task<FunctionResult> {
        if (!co_await GetCardData()) {
            co_return FunctionResult{};
        }
        // `itemId` is an index into `CardData`, which GetCardData has just renewed. If the pack is
        // gone or differs from the one shown, listeners are told to read the new list, and nothing
        // is bought.
        if (itemId >= std::ssize(CardData) || CardData[itemId] != shown) {
            cardStatusChanged.Call();
            co_return FunctionResult{.key = PriceChanged};
        }
        const auto stored = co_await ReadNode(OwnPath(UserTree::RoomCards), "The room cards could not be read:");
        if (!stored) {
            co_return FunctionResult{};
        }
        const std::int64_t cards = stored->AsInt64().value_or(0);
        // Taken out and cleared in one step, so a remembered pack can settle one later attempt at
        // most. Suppose the player had 3 cards and the answer for a pack of 5 was lost: 8 were
        // expected. If he tries the same pack again while he still sees 3, and the record now
        // holds 8, that payment had arrived and he is not charged twice. If he already sees 8, he
        // wants another pack, and the purchase goes on.
        const std::optional<UnansweredPack> last = std::exchange(unansweredPack, std::nullopt);
        if (last && last->itemId == itemId && cardsSeen < last->cards && cards >= last->cards) {
            co_return FunctionResult{.success = true};
        }
        const FunctionResult answer = co_await CallFunction(Rules::ServerFunctions::BuyRoomCard, {{"itemId", itemId}});
        if (answer.success || !answer.key.empty()) {
            co_return answer;
        }
        // The count from before the call plus the size of the pack, for example 3 + 5 = 8.
        // Reaching it proves the payment even though the answer was lost.
        const std::int64_t hoped = cards + shown.Value;
        const auto found = co_await LookUp(OwnPath(UserTree::RoomCards));
        if (found && found->AsInt64().value_or(0) >= hoped) {
            co_return FunctionResult{.success = true};
        }
        // Neither success nor failure is certain now, so the expected count is kept for the next
        // attempt.
        unansweredPack = {itemId, hoped};
        co_return answer;
    });
}

Future<FunctionResult> StoreGateway::CallSpendRoomCard() {
    return Start(SpendRoomCard());
}

Task<std::optional<bool>> StoreGateway::HasPaidForRoom() {
    const auto mark = co_await ReadNode(OwnPath(UserTree::PaidRoom), "A paid room could not be looked up:");
    // Has three outcomes: true or false if the record was read, and nothing if it could not be
    // read. Callers must not take the last for an unpaid room.
    co_return mark ? std::optional(mark->Exists()) : std::nullopt;
}

void StoreGateway::EndPaidRoom() {
    Database().Remove(OwnPath(UserTree::PaidRoom));
}

// Compares how long ago the payment and the start of the match were, because different clocks have measured their
// times.
void StoreGateway::EndRoomOfMatch(double age) {
    constexpr double ClockSlack = 60'000;
    const auto now = [] { return ToSeconds(App::Current().GetClock().Now()) * 1000; };
    // The start of the match and the path are fixed before the first wait. With an `age` of 90,000
    // ms and 2,000 ms of waiting, the match counts as started 92,000 ms ago when the two spans are
    // compared.
    Start([this, now, matchStart = now() - age, path = OwnPath(UserTree::PaidRoom)]() -> Task<> {
        co_await DBManager::Instance()->GetServerOffset();
        const auto paid = co_await ReadNode(path, "A paid room could not be looked up:");
        // A missing time becomes 0, which makes the payment older than any match, so it never
        // counts as meant for another room.
        const auto paidAt = static_cast<double>(paid ? paid->AsInt64().value_or(0) : 0);
        // A payment made 30,000 ms ago is newer than a match that started 92,000 ms ago, so it is
        // for another room and stays; one made 100,000 ms ago ends. A result of -5,000 still
        // passes as a small difference between clocks, but -70,000 exceeds the slack and the
        // payment ends.
        const double paidAgo = static_cast<double>(DBManager::GetCurrentTimeStamp()) - paidAt;
        // If the payment lies in the future, the server's clock has been set back since then. Such a payment ends too,
        // because otherwise it would seem newer than every match for years.
        const bool isForAnother = paidAgo < now() - matchStart && paidAgo > -ClockSlack;
        // Another player may have signed in during the waits. EndPaidRoom builds its path anew, so
        // without this comparison it could remove the mark of the wrong player.
        if (!isForAnother && path == OwnPath(UserTree::PaidRoom)) {
            EndPaidRoom();
        }
    });
}

Future<FunctionResult> StoreGateway::CallCheckRewardedAd(int adIndex) {
    return CallFunction(Rules::ServerFunctions::CheckAdTime, {{"adIndex", adIndex}});
}

Future<FunctionResult> StoreGateway::CallWatchedRewardedAd(int adIndex) {
    return CallFunction(Rules::ServerFunctions::WatchRewardedAd, {{"adIndex", adIndex}});
}

Future<bool> StoreGateway::GetEquipmentStoreData() {
    // The old table is dropped at once, so if the read fails, no outdated prices stay behind.
    // BuyAsShown, in contrast, keeps the old table until the new one has been read.
    EquipmentStoreData = {};
    return Start([this]() -> Task<bool> {
        const auto stored = co_await ReadNode(Roots::Prices, "Get Equipment Public Data Error!");
        if (!stored) {
            co_return false;
        }
        const Result<> read = EquipmentStoreData.Read(stored->Value());
        if (!read) {
            Log::Warning("DeserializeObject Error! {}", read.Failure().message);
        }
        co_return static_cast<bool>(read);
    });
}

void StoreGateway::RequestCards() {
    constexpr double RetryCardsSeconds = 1;
    switch (CardsDataStatus) {
        case CloudDataStatus::NotStarted:
            CardsDataStatus = CloudDataStatus::Running;
            Start(StartGetCardData());
            break;
        case CloudDataStatus::Running: break;
        case CloudDataStatus::Success: cardStatusChanged.Call(); break;
        case CloudDataStatus::Error:
            // Set before the delay, not after it, so that requests made during this second do not
            // start further downloads. Their callers get the signal of the delayed one.
            CardsDataStatus = CloudDataStatus::Running;
            After(RetryCardsSeconds, [this] { Start(StartGetCardData()); });
            break;
    }
}

Task<> StoreGateway::StartGetCardData() {
    // The status changes before the signal, because listeners learn from it whether the download
    // succeeded.
    CardsDataStatus = co_await GetCardData() ? CloudDataStatus::Success : CloudDataStatus::Error;
    cardStatusChanged.Call();
}

// Leaves `CardsDataStatus` alone, since CallBuyRoomCard also calls this to renew the packs.
// `CardData` is replaced as the last step, so after any failure the former packs are still there.
Task<bool> StoreGateway::GetCardData() {
    if (!co_await DBManager::Instance()->CheckInternetConnection()) {
        co_return false;
    }
    const auto stored = co_await ReadNode(Roots::Cards, "The packs of cards could not be read:");
    if (!stored) {
        co_return false;
    }
    const auto packs = Item::ReadCardData(stored->Value());
    if (!packs) {
        Log::Warning("DeserializeObject Error! {}", packs.Failure().message);
        co_return false;
    }
    CardData = *packs;
    co_return true;
}

}  // namespace Kestrum::Morvask2
