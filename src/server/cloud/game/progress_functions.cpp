#include <algorithm>

#include "engine/core/text.h"
#include "rules/catalogue.h"
#include "rules/names.h"
#include "server/cloud/game/functions.h"

namespace Server::Cloud::Functions {
namespace {

using namespace Kestrum::Morvask2;
using DamageReason = GameValues::SandboxEnemyDamageReason;

constexpr int RoomCardAdvert = 0;
constexpr std::int64_t AdvertIntervalMilliseconds = 7'200'000;
constexpr int HighestWeaponId = 255;

/// The amount times the bonus, rounded down. A bonus that is missing or makes no sense counts as none.
int WithBonus(const Snapshot& amount, const Snapshot& bonus) {
    // Without this, 100 times 1.15 would be rounded down to 114.
    constexpr double Slack = 1e-6;
    const double factor = Engine::ParseDouble(bonus.Text()).value_or(1);
    const double earned = amount.AsInt().value_or(0) * (factor >= 0 ? factor : 1) + Slack;
    return static_cast<int>(std::clamp<double>(earned, 0, Caller::MaxCount));
}

/// Pays the reward that is stored at that route below "GameConfigs/Rewards".
void Reward(Caller& caller, const Path& route) {
    const Snapshot configs = caller.tree.Read(Roots::GameConfigs);
    const Snapshot reward = configs.Child("Rewards").At(route);
    caller.Add(UserTree::Experience, WithBonus(reward.Child("Experience"), configs.Child("ExpBonus")));
    caller.Add(UserTree::SoftCoins, WithBonus(reward.Child("TC"), configs.Child("TCBonus")));
    caller.Add(UserTree::PremiumCoins, WithBonus(reward.Child("MC"), {}));
}

void CreditWeapon(Caller& caller, DamageReason reason, int id) {
    const Item::ItemManagement& catalogue = Item::ItemManagement::Get();
    if (reason == DamageReason::Gun) {
        if (const Path weapon = Path(UserTree::WeaponItems) / id; caller.Has(weapon)) {
            caller.Add(weapon / ItemTree::WeaponTotalKill, 1);
        }
    } else if (reason == DamageReason::HelicopterWeapon) {
        if (Item::FindById(catalogue.helicopters, id)) {
            caller.Add(Path(UserTree::HelicopterKills) / id, 1);
        }
    } else if (Item::FindById(catalogue.landVehicles, id)) {
        caller.Add(Path(UserTree::LandVehicleKills) / id, 1);
    }
}

}  // namespace

void BuyRoomCard(Caller& caller) {
    const Snapshot pack = caller.tree.Read(Path(Roots::Cards) / caller.Number("itemId"));
    const std::optional<int> price = pack.Child("Price").AsInt();
    const int cards = pack.Child("Value").AsInt().value_or(0);
    Require(price && cards > 0 && caller.Count(UserTree::RoomCards) <= Caller::MaxCount - cards, Refused::NotAvailable);
    caller.Pay(UserTree::PremiumCoins, *price);
    caller.Add(UserTree::RoomCards, cards);
}

void SpendRoomCard(Caller& caller) {
    if (!caller.Has(UserTree::PaidRoom)) {
        caller.Pay(UserTree::RoomCards, 1);
        caller.Set(UserTree::PaidRoom, caller.tree.Now());
    }
}

void CheckAdTime(Caller& caller) {
    const Path advert = Path(UserTree::AdInfo) / caller.Number("adIndex", RoomCardAdvert);
    const std::int64_t last = caller.Read(advert).AsInt64().value_or(Rules::Never);
    const std::int64_t now = caller.tree.Now();
    // If the time lies in the future, the server's calendar has been set back since. Ignore it then, because it could
    // lie years ahead.
    Require(last > now || last <= now - AdvertIntervalMilliseconds, Refused::TooSoon);
}

void WatchRewardedAd(Caller& caller) {
    CheckAdTime(caller);
    caller.Add(UserTree::RoomCards, 1);
    caller.Set(Path(UserTree::AdInfo) / RoomCardAdvert, caller.tree.Now());
}

void KillSandboxEnemy(Caller& caller) {
    CreditWeapon(caller, caller.Choice("reason", DamageReason::HelicopterWeapon),
                 caller.Number("wepId", HighestWeaponId));
    // A headshot does not count as a kill, because the profile adds the two.
    caller.Add(caller.Flag("isHeadshot") ? Path(UserTree::Headshots) : Path(UserTree::Kills), 1);
    Reward(caller, "Kill");
}

void CompleteSandboxTask(Caller& caller) {
    const TaskType type = caller.Choice("taskType", TaskType::Patrol);
    const TaskClass grade = caller.Choice("taskClass", TaskClass::Gold);
    if (const std::optional<int> start = caller.NumberIfGiven("startTime")) {
        if (caller.Read(UserTree::PaidTask).AsInt() == start) {
            return;  // he was paid when he left after the victory, and came back before the task ended
        }
        caller.Set(UserTree::PaidTask, *start);
    }
    caller.Add(Path(UserTree::CompletedTasks) / static_cast<int>(type), 1);
    Reward(caller, Path("Tasks") / static_cast<int>(grade));
}

void PlayerDie(Caller& caller) {
    caller.Add(UserTree::Deaths, 1);
}

void ChangeUsername(Caller& caller) {
    const std::string name = caller.Text("requestedUsername");
    Require(Rules::IsValidUsername(name, Rules::ShortestChangedUsername), Refused::BadName);
    const Path names(Roots::Usernames);
    const Snapshot owner = caller.tree.Read(names / name);
    if (owner.AsString() == caller.userId) {
        return;  // he asks again because the answer was lost
    }
    Require(!owner.Exists(), Refused::NameTaken);
    const std::optional<int> price = caller.tree.Read(Roots::UsernameChangePrice).AsInt();
    Require(price.has_value(), Refused::BadConfiguration);
    caller.Pay(UserTree::PremiumCoins, *price);

    ReleaseUsername(caller.tree, caller.userId);
    caller.tree.Set(names / name, caller.userId);
    caller.Set(UserTree::Username, name);
}

}  // namespace Server::Cloud::Functions
