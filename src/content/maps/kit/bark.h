/// Tree trunks, and the texture of bark for trunks and boughs.
#pragma once

#include "content/maps/kit/prop.h"
#include "engine/render/resources.h"

namespace Content::Maps {

inline constexpr Color PlainBark = Color::Hex(0x5F4E3E);

/// The lower part of a trunk with six corners. Every other corner widens into a root, and the furrows between the roots
/// are darker.
struct Trunk {
    static constexpr int Sides = 6;
    static constexpr float Foot = 0.3f;  ///< height above the ground where the roots begin (m)
    float radius;
    float fork;

    float RadiusAt(float height) const { return radius * Lerp(1.12f, 0.78f, InverseLerp(Foot, fork, height)); }
    /// How far the trunk leans sideways at a height.
    Vec3 AsideAt(float height) const { return Vec3(0.5f, 0, 0.3f) * radius * InverseLerp(Foot, fork, height); }
    static float Ridge(Vec3 place) { return std::cos(std::atan2(place.z, place.x) * Sides / 2); }

    Shape Build() const;
    /// Dark scars in the bark, each across a corner of the trunk.
    Shape Scars(int count) const;
};

/// A trunk's collider. Tanks run over thin trunks.
Solid SolidTrunk(float radius);
/// Whether a face closes an end of a trunk. Such faces are removed, because nobody sees them.
bool IsLid(const Shape::Spot& spot);

/// Which way the cracks in the bark run.
enum class Grain { Upright, Level };

/// Lays the texture of BarkMaterial on painted wood.
Shape InBark(Shape wood, Grain grain = Grain::Upright);

const MaterialRef& BarkMaterial();

}  // namespace Content::Maps
