#include <gtest/gtest.h>

#include "support/playtest/playtest.h"

namespace Testing {
namespace {

TEST(SignInJourney, AGuestReachesTheMenu) {
    Playtest world;
    EXPECT_TRUE(world.PlayerInMenu("wolf").Sees("wolf"));
}

}  // namespace
}  // namespace Testing
