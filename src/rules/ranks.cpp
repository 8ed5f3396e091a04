/*
 * Builds the rank table at compile time and keeps a player's rank in step with the total
 * experience. The total decides everything: searching the rows gives the rank, and the row's lower
 * bound gives the progress inside it. The rank stays between 1 and MaxRank, so that rank - 1 can
 * index the table.
 */
#include "rules/ranks.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <limits>

#include <fmt/core.h>

namespace Kestrum::Morvask2::Rank {
namespace {

constexpr int FirstLevelupExperience = 100;
constexpr int ExperienceIncrease = 700;  ///< how much more experience each rank takes than the one before

constexpr std::array<RankValues, MaxRank> Table = [] {
    std::array<RankValues, MaxRank> rows;
    int sum = 0;
    for (int index = 0; index < MaxRank; ++index) {
        // The spans run 100, 800, 1500, so the rows begin at 0, 100 and 900. The last row ends at
        // 3475000, which fits an int.
        const int span = FirstLevelupExperience + index * ExperienceIncrease;
        rows[index] = {index + 1, span, sum, sum + span};
        sum += span;
    }
    return rows;
}();

int Saturate(std::int64_t value) {
    return static_cast<int>(
        std::clamp<std::int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

}  // namespace

std::span<const RankValues> RankSystem::SetupRankValues() {
    return Table;
}

int RankSystem::GetRankToExperience(int totalExperience) {
    // Counts the rows that begin at or below the total: 99 gives 1 and 100 gives 2. A negative
    // total counts none, hence the floor of 1 below.
    const auto above = std::ranges::upper_bound(Table, totalExperience, {}, &RankValues::MinExperience);
    return std::max(1, static_cast<int>(above - Table.begin()));
}

int RankSystem::GetExperienceToNextLevel(int rankNumber) {
    return Table[std::clamp(rankNumber, 1, MaxRank) - 1].ExperienceToNextRank;
}

void RankSystem::Reset(int totalExperience) {
    experience = totalExperience;
    rank = GetRankToExperience(totalExperience);
}

void RankSystem::AddExperience(int amount) {
    // Added in 64 bits, because the int sum could overflow before it is clamped. The new total is
    // in place before the first rank signal goes out.
    experience = Saturate(std::int64_t{experience} + amount);
    while (rank < GetRankToExperience(experience)) {
        ++rank;
        OnChangeRank.Call();
    }
    OnChangeExperience.Call();
}

// Negative once a loss has taken the total below the start of the rank, since the rank itself
// stays.
int RankSystem::GetCurrentExperience() const {
    return Saturate(std::int64_t{experience} - Table[rank - 1].MinExperience);
}

std::string RankSystem::ToString() const {
    return fmt::format(" Rank: {}  Experience: {} Current Experince: {} Experience To Next Rank {}", rank, experience,
                       GetCurrentExperience(), GetExperienceNextToRank());
}

}  // namespace Kestrum::Morvask2::Rank
