/*
 * Checks how a total of experience becomes a rank and a remainder, and what AddExperience changes
 * and announces, with tables of totals on both sides of the rank borders.
 */
#include "rules/ranks.h"

#include <gtest/gtest.h>

namespace Kestrum::Morvask2::Rank {
namespace {

TEST(Ranks, ATotalGivesItsRankAndTheRestInsideIt) {
    // Rank 2 begins at 100 and rank 3 at 900, so 899 leaves 899 - 100 = 799. The last rank keeps
    // counting past its end: 3'500'000 - 3'405'600 = 94'400.
    const struct {
        int total;
        int rank;
        int inside;
    } cases[] = {{-5, 1, -5},
                 {0, 1, 0},
                 {99, 1, 99},
                 {100, 2, 0},
                 {899, 2, 799},
                 {900, 3, 0},
                 {26'100, 10, 0},
                 {347'500, 32, 18'900},
                 {3'405'599, 99, 68'699},
                 {3'405'600, 100, 0},
                 {3'500'000, 100, 94'400}};
    for (const auto& [total, rank, inside] : cases) {
        const RankSystem state(total);
        EXPECT_EQ(state.GetRank(), rank) << total;
        EXPECT_EQ(state.GetCurrentExperience(), inside) << total;
    }
    EXPECT_EQ(RankSystem::SetupRankValues().back().MaxExperience, 3'475'000);
}

TEST(Ranks, AddingNotifiesForEachRankAndThenOnce) {
    // Two borders crossed give two R and then one E. A loss takes no rank away: 120 - 100 leaves
    // 20 - 100 = -80 inside rank 2. The sum stops at the largest int: 2'147'483'647 - 3'405'600 =
    // 2'144'078'047.
    const struct {
        int from;
        int amount;
        int rank;
        int inside;
        const char* notices;
    } cases[] = {{0, 900, 3, 0, "RRE"},
                 {3'475'000, 1000, 100, 70'400, "E"},
                 {50, -100, 1, -50, "E"},
                 {120, -100, 2, -80, "E"},
                 {2'000'000'000, 2'000'000'000, 100, 2'144'078'047, "E"}};
    for (const auto& [from, amount, rank, inside, notices] : cases) {
        RankSystem state(from);
        std::string heard;
        state.OnChangeRank.Add(nullptr, [&] { heard += 'R'; });
        state.OnChangeExperience.Add(nullptr, [&] { heard += 'E'; });
        state.AddExperience(amount);
        EXPECT_EQ(state.GetRank(), rank) << from;
        EXPECT_EQ(state.GetCurrentExperience(), inside) << from;
        EXPECT_EQ(heard, notices) << from;
    }
}

}  // namespace
}  // namespace Kestrum::Morvask2::Rank
