/*
 * Returns the first index at which the running sum of the chances reaches the rolled mark.
 */
#include "game/match/mode/weighted_draw.h"

#include <numeric>

namespace Kestrum::Morvask2 {

int PickWeighted(std::span<const float> chances, double roll) {
    // Chances 1 and 3 with roll 0.5 give mark 2, so index 1.
    const double mark = roll * std::accumulate(chances.begin(), chances.end(), 0.0);
    double sum = 0;
    for (int index = 0; index < std::ssize(chances); ++index) {
        sum += chances[index];
        if (sum >= mark) {
            return index;
        }
    }
    return 0;
}

}  // namespace Kestrum::Morvask2
