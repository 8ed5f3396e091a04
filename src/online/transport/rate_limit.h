#pragma once

#include <limits>

#include "engine/core/clock.h"

namespace Online {

/// An allowance that starts at `burst` and refills to it at a steady rate. Overspending leaves a debt.
class RateLimit {
public:
    RateLimit(double perSecond, double burst, Engine::Duration now,
              double deepestDebt = std::numeric_limits<double>::infinity());

    /// Answers whether the allowance covered it.
    bool Spend(double amount, Engine::Duration now);
    /// Spends nothing unless the allowance covers it, however often it is asked.
    bool TrySpend(double amount, Engine::Duration now) { return SavedAt(now) >= amount && Spend(amount, now); }
    bool IsSpent(Engine::Duration now) const { return SavedAt(now) <= 0; }
    bool IsFull(Engine::Duration now) const { return SavedAt(now) >= burst; }
    /// Negative in debt.
    double SavedAt(Engine::Duration now) const;

private:
    double perSecond;
    double burst;
    double deepestDebt;
    double saved;  ///< as of `lastSpent`
    Engine::Duration lastSpent;
};

}  // namespace Online
