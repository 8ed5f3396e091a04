/// The crowns of trees and bushes: masses of leaves, and the sprays that grow on them.
#pragma once

#include <vector>

#include "content/maps/kit/bark.h"
#include "content/maps/kit/foliage.h"

namespace Content::Maps {

inline constexpr float GoldenAngle = 137.5f;          ///< degrees; steps of this angle spread things evenly all round
inline constexpr Color AgainstHaze{1.04f, 1, 0.84f};  ///< Makes up for the haze, which turns far leaves blue.

/// One mass of leaves: its centre and its radius.
using Clump = Vec4;

struct TreeForm {
    Color leaves;
    Color bark = PlainBark;
    Grain grain = Grain::Upright;
    float trunkRadius = 0.25f;  ///< m
    float fork = 2.2f;          ///< height above the ground where the boughs part (m)
    int scars = 0;              ///< on the bark
    float stretch = 0.8f;       ///< ratio of a clump's height to its width
    Leaf leaf = Leaf::Broad;
    float rise = 0.5f;       ///< How far leaves point upward. Below 0 they hang.
    float ruffle = 0.42f;    ///< How far sprays deviate at random from the slope of the surface.
    bool isAiry = false;     ///< Light falls through the crown, and its boughs show.
    int sprays = 325;        ///< near by
    float spraySize = 1.3f;  ///< m, near by
    std::vector<Clump> clumps;

    /// Size of a clump's solid core, as a share of the clump.
    float CoreSize() const { return isAiry ? 0.46f : 0.88f; }
    Vec3 RadiiOf(const Clump& clump) const { return Vec3(1, stretch, 1) * clump.w; }
    /// How far a place is from a clump's centre, as a share of the clump's radius.
    float DepthIn(const Clump& clump, Vec3 place) const { return glm::length((place - Vec3(clump)) / RadiiOf(clump)); }
    Bounds CrownBounds() const;
    /// The point of the crown's surface that lies in the direction `way` from its middle.
    Vec3 SurfaceAt(Vec3 way) const;
};

// ---- The solid masses

/// The solid masses on which sprays grow: one for each clump, and `size` times as large.
Shape Masses(const TreeForm& form, float size, int sides);
/// The solid masses, painted in the colours that show between the sprays.
Shape Core(const TreeForm& form, float size, int sides = 6);
/// Tints leaves: warm and light where the sun reaches, cool and dark below.
Color LeafColor(Color color, float sunlit);
/// Paints a mass with LeafColor, darkest at its lower end.
Shape Foliage(Shape shape, Color color);
/// Smooths the shading of a shape that is seen from far away, so that neighbouring faces share their vertices.
Shape Softened(Shape shape);

// ---- The sprays

/// Spreads sprays evenly over all masses, except where one mass lies inside another.
std::vector<Spray> SpraysOn(const TreeForm& form, int count, float size);
/// Spreads a few sprays over `mass`, the simple form of a crown for views from afar, to make its shade less even.
/// `size` is a factor on the sprays' usual size.
std::vector<Spray> SpraysAround(const TreeForm& form, const Shape& mass, int count, float size);
/// Moves sprays to the surface of a mass, so that none is buried in it or hangs in the air beside it.
std::vector<Spray> LaidOn(const Shape& mass, std::vector<Spray> sprays);
/// Lowers a spray that would stick out above `top` like a spike.
void KeepBelow(float top, Spray& spray);

// ---- For the finished mesh

/// Gives a solid part the leaves' material, so that it fades like the leaves in front of a camera.
Shape InLeafMaterial(Shape solid);
/// Gives the whole mesh the leaves' material, which saves a draw call.
MeshData AllInLeafMaterial(MeshData mesh, Leaf leaf);
/// Turns normals upward by `share`. Small things are then lit like the ground below them, and none turns black. `share`
/// must not be 0.5, which would reduce a downward normal to zero.
MeshRef LitFromAbove(MeshData mesh, float share);

}  // namespace Content::Maps
