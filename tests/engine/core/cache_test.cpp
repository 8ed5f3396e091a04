/*
 * Checks that concurrent requests for one key share a single build, and that an exception thrown
 * inside a parallel build reaches the caller.
 */
#include "engine/core/cache.h"

#include <atomic>
#include <stdexcept>

#include <gtest/gtest.h>

#include "engine/core/parallel.h"

using namespace Engine;

namespace {

TEST(Cache, BuildsOnceHoweverManyThreadsAsk) {
    std::atomic<int> builds = 0;
    std::vector<std::shared_ptr<const int>> answers(64);
    ParallelFor(64, [&](int index) { answers[index] = Cached<int>("asked by all", [&] { return ++builds; }); });

    EXPECT_LE(builds, 1);
    // Shared pointers compare by address, so all 64 answers must hold the very same object, not
    // merely equal numbers.
    EXPECT_EQ(std::ranges::count(answers, answers.front()), 64);
}

TEST(Cache, KeepsNothingOfAParallelBuildThatFailed) {
    const auto build = [] {
        ParallelFor(100, [](int index) {
            if (index == 57) {
                throw std::invalid_argument("a bad row");
            }
        });
        return 0;
    };
    EXPECT_THROW(Cached<int>("rows", build), std::invalid_argument);
    // Had the first failure left an entry, this request would return it instead of throwing again.
    EXPECT_THROW(Cached<int>("rows", build), std::invalid_argument);
}

}  // namespace
