#pragma once

#include <array>
#include <string_view>

namespace Testing {

/// A fault that the watchers have found and that is not mended yet. They print it and let the test pass. Whoever mends
/// one strikes it out.
struct KnownFault {
    std::string_view rule;  ///< as the watcher calls it
    std::string_view sign;  ///< a part of what it reports
    std::string_view seen;  ///< where, for MORVASK_SEED
};

inline constexpr std::array KnownFaults{
    KnownFault{"Heard alike", "vehicle/offroad_skid", "VehicleJourney.ADriveOutOfTheBaseAndBackOnFoot"},
    KnownFault{"Heard alike", "vehicle/turbo", "SoakJourney"},
    KnownFault{"Heard alike", "vehicle/scratch", "RestlessJourney, 40/30/800 Marusha"},
    KnownFault{"Heard alike", "vehicle/hard_drag", "RestlessJourney, 40/30/800 Marusha"},
    KnownFault{"Heard alike", "/reload", "RestlessJourney, 16/144/40 Marusha"},
};

}  // namespace Testing
