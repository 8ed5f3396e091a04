#pragma once

#include <cstdint>

namespace Online {

/// Tells which packet numbers of an unreliable stream are new. Numbers start at 1, and one far behind the newest counts
/// as seen.
class ReplayWindow {
public:
    bool IsFresh(std::uint64_t number) const {
        if (number > newest) {
            return true;
        }
        const std::uint64_t age = newest - number;
        return age < Reach && ((recent >> age) & 1) == 0;
    }

    void Remember(std::uint64_t number) {
        if (number > newest) {
            const std::uint64_t advance = number - newest;
            recent = advance < Reach ? recent << advance : 0;
            newest = number;
        }
        recent |= std::uint64_t{1} << (newest - number);
    }

private:
    static constexpr std::uint64_t Reach = 64;

    std::uint64_t newest = 0;
    std::uint64_t recent = 1;  ///< bit n: `newest - n` was seen
};

}  // namespace Online
