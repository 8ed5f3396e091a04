/// Leaves: flat, triangular sprays that grow all over the solid masses of a crown.
#pragma once

#include <vector>

#include "engine/mesh/shape.h"
#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content::Maps {

enum class Leaf { Broad, Slender, Needle, Reed };

struct Spray {
    Vec3 center;
    Vec3 facing;  ///< The spray is visible only from this side.
    Vec3 tip;     ///< The direction in which the spray grows.
    /// Normal for lighting, which is that of the mass below the spray. Lit by their own normals, half of all sprays
    /// would be black.
    Vec3 light;
    float size = 1;  ///< m from root to tip
    Color root;
    Color end;
    float breadth = 1.1f;  ///< width of the spray's root, as a share of `size`
};

/// Joins solid parts and sprays in a mesh. Its second section, for LeafMaterial, holds the sprays and the solid faces
/// of material 1.
MeshRef WithSprays(const Shape& solid, const std::vector<Spray>& sprays, Leaf leaf);

/// Shows each triangle of a shape as the picture of a whole fir, with its top at the highest corner. For LeafMaterial.
MeshRef PaintedFirs(Shape shape);

/// A mass of leaves that the sun shines through in places.
struct Shade {
    Vec3 center;
    Vec3 radii;
};

/// Makes a crown's shadow caster: ragged discs that cross in the middle of each mass, where they cast no shadow on its
/// sunny side. All faces are in the mesh's second section, for ShadeMaterial.
MeshRef ShadeMesh(const Shape& solid, const std::vector<Shade>& masses);

const MaterialRef& LeafMaterial();
const MaterialRef& ShadeMaterial();
/// UVs of an opaque spot in the texture of `leaf`.
Vec2 OpaqueSpot(Leaf leaf);

}  // namespace Content::Maps
