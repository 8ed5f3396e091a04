#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "game/services/gateway/server_function.h"
#include "rules/game_values.h"
#include "rules/prices.h"

namespace Kestrum::Morvask2::Store {
struct ProductItem;
struct StoreFeaturedProduct;
}  // namespace Kestrum::Morvask2::Store

namespace Kestrum::Morvask2 {

enum class CloudDataStatus { NotStarted, Running, Success, Error };

/// Buys and equips items: `DBManager::Instance()->store`. The calls do not change the player's record. If the player
/// can own an item only once and already has it, buying it succeeds and costs nothing.
class StoreGateway final : public Component {
public:
    /// The error key of a purchase that was not made, because the operator has changed the price or the product. The
    /// new prices are loaded when it is returned.
    static constexpr const char* PriceChanged = "priceChanged";

    Future<FunctionResult> CallBuyItem(const Item::SoldierItem& item, Item::CostType costType);
    Future<FunctionResult> CallBuyItem(const Item::WeaponItem& item, Item::CostType costType);
    Future<FunctionResult> CallBuyItem(const Item::VehicleItem& item, Item::CostType costType);
    Future<FunctionResult> CallBuyAttachmentItem(const Item::WeaponItem& item,
                                                 const Item::WeaponAttachmentItem& attachment, Item::CostType costType);
    Future<FunctionResult> CallBuyAttachmentItem(const Item::VehicleItem& item,
                                                 const Item::VehicleAttachmentItem& attachment,
                                                 Item::CostType costType);
    Future<FunctionResult> CallEquipItem(const Item::SoldierItem& item);
    /// `weaponIndex` is 0 for the first slot and 1 for the second.
    Future<FunctionResult> CallEquipItem(const Item::WeaponItem& item, int weaponIndex);
    Future<FunctionResult> CallEquipItem(const Item::VehicleItem& item);
    Future<FunctionResult> CallEquipItem(const Item::WeaponAttachmentItem& item, int parentItem);
    Future<FunctionResult> CallEquipItem(const Item::VehicleAttachmentItem& item, int parentItem,
                                         Item::VehicleType vehType);
    /// Equips an item in its own slot. A weapon goes into the first slot.
    Future<FunctionResult> CallEquipItem(const Store::ProductItem& item);
    Future<FunctionResult> CallUnequipItem(GameValues::EquippableItems item, int parentItem = 0, int weaponIndex = 0,
                                           int defaultVal = 0);
    /// Buys at the price in `product`, which the player was shown.
    Future<FunctionResult> CallBuyFeatured(const Store::StoreFeaturedProduct& product);
    /// Buys a pack of room cards. `shown` is the pack and `cardsSeen` the player's number of cards, as the screen shows
    /// them. If the last purchase has succeeded although its answer was lost, and its cards are not on the screen yet,
    /// buys nothing and returns a success.
    Future<FunctionResult> CallBuyRoomCard(int itemId, Item::CardData shown, int cardsSeen);
    /// Spends a room card, unless the last one still pays for a room. EndPaidRoom ends that.
    Future<FunctionResult> CallSpendRoomCard();
    /// Returns nothing if the read fails.
    Task<std::optional<bool>> HasPaidForRoom();
    /// Makes the next room cost a card again.
    void EndPaidRoom();
    /// Calls EndPaidRoom after a match that began `age` ms ago, but not if the player has paid for another room since.
    /// `age` comes from the room's master, so it may have any value.
    void EndRoomOfMatch(double age);
    Future<FunctionResult> CallCheckRewardedAd(int adIndex);
    Future<FunctionResult> CallWatchedRewardedAd(int adIndex);

    /// Empties `EquipmentStoreData` and downloads it anew.
    Future<bool> GetEquipmentStoreData();
    /// Downloads `CardData` unless it is there, and then raises `cardStatusChanged`.
    void RequestCards();

    Item::EquipmentStoreData EquipmentStoreData;
    std::vector<Item::CardData> CardData;
    CloudDataStatus CardsDataStatus = CloudDataStatus::NotStarted;
    Signal<> cardStatusChanged;
    /// What the player owns or wears has changed, and his record is up to date.
    Signal<> itemsChanged;

private:
    /// A pack of room cards whose purchase was not answered.
    struct UnansweredPack {
        int itemId = 0;
        std::int64_t cards = 0;  ///< the number of cards that the player has if the purchase succeeded
    };

    Task<> StartGetCardData();
    Task<bool> GetCardData();

    std::optional<UnansweredPack> unansweredPack;
};

}  // namespace Kestrum::Morvask2
