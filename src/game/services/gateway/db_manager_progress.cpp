// Reports what happens in a match, and reads the resulting progress.

#include "engine/core/text.h"
#include "game/services/gateway/db_manager_internal.h"

namespace Kestrum::Morvask2 {
namespace {

// Remembers the path before the read suspends and compares it afterwards, so one player's balances
// are not shown to another. A failed read passes an empty snapshot on, so ShowBalances still runs.
Task<> ReadBalances() {
    const Cloud::Path path = OwnPath(UserTree::Progression);
    const auto stored = co_await ReadNode(path, "Money Data Error!");
    if (path == OwnPath(UserTree::Progression)) {  // The player may have signed out meanwhile.
        ShowBalances(stored.value_or(Cloud::Snapshot()));
    }
}

}  // namespace

// Also runs as the listener on the progression node during a session.
void ShowBalances(const Cloud::Snapshot& progression) {
    CharacterProgression& balances = UserData::Instance()->characterProgression;
    // The current balances are the starting values: without a stored node, the same numbers are
    // simply set again.
    std::optional<int> premium = balances.GetMorvaskCValue();
    std::optional<int> soft = balances.GetZizazurCValue();
    std::optional<int> cards = balances.GetRoomCard();
    if (progression.Exists()) {
        premium = IntOf(progression.Child("MorvaskCoin"));
        soft = IntOf(progression.Child("VavuzizOdaz"));
        cards = IntOf(progression.Child("RoomCard"));
    }
    // All three change together or not at all. If the coins read 50 and 20 but IntOf finds no
    // number for RoomCard, none is touched.
    if (premium && soft && cards) {
        balances.SetMorvaskCValue(*premium);
        balances.SetZizazurCValue(*soft);
        balances.SetRoomCardValue(*cards);
    }
}

void DBManager::KillSandboxEnemy(GameValues::SandboxEnemyDamageReason reason, int wepId, bool isHeadshot) {
    Log::Info("Kill -> Reason:${} WeaponID:{} isHeadshot:{}", static_cast<int>(reason), wepId, isHeadshot);
    Start(CollectReward(CallKillSandboxEnemy(reason, wepId, isHeadshot)));
}

// Unlike a kill, a death does not go through CollectReward, so no balances are read afterwards.
void DBManager::AddDeathStats() {
    CallPlayerSandboxDeath();
}

void DBManager::CompleteSandboxTask(int startTime, TaskType type, TaskClass taskClass) {
    Start(CollectReward(CallCompleteSandboxTask(startTime, type, taskClass)));
}

// Rereads experience and money only once the server has accepted the report, because the rewards
// are taken from the stored values and not computed here.
Task<> DBManager::CollectReward(Future<FunctionResult> report) {
    if ((co_await report).success) {
        UserData::Instance()->RefreshExperience(RefreshExperience());
        RefreshMoney();
    }
}

Future<> DBManager::RefreshMoney() {
    return Start(ReadBalances());
}

// Gives nothing both when the read fails and when the stored value is no number.
Task<std::optional<int>> DBManager::RefreshExperience() {
    const auto stored = co_await ReadNode(OwnPath(UserTree::Experience), "The experience could not be read:");
    co_return stored ? IntOf(*stored) : std::nullopt;
}

Future<bool> DBManager::SetSoldierFlag() {
    const int flag = UserData::Instance()->GetCountryFlag();
    return Start(Succeeds(Database().Set(OwnPath(UserTree::CountryFlag), flag), "The flag could not be written:"));
}

Task<Bonus> DBManager::GetBonus() {
    const auto configs = co_await ReadNode(Roots::GameConfigs, "The bonuses could not be read:");
    const auto softCoins = configs ? ParseDouble(configs->Child("TCBonus").Text()) : std::nullopt;
    // Parsed only if TCBonus was readable, so `ok` needs both. With TCBonus 2 and an unreadable
    // ExpBonus, the result is ok = false, 2 and 1; with an unreadable TCBonus, both factors are 1.
    const auto experience = softCoins ? ParseDouble(configs->Child("ExpBonus").Text()) : std::nullopt;
    co_return Bonus{.ok = experience.has_value(),
                    .softCoins = static_cast<float>(softCoins.value_or(1)),
                    .experience = static_cast<float>(experience.value_or(1))};
}

}  // namespace Kestrum::Morvask2
