#pragma once

#include <vector>

#include "engine/navigation/internal/navigation_data.h"
#include "engine/navigation/navigation.h"

namespace Engine {

/// One App's use of a shared mesh: which it is, and the working space of its agents' searches.
struct NavigationWorld {
    Ref<NavigationSurface> surface;
    dtNavMeshQuery search;
    std::vector<dtPolyRef> way;
    std::vector<NavigationAgent*> agents;  ///< The live ones.
};

}  // namespace Engine
