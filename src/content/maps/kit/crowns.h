/// The crowns of trees and bushes: masses of leaves, and the sprays that grow on them.
#pragma once

#include <vector>

#include "content/maps/kit/bark.h"
#include "content/maps/kit/foliage.h"

namespace Content::Maps {

inline constexpr float GoldenAngle = 137.5f;          ///< degrees; steps of it spread things evenly all round
inline constexpr Color AgainstHaze{1.04f, 1, 0.84f};  ///< Haze turns far leaves blue.

/// One mass of leaves: its centre and its radius.
using Clump = Vec4;

struct TreeForm {
    Color leaves;
    Color bark = PlainBark;
    Grain grain = Grain::Upright;
    float trunkRadius = 0.25f;  ///< m
    float fork = 2.2f;          ///< m up, where the boughs part
    int scars = 0;              ///< on the bark
    float stretch = 0.8f;       ///< A clump's height over its width.
    Leaf leaf = Leaf::Broad;
    float rise = 0.5f;       ///< Leaves reach up, or hang below 0.
    float ruffle = 0.42f;    ///< How far sprays turn away from the surface.
    bool isAiry = false;     ///< Light falls through the crown, and its boughs show.
    int sprays = 325;        ///< near by
    float spraySize = 1.3f;  ///< m, near by
    std::vector<Clump> clumps;

    /// Of a clump, over its size.
    float CoreSize() const { return isAiry ? 0.46f : 0.88f; }
    Vec3 RadiiOf(const Clump& clump) const { return Vec3(1, stretch, 1) * clump.w; }
    /// How far a place is from a clump's centre: 1 on its surface.
    float DepthIn(const Clump& clump, Vec3 place) const { return glm::length((place - Vec3(clump)) / RadiiOf(clump)); }
    Bounds CrownBounds() const;
    /// Where the outermost of the clumps ends, seen from the crown's middle.
    Vec3 SurfaceAt(Vec3 way) const;
};

// ---- The solid masses

/// What sprays grow on, `size` times as large as their clumps.
Shape Masses(const TreeForm& form, float size, int sides);
/// What shows between the sprays.
Shape Core(const TreeForm& form, float size, int sides = 6);
/// Warm and light where the sun reaches, cool and dark beneath.
Color LeafColor(Color color, float sunlit);
/// Paints a mass so, from its lower end to its top.
Shape Foliage(Shape shape, Color color);
/// Without facets, which nobody sees from far away. Neighbouring faces then share their vertices.
Shape Softened(Shape shape);

// ---- The sprays

/// Evenly all over the masses, but not where one is within another.
std::vector<Spray> SpraysOn(const TreeForm& form, int count, float size);
/// A few for a crown that is one mass from afar, `size` times as large as those near by. They part it into light and
/// dark.
std::vector<Spray> SpraysAround(const TreeForm& form, const Shape& mass, int count, float size);
/// Moves sprays onto a mass that would bury them, or beside which they would hang in the air.
std::vector<Spray> LaidOn(const Shape& mass, std::vector<Spray> sprays);
/// Lowers what would stand on a crown as a spike.
void KeepBelow(float top, Spray& spray);

// ---- For the finished mesh

/// Is drawn with the leaves, and fades with them before a camera.
Shape AmongLeaves(Shape solid);
/// Has the leaves' material draw the solid part too, which spares a draw call.
MeshData AllOfLeaf(MeshData mesh, Leaf leaf);
/// Lit by `share` like the ground that it lies on or grows from, so that nothing small turns black.
/// Not by a half, or what looks straight down would be left without a normal.
MeshRef LitFromAbove(MeshData mesh, float share);

}  // namespace Content::Maps
