/*
 * Instantiates the EitherHands tests for both input devices in one place and names their pictures
 * by the device.
 */
#include "training_ground.h"

#include <fmt/format.h>

namespace Testing {

std::string EitherHands::Picture(std::string_view name) const {
    return fmt::format("soldier/{}_{}", name, GetParam() ? "touch" : "desktop");
}

INSTANTIATE_TEST_SUITE_P(SoldierJourney, EitherHands, testing::Bool(),
                         [](const auto& device) { return device.param ? "Touch" : "KeyboardAndMouse"; });

}  // namespace Testing
