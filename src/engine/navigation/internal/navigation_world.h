#pragma once

#include <vector>

#include "engine/navigation/internal/navigation_data.h"
#include "engine/navigation/navigation.h"

namespace Engine {

/// What one App needs to use a shared mesh: the component that holds the mesh, the agents, and the memory for their
/// searches.
struct NavigationWorld {
    Ref<NavigationSurface> surface;
    dtNavMeshQuery search;
    std::vector<dtPolyRef> way;
    std::vector<NavigationAgent*> agents;  ///< The live ones.
};

}  // namespace Engine
