/// For this module's source files only.
#pragma once

#include <vector>

#include "engine/navigation/navigation.h"
#include "engine/navigation/navigation_data.h"

namespace Engine {

/// One App's use of a shared mesh: which it is, and the working space of its agents' searches.
struct NavigationWorld {
    Ref<NavigationSurface> surface;
    dtNavMeshQuery search;
    std::vector<dtPolyRef> way;
    std::vector<NavigationAgent*> agents;  ///< The live ones.
};

}  // namespace Engine
