#pragma once

#include <cstdint>
#include <string>

namespace Kestrum::Morvask2::Store {

/// The remaining time of an offer, in a suitable unit.
struct RemainingTime {
    int count = 0;
    const char* unitKey = "";
};

/// For a day or more.
RemainingTime RoundedTime(std::int64_t milliseconds);
/// Returns a time such as "01:05:09", rounded up to whole seconds.
std::string ClockText(std::int64_t milliseconds);

}  // namespace Kestrum::Morvask2::Store
