#pragma once

#include <string>

#include "content/clips/skeleton.h"
#include "content/models/deferred_mesh.h"
#include "engine/render/resources.h"

/// What turns the wardrobe's shapes into renderers, for soldiers and enemies alike.
namespace Content {

/// Cloth in a camouflage. Plain vertex colours show through it: unchanged where uv is 0, and elsewhere with the wear of
/// old cloth, which repeats every WearTileSize.
MaterialRef ClothMaterial(const std::string& camouflage);
inline constexpr float WearTileSize = 0.5f;  ///< m

/// Lays the camouflage over the shape.
Shape Printed(Shape shape);

/// The mesh with the human skeleton's bind poses.
MeshData OnSkeleton(MeshData mesh);

/// For anything that a figure wears.
DetailPlan WornDetail();

}  // namespace Content
