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

/// What is bought, worn and offered: `DBManager::Instance()->store`. Its calls change nothing in the player's record.
/// Buying what can be owned once also succeeds when the player has it already, and then costs nothing.
class StoreGateway final : public Component {
public:
    /// The error key of a purchase that took nothing, because the operator has changed what the player was shown. By
    /// then the present prices are there.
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
    /// Puts it where a player wears or fits it; a weapon goes into the first slot.
    Future<FunctionResult> CallEquipItem(const Store::ProductItem& item);
    Future<FunctionResult> CallUnequipItem(GameValues::EquippableItems item, int parentItem = 0, int weaponIndex = 0,
                                           int defaultVal = 0);
    /// At the price that the player was shown.
    Future<FunctionResult> CallBuyFeatured(const Store::StoreFeaturedProduct& product);
    /// `shown` is the pack and `cardsSeen` the player's own cards, as he saw them when he chose. Costs nothing if the
    /// last attempt succeeded and only its answer was lost, unless he saw its cards by then and so wants more.
    Future<FunctionResult> CallBuyRoomCard(int itemId, Item::CardData shown, int cardsSeen);
    /// Takes nothing while a paid room is still to be opened.
    Future<FunctionResult> CallSpendRoomCard();
    /// Nothing when it cannot be read.
    Task<std::optional<bool>> HasPaidForRoom();
    /// The next room costs a card again.
    void EndPaidRoom();
    /// The same, but a card that was paid since the match began is for another room. Its age is in ms, or whatever else
    /// the room's master has made of it.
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
    /// The player's record has what he owns and wears by now, whoever has changed it.
    Signal<> itemsChanged;

private:
    /// A pack whose purchase was not answered.
    struct UnansweredPack {
        int itemId = 0;
        std::int64_t cards = 0;  ///< that the player has if it has come
    };

    Task<> StartGetCardData();
    Task<bool> GetCardData();

    std::optional<UnansweredPack> unansweredPack;
};

}  // namespace Kestrum::Morvask2
