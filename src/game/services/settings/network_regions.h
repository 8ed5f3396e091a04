#pragma once

#include <string>
#include <string_view>

namespace Kestrum::Morvask2 {

/// The region in which the player meets others. An index outside the table plays in Europe.
class NetworkRegions {
public:
    enum class Region {
        none = -1,
        asia,
        australia,
        canada_east,
        europe,
        india,
        japan,
        russia,
        russia_east,
        south_africa,
        south_america,
        south_korea,
        turkey,
        usa_east,
        usa_west
    };
    static constexpr int RegionCount = 14;

    /// -1 until the settings are loaded.
    static int GetRegion();
    /// For the settings. It takes effect at the next connection.
    static void SetRegion(int index);

    /// The relay's code for the region.
    static std::string GetRegionToke();
    /// The index of the region with that code, or -1.
    static int IndexOf(std::string_view token);
    /// Its name in the player's language.
    static std::string GetRegionString();
    /// Where its server functions are called.
    static std::string GetFunctionRegion();

    /// The localisation key of any region's name.
    static std::string_view NameKey(int index);
};

}  // namespace Kestrum::Morvask2
