#pragma once

#include <limits>

#include "engine/core/clock.h"

namespace Engine {

/// An allowance that starts at `burst` and refills to it at a steady rate. Overspending leaves a debt.
class RateLimit {
public:
    RateLimit(double perSecond, double burst, Duration now,
              double deepestDebt = std::numeric_limits<double>::infinity());

    /// Spends the amount even if that leaves a debt. Answers whether the allowance covered it.
    bool Spend(double amount, Duration now);
    /// Spends the amount only if the allowance covers it, so a refusal costs nothing.
    bool TrySpend(double amount, Duration now) { return BalanceAt(now) >= amount && Spend(amount, now); }
    bool IsSpent(Duration now) const { return BalanceAt(now) <= 0; }
    bool IsFull(Duration now) const { return BalanceAt(now) >= burst; }
    /// Negative in debt.
    double BalanceAt(Duration now) const;

private:
    double perSecond;
    double burst;
    double deepestDebt;
    double saved;  ///< as of `lastSpent`
    Duration lastSpent;
};

}  // namespace Engine
