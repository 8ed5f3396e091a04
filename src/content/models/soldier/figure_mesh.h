#pragma once

#include <string>

#include "content/clips/skeleton.h"
#include "content/models/deferred_mesh.h"
#include "engine/render/resources.h"

/// Turns the wardrobe's shapes into renderers, for soldiers and enemies alike.
namespace Content {

/// The material of cloth in a camouflage. Surfaces in a plain colour show the wear of old cloth instead, which repeats
/// every WearTileSize. With a uv of 0 they look new.
MaterialRef ClothMaterial(const std::string& camouflage);
inline constexpr float WearTileSize = 0.5f;  ///< m

/// Lays the camouflage over the shape.
Shape Printed(Shape shape);

/// The mesh with the human skeleton's bind poses.
MeshData OnSkeleton(MeshData mesh);

/// How to simplify anything that a figure wears.
DetailPlan WornDetail();

}  // namespace Content
