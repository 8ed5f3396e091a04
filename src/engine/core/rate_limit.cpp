/*
 * Works out the refill on demand from the time since the last spending, so an idle allowance needs
 * no updates.
 */
#include "engine/core/rate_limit.h"

#include <algorithm>

namespace Engine {

RateLimit::RateLimit(double perSecond, double burst, Duration now, double deepestDebt)
    : perSecond(perSecond), burst(burst), deepestDebt(deepestDebt), saved(burst), lastSpent(now) {}

bool RateLimit::Spend(double amount, Duration now) {
    const double left = BalanceAt(now) - amount;
    // At 2 per second, a deepest debt of 10 is paid off after 5 seconds, however much was
    // overspent.
    saved = std::max(left, -deepestDebt);
    lastSpent = now;
    return left >= 0;
}

double RateLimit::BalanceAt(Duration now) const {
    return std::min(saved + perSecond * ToSeconds(now - lastSpent), burst);
}

}  // namespace Engine
