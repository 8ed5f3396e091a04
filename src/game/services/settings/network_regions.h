#pragma once

#include <string>
#include <string_view>

namespace Kestrum::Morvask2 {

/// The region whose relay the player uses. He only meets players of the same region. An unknown index stands for
/// Europe.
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
    /// Only the settings call this. The region takes effect with the next connection.
    static void SetRegion(int index);

    /// The relay's code for the region.
    static std::string GetRegionToke();
    /// The index of the region with that code, or -1.
    static int IndexOf(std::string_view token);
    /// The region's name in the player's language.
    static std::string GetRegionString();
    /// The location where the region's server functions run.
    static std::string GetFunctionRegion();

    /// Problems with the chosen region that the next scene must tell the player about.
    struct Problems {
        bool isUnreachable = false;  ///< The relay does not answer. The sign-in waits for another choice.
        bool wasReplaced = false;    ///< The region has no relay, so another one was chosen for the player.
    };
    static Problems& GetProblems();

    /// The localisation key of any region's name.
    static std::string_view NameKey(int index);
};

}  // namespace Kestrum::Morvask2
