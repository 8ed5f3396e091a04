#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/mesh/shape.h"
#include "game/framework/engine.h"

namespace Engine {
class MeshRenderer;
}

namespace Content {

struct DetailPlan {
    float distantFrom = 0;  ///< m from which the cheap form is drawn; 0 for none
    float distantCell = 0;  ///< m, the size of the details that the cheap form loses
    /// Finishes either form; by default Shape::ToMesh.
    MeshData (*toMesh)(const Shape&) = nullptr;
};

/// Gives a renderer a shape that is built when some renderer first needs it, and then shared under `key` by the whole
/// process. So models may hold many hidden variants, and a game that draws nothing builds none.
void DeferMesh(MeshRenderer& renderer, std::string key, const DetailPlan& plan, std::function<Shape()> build);

}  // namespace Content
