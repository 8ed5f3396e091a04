#pragma once

#include "engine/core/color.h"
#include "engine/render/lighting.h"
#include "engine/render/visual.h"

namespace Engine {

/// Shines along its entity's +z. A view has one directional light, which alone casts shadows, the four point or spot
/// lights that matter most to it, and one flash besides. A scene with no Sky and no light of its own is lit like a
/// studio.
class Light final : public Visual {
public:
    enum class Kind { Directional, Point, Spot };

    explicit Light(Kind kind = Kind::Point, Color color = Colors::White, float intensity = 1, float range = 10)
        : kind(kind), color(color), intensity(intensity), range(range) {}

    void Illuminate(Lighting& lighting) const override;

    Kind kind;
    Color color;
    float intensity;           ///< The noon sun is 1.2; a muzzle flash about 6 at its centre.
    float range;               ///< distance at which a point or spot light has faded to nothing (m)
    float coneAngle = 50;      ///< from edge to edge of a spot light (degrees)
    float coneCore = 0.5f;     ///< fraction of the cone that is as bright as its middle
    float shadowStrength = 1;  ///< how dark a directional light's shadows are, 0..1; at 0 none are drawn
    bool isFlash = false;      ///< Shines all round. Never replaces a steady light nearby, which would flicker.
    bool isIndoors = false;    ///< Dimmed by day, when daylight fills the room.
};

/// The lamplight of rooms, which falls on everybody and everything inside.
class RoomLamps final : public Visual {
public:
    explicit RoomLamps(std::vector<LitRoom> rooms) : rooms(std::move(rooms)) {}

    void Illuminate(Lighting& lighting) const override;

    std::vector<LitRoom> rooms;
};

/// Ambient light and fog for a scene without a Sky.
class Ambience final : public Visual {
public:
    void Illuminate(Lighting& lighting) const override;

    Color above{0.68f, 0.72f, 0.8f};  ///< Light on surfaces that face up.
    Color below{0.5f, 0.48f, 0.45f};
    Color fogColor{0.7f, 0.76f, 0.82f};
    float fogDensity = 0;  ///< per metre
};

/// A named change to the whole picture, faded in and out by its weight.
class PostEffect final : public Visual {
public:
    PostEffect(std::string name, const Grading& grading, float weight = 1)
        : name(std::move(name)), grading(grading), weight(weight) {}

    void Illuminate(Lighting& lighting) const override;

    std::string name;
    Grading grading;
    float weight;  ///< 0..1
};

/// `entity.Add<PostEffect>("Night vision", Gradings::NightVision, 0)`
namespace Gradings {
inline constexpr Grading NightVision{
    .exposure = 4.5f, .saturation = 0, .contrast = 1.2f, .tint{0.55f, 1.1f, 0.56f}, .vignette = 0.8f, .grain = 0.08f};
/// White is hot; see MaterialProperty::Heat.
inline constexpr Grading Thermal{.saturation = 0, .contrast = 1.15f, .vignette = 0.45f, .grain = 0.04f, .thermal = 1};
}  // namespace Gradings

}  // namespace Engine
