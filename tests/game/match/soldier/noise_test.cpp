/*
 * Counts the time until a soldier's steps grow loud enough to be heard, and requires it to be the
 * same at low and high frame rates.
 */
#include <gtest/gtest.h>

#include "game/match/soldier/target_dedector.h"

namespace Kestrum::Morvask2::Player {
namespace {

TEST(Noise, StepsAreHeardAfterTheSameTimeAtAnyFrameRate) {
    constexpr float Audible = 4.5f;
    struct Case {
        const char* what;
        float target;
        float seconds;
    };
    // The times fit an exponential approach at about 3.15 a second: ln(10) / 3.15 = 0.73 for
    // walking and ln(10 / 5.5) / 3.15 = 0.19 for running.
    for (const Case& each : {Case{"walking", 5, 0.73f}, Case{"running", 10, 0.19f}}) {
        for (const int rate : {20, 30, 144}) {
            const float frame = 1.0f / static_cast<float>(rate);
            float noise = 0;
            float seconds = 0;
            // The limit of 5 s ends the loop if the noise never gets there, and the check below
            // then fails.
            while (noise < Audible && seconds < 5) {
                noise = NoiseAfter(frame, noise, each.target);
                seconds += frame;
            }
            EXPECT_NEAR(seconds, each.seconds, 0.03f) << each.what << " at " << rate;
        }
    }
}

}  // namespace
}  // namespace Kestrum::Morvask2::Player
