/*
 * Runs the watchers during a test and turns what they find into test failures. The constructor
 * puts them on shifts, Look() calls those whose time has come, and a watcher that finds a fault
 * calls Report(), which saves a picture and fails the test without ending it.
 */
#include "support/playtest/watchers/watchers.h"

#include <algorithm>

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "support/playtest/playtest.h"
#include "support/playtest/watchers/free_to_move.h"
#include "support/playtest/watchers/heard_alike.h"
#include "support/playtest/watchers/one_who_simulates.h"
#include "support/playtest/watchers/one_world.h"
#include "support/playtest/watchers/way_out.h"

namespace Testing {

using namespace Engine;

namespace {

constexpr Duration LookInterval = 1s;
constexpr Duration LongLookInterval = 5s;  ///< for watchers that wait for many seconds anyway
/// Shorter than a footstep.
constexpr Duration ListenInterval = 100ms;

}  // namespace

void Watcher::Report(std::string_view rule, Player& player, std::string_view fault) {
    // Numbers are left out, because the same fault may come again with others.
    std::string wording(fault);
    std::erase_if(wording, [](char letter) { return letter >= '0' && letter <= '9'; });
    // The set belongs to one watcher, so the rule need not be in the key. "enemy 12" and "enemy
    // 15" leave the same wording, and only the first is reported for a player.
    if (!reported.emplace(std::move(wording), &player).second) {
        return;
    }
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    std::string picture = fmt::format("watchers/{}_{}_{}_{}", test.test_suite_name(), test.name(), rule, player.Name());
    // The rule has spaces, as in "One world", and the picture's name becomes part of a path.
    std::ranges::replace(picture, ' ', '_');
    player.Screenshot(picture);
    ADD_FAILURE() << fmt::format("{}, {} after {:.1f} s: {}\nbuild/screens/{}.png", rule, player.Name(),
                                 ToSeconds(world.clock.Now()), fault, picture);
}

Watchers::Watchers(Playtest& world) : world(world) {
    // Report() reads the current test's names, so outside a test no watcher is added and Look()
    // has nothing to do.
    if (testing::UnitTest::GetInstance()->current_test_info()) {
        Add<WayOut>(LongLookInterval);
        Add<OneWhoSimulates>(LookInterval);
        Add<OneWorld>(LookInterval);
        Add<FreeToMove>(LookInterval);
        Add<HeardAlike>(ListenInterval);
    }
}

Watchers::~Watchers() = default;

template <class T>
void Watchers::Add(Duration interval) {
    shifts.push_back({std::make_unique<T>(world), interval});
}

void Watchers::Look() {
    const Duration now = world.clock.Now();
    for (Shift& shift : shifts) {
        if (now >= shift.next) {
            // Counted from now and not from the time that was due, so a late look is not followed
            // by several in a row to catch up.
            shift.next = now + shift.interval;
            shift.watcher->Look();
        }
    }
}

}  // namespace Testing
