/*
 * Gives map tests their lists of parameters and a readable name for each case.
 */
#pragma once

#include <gtest/gtest.h>

#include "content/maps/maps.h"

namespace Testing {

inline std::string NameOf(Content::Maps::MapId map) {
    // The id is the index, so the order must follow MapId's values; `at` throws for an id beyond
    // the last name.
    constexpr std::array Names = {"marusha", "orlava", "selmin", "depot"};
    return Names.at(static_cast<std::size_t>(map));
}

inline std::string NameOfCase(const ::testing::TestParamInfo<Content::Maps::MapId>& info) {
    return NameOf(info.param);
}

inline const auto CooperativeMaps =
    ::testing::Values(Content::Maps::MapId::Marusha, Content::Maps::MapId::Orlava, Content::Maps::MapId::PortSelmin);
inline const auto AllMaps = ::testing::Values(Content::Maps::MapId::Marusha, Content::Maps::MapId::Orlava,
                                              Content::Maps::MapId::PortSelmin, Content::Maps::MapId::KarstDepot);

}  // namespace Testing
