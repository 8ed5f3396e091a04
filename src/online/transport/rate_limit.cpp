#include "online/transport/rate_limit.h"

#include <algorithm>

namespace Online {

RateLimit::RateLimit(double perSecond, double burst, Engine::Duration now)
    : perSecond(perSecond), burst(burst), saved(burst), lastSpent(now) {}

bool RateLimit::Spend(double amount, Engine::Duration now) {
    saved = SavedAt(now) - amount;
    lastSpent = now;
    return saved >= 0;
}

double RateLimit::SavedAt(Engine::Duration now) const {
    return std::min(saved + perSecond * Engine::ToSeconds(now - lastSpent), burst);
}

}  // namespace Online
