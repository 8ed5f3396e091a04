/*
 * Titles weather entries to suit a map, and turns titles into captions. RefreshValues sets text
 * keys, so its entries need `localised` to be true.
 */
#include "game/base/ui/widgets/horizontal_selector.h"

#include <array>

#include "game/base/localization/localization_system.h"

namespace Kestrum::UI {

void HorizontalSelector::RefreshValues(int map) {
    constexpr std::array Fair = {"w_sunny", "w_partlyCloudy", "w_overcast"};
    constexpr std::array Foul = {"w_rainy", "w_thunder", "w_foggy"};
    constexpr std::array WeatherByMap = {Fair, Fair, Foul};
    // An unknown map leaves the titles as they are. Map 2 gets the foul kinds, so its entry 1
    // becomes "w_thunder".
    if (map < 0 || map >= std::ssize(WeatherByMap)) {
        return;
    }
    for (int entry = 0; entry < std::ssize(Fair); ++entry) {
        SetTitle(entry, WeatherByMap[map][entry]);
    }
}

std::string HorizontalSelector::Caption(const std::string& title) const {
    return localised ? LocalizationSystem::GetLocalisedValue(title) : title;
}

}  // namespace Kestrum::UI
