/*
 * Wraps a function so that it runs only after the calling player has paid one unit from a rate
 * limit of his own. The wrapper and its copies share one table of these limits, held in memory,
 * with an entry made at a player's first call. `Spend` also sweeps out entries that are full
 * again, as a new one would be.
 */
#include "server/cloud/game/reward_pace.h"

#include <unordered_map>

#include "engine/core/rate_limit.h"
#include "server/cloud/game/caller.h"

namespace Server::Cloud {
namespace {

class Allowances {
public:
    explicit Allowances(RewardPace pace) : pace(pace) {}

    bool Spend(const std::string& userId, Engine::Duration now) {
        constexpr std::size_t FewEnoughToKeep = 1'000;
        if (now < latest) {
            byUser.clear();  // the calendar was set back, so no allowance would grow for a while
        }
        latest = now;
        // After a sweep that keeps 600, the next waits for more than 2,200 entries, which spreads
        // its cost over many new players.
        if (byUser.size() > 2 * keptAtLastSweep + FewEnoughToKeep) {
            std::erase_if(byUser, [now](const auto& entry) { return entry.second.IsFull(now); });
            keptAtLastSweep = byUser.size();
        }
        constexpr double SecondsPerMinute = 60;
        const Engine::RateLimit full(pace.perMinute / SecondsPerMinute, pace.burst, now);
        return byUser.try_emplace(userId, full).first->second.TrySpend(1, now);
    }

private:
    const RewardPace pace;
    std::unordered_map<std::string, Engine::RateLimit> byUser;
    std::size_t keptAtLastSweep = 0;
    Engine::Duration latest{};
};

}  // namespace

Function Paced(Function report, RewardPace pace) {
    return [report = std::move(report), allowances = std::make_shared<Allowances>(pace)](FunctionCall& call) {
        Require(allowances->Spend(call.userId, std::chrono::milliseconds(call.tree.Now())), Refused::TooSoon);
        return report(call);
    };
}

}  // namespace Server::Cloud
