/// Trunks, and what they and boughs look like from near by.
#pragma once

#include "content/maps/kit/prop.h"
#include "engine/render/resources.h"

namespace Content::Maps {

inline constexpr Color PlainBark = Color::Hex(0x5F4E3E);

/// The lower part of a trunk: every other corner runs out into a root, and the furrows between them are darker.
struct Trunk {
    static constexpr int Sides = 6;
    static constexpr float Foot = 0.3f;  ///< m up, where the roots begin
    float radius;
    float fork;

    float RadiusAt(float height) const { return radius * Lerp(1.12f, 0.78f, InverseLerp(Foot, fork, height)); }
    /// It leans until its fork.
    Vec3 AsideAt(float height) const { return Vec3(0.5f, 0, 0.3f) * radius * InverseLerp(Foot, fork, height); }
    static float Ridge(Vec3 place) { return std::cos(std::atan2(place.z, place.x) * Sides / 2); }

    Shape Build() const;
    /// Dark scars that reach across a corner.
    Shape Scars(int count) const;
};

/// A thin one does not stop a tank.
Solid SolidTrunk(float radius);
/// Of a trunk, which is open at both ends.
bool IsLid(const Shape::Spot& spot);

/// Which way its cracks run.
enum class Grain { Upright, Level };

/// Gives painted wood its place in the texture of BarkMaterial.
Shape InBark(Shape wood, Grain grain = Grain::Upright);

const MaterialRef& BarkMaterial();

}  // namespace Content::Maps
