/*
 * Works out the allowance on demand from the last spending, so nothing needs to run between calls.
 */
#include "online/transport/rate_limit.h"

#include <algorithm>

namespace Online {

RateLimit::RateLimit(double perSecond, double burst, Engine::Duration now, double deepestDebt)
    : perSecond(perSecond), burst(burst), deepestDebt(deepestDebt), saved(burst), lastSpent(now) {}

bool RateLimit::Spend(double amount, Engine::Duration now) {
    const double left = SavedAt(now) - amount;
    // With perSecond 2 and burst 10, spending 13 at once leaves -3 and answers false; 1.5 seconds
    // later the debt is paid.
    saved = std::max(left, -deepestDebt);
    lastSpent = now;
    return left >= 0;
}

double RateLimit::SavedAt(Engine::Duration now) const {
    return std::min(saved + perSecond * Engine::ToSeconds(now - lastSpent), burst);
}

}  // namespace Online
