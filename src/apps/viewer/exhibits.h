#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/entity.h"

namespace Viewer {

/// Something that the viewer can show.
struct Exhibit {
    enum class Kind { Model, Clip, Screen };

    std::string name;
    Kind kind;
    std::function<void(Engine::Entity& root)> build;
    std::string state;  ///< The animator state that a clip plays.
};

std::vector<Exhibit> AllExhibits();

}  // namespace Viewer
