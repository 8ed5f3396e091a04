#pragma once

#include <cstdint>
#include <string>

namespace Kestrum::Morvask2::Store {

/// How long a sale still runs, in the unit that suits it.
struct RemainingTime {
    int count = 0;
    const char* unitKey = "";
};

/// For a day or more.
RemainingTime RoundedTime(std::int64_t milliseconds);
/// "01:05:09", which shows zero only when no millisecond is left.
std::string ClockText(std::int64_t milliseconds);

}  // namespace Kestrum::Morvask2::Store
