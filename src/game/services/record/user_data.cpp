/*
 * Changes the local record of the signed-in player and raises the events that belong to a change.
 * Money and room cards go through setters that raise an event after the new value is stored, so a
 * handler reads the new balance. Experience arrives later from a task and reaches the rank as a
 * difference.
 */
#include "game/services/record/user_data.h"

#include "engine/core/log.h"
#include "game/base/framework/events.h"

namespace Kestrum::Morvask2 {

using Item::CostType;

void CharacterProgression::SetMorvaskCValue(int value) {
    MorvaskC = value;
    Events::Get().ChangeMoney.Call();
}

void CharacterProgression::SetZizazurCValue(int value) {
    ZizazurC = value;
    Events::Get().ChangeMoney.Call();
}

void CharacterProgression::SetRoomCardValue(int value) {
    roomCard = value;
    Events::Get().ChangeRoomCard.Call();
}

bool CharacterProgression::IsMoneyEnough(int price, CostType type) const {
    return (type == CostType::VavuzizOdaz && ZizazurC >= price) || (type == CostType::MorvaskCoin && MorvaskC >= price);
}

int CharacterProgression::RemaningMoney(int price, CostType type) {
    if (type == CostType::VavuzizOdaz) {
        // Uses the setter so that `ChangeMoney` is raised for a purchase too. A balance of 100 and
        // a price of 30 store and return 70.
        SetZizazurCValue(ZizazurC - price);
        return ZizazurC;
    }
    if (type == CostType::MorvaskCoin) {
        SetMorvaskCValue(MorvaskC - price);
        return MorvaskC;
    }
    return 0;
}

void UserData::SetupRankData(int experience) {
    rank.Reset(experience);
    Log::Info("{}", rank.ToString());
}

void UserData::RefreshExperience(Task<std::optional<int>> storedTotal) {
    // Passes a copy of the user id, which AddNewExperience compares with the current one after its
    // wait.
    Start(AddNewExperience(std::move(storedTotal), userId));
}

Task<> UserData::AddNewExperience(Task<std::optional<int>> storedTotal, std::string asker) {
    const std::optional<int> total = co_await storedTotal;
    // Another account may have signed in during the wait, and its rank must not receive this
    // total. A task without a value leaves the rank unchanged.
    if (total && asker == userId) {
        // AddExperience takes a gain, not a total: 1500 stored and 1200 known add 300.
        rank.AddExperience(*total - rank.GetExperience());
    }
}

void UserData::ClearAllUserData() {
    userId.clear();
    username.clear();
    clan.clear();
    countryFlag = 0;
    deleteRequestTime = Rules::Never;
    characterDetails = {};
    // Replaces the whole object instead of calling its setters, which would raise `ChangeMoney`
    // and `ChangeRoomCard`.
    characterProgression = {};
    characterStats = {};
    other = {};
    usingItemsData.ClearData();
    haveItemsData.ClearData();
}

}  // namespace Kestrum::Morvask2
