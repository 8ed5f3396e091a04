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

    /// What the next scene has to make of the chosen region.
    struct Doubts {
        bool isSilent = false;     ///< Its relay does not answer: sign-in waits for another choice.
        bool wasReplaced = false;  ///< It has no relay, and the player does not know yet that another took its place.
    };
    static Doubts& GetDoubts();

    /// The localisation key of any region's name.
    static std::string_view NameKey(int index);
};

}  // namespace Kestrum::Morvask2
