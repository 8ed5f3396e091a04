/// Leaves: flat sprays of them, a triangle each, that grow all over the solid masses of a crown.
#pragma once

#include <vector>

#include "engine/mesh/shape.h"
#include "engine/render/resources.h"
#include "game/base/framework/engine.h"

namespace Content::Maps {

enum class Leaf { Broad, Slender, Needle, Reed };

struct Spray {
    Vec3 center;
    Vec3 facing;     ///< It shows from this side alone.
    Vec3 tip;        ///< The way that it grows.
    Vec3 light;      ///< Its normal in the light, which is that of its mass: by their own, half of all would be black.
    float size = 1;  ///< m from root to tip
    Color root;
    Color end;
    float breadth = 1.1f;  ///< of its root, over its size
};

/// The solid parts, and the sprays as a second section for LeafMaterial. What the solid has of material 1 goes with
/// them.
MeshRef InLeaf(const Shape& solid, const std::vector<Spray>& sprays, Leaf leaf);

/// A mesh of triangles that each end in a tip at their top, with the picture of a whole fir in place of each, for
/// LeafMaterial.
MeshRef PaintedFirs(Shape shape);

/// A mass of leaves that the sun shines through in places.
struct Shade {
    Vec3 center;
    Vec3 radii;
};

/// What casts the shadow of a crown: in each mass, ragged discs that cross in its middle, so that they darken no leaves
/// on its sunny side. The solid parts go with them, all in the second section, for ShadeMaterial.
MeshRef ShadeMesh(const Shape& solid, const std::vector<Shade>& masses);

const MaterialRef& LeafMaterial();
const MaterialRef& ShadeMaterial();
/// UVs at which that leaf has no hole.
Vec2 OpaqueSpot(Leaf leaf);

}  // namespace Content::Maps
