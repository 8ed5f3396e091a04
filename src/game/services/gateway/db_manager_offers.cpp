// What operators change without a new version: prices, packs of room cards and bonuses.

#include "engine/core/text.h"
#include "game/services/gateway/db_manager_internal.h"

namespace Kestrum::Morvask2 {

// Loads the shop's prices, the packs of cards and the bonuses from the database, each with its own
// way to report failure. Prices are emptied at once and read anew by each call, whose future tells
// whether they could be used. The packs go through `CardsDataStatus`, and `cardStatusChanged`
// tells listeners to look at it. Bonuses are returned directly, with 1 in place of a value that
// could not be read.
Future<bool> DBManager::GetEquipmentStoreData() {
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

void DBManager::RequestCards() {
    constexpr double RetryCardsSeconds = 1;
    switch (CardsDataStatus) {
        case CloudDataStatus::NotStarted: Start(StartGetCardData()); break;
        case CloudDataStatus::Running: break;
        case CloudDataStatus::Success: cardStatusChanged.Call(); break;
        case CloudDataStatus::Error:
            // The status changes before the delay, so further requests during that second don't
            // plan a second read.
            CardsDataStatus = CloudDataStatus::Running;
            After(RetryCardsSeconds, [this] { Start(StartGetCardData()); });
            break;
    }
}

Task<> DBManager::StartGetCardData() {
    CardsDataStatus = co_await GetCardData() ? CloudDataStatus::Success : CloudDataStatus::Error;
    // Raised after failures too, so handlers must check the status. A failed read is repeated only
    // by the next `RequestCards`.
    cardStatusChanged.Call();
}

Task<bool> DBManager::GetCardData() {
    if (!co_await CheckInternetConnection()) {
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
    // Replaced only once the new packs are parsed, so a failure keeps the earlier ones.
    CardData = *packs;
    co_return true;
}

Task<Bonus> DBManager::GetBonus() {
    const auto configs = co_await ReadNode(Roots::GameConfigs, "The bonuses could not be read:");
    const auto softCoins = configs ? ParseDouble(configs->Child("TCBonus").Text()) : std::nullopt;
    // Read only if the first value was valid, which also proves that `configs` holds a node. So
    // `ok` needs both values: with "1.5" and an unreadable `ExpBonus`, the result is not ok, with
    // 1.5 for coins and 1 for experience.
    const auto experience = softCoins ? ParseDouble(configs->Child("ExpBonus").Text()) : std::nullopt;
    co_return Bonus{.ok = experience.has_value(),
                    .softCoins = static_cast<float>(softCoins.value_or(1)),
                    .experience = static_cast<float>(experience.value_or(1))};
}

}  // namespace Kestrum::Morvask2
