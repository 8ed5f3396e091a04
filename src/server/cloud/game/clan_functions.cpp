#include "rules/clan_limits.h"
#include "server/cloud/game/functions.h"

namespace Server::Cloud::Functions {

void CreateClan(Caller& caller) {
    constexpr int SoftCoins = 1;
    const bool paysSoftCoins = caller.Number("moneyIndex", SoftCoins) == SoftCoins;
    if (caller.Has(UserTree::PaidClan)) {
        return;  // he has already paid; the answer was lost, or the clan could not be founded
    }
    Require(!caller.Has(UserTree::Clan) && caller.Rank() >= Kestrum::Morvask2::Clan::FoundingRank,
            Refused::NotAvailable);
    const std::optional<int> price =
        caller.tree.Read(Roots::ClanCreatePrice).Child(paysSoftCoins ? "TC" : "MC").AsInt();
    Require(price.has_value(), Refused::NotAvailable);
    caller.Pay(paysSoftCoins ? UserTree::SoftCoins : UserTree::PremiumCoins, *price);
    caller.Set(UserTree::PaidClan, 1);
}

}  // namespace Server::Cloud::Functions
