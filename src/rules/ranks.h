#pragma once

#include <span>
#include <string>

#include "engine/core/signal.h"

namespace Kestrum::Morvask2::Rank {

inline constexpr int MaxRank = 100;

/// One row of the rank table.
struct RankValues {
    int Rank = 0;
    int ExperienceToNextRank = 0;
    int MinExperience = 0;
    int MaxExperience = 0;  ///< The next row's MinExperience.
};

/// The rank table, and one player's place in it.
class RankSystem {
public:
    explicit RankSystem(int totalExperience = 0) { Reset(totalExperience); }

    /// The 100 rows in rank order.
    static std::span<const RankValues> SetupRankValues();
    /// 1..100 for any total. A total on a boundary belongs to the higher rank.
    static int GetRankToExperience(int totalExperience);
    /// How much experience a rank takes. A rank outside the table counts as the nearest one in it.
    static int GetExperienceToNextLevel(int rankNumber);
    static bool IsMaxLevel(int rankNumber) { return rankNumber == MaxRank; }

    /// Sets the total experience without raising the signals.
    void Reset(int totalExperience);
    /// Notifies once for each rank gained and then once for the experience. A negative amount never lowers the rank.
    void AddExperience(int amount);

    int GetRank() const { return rank; }
    int GetExperience() const { return experience; }
    /// The experience gained inside the present rank.
    int GetCurrentExperience() const;
    int GetExperienceNextToRank() const { return GetExperienceToNextLevel(rank); }
    std::string ToString() const;

    Engine::Signal<> OnChangeRank;
    Engine::Signal<> OnChangeExperience;

private:
    int rank = 1;
    int experience = 0;
};

}  // namespace Kestrum::Morvask2::Rank
