#pragma once

#include <optional>
#include <vector>

#include "engine/core/color.h"
#include "engine/core/math.h"

namespace Engine {

inline Vec4 Channels(Color color) {
    return {color.r, color.g, color.b, color.a};
}

/// A colour as linear light. Squaring is close enough to sRGB, and is what the shaders can afford.
inline Vec3 LightOf(Color color) {
    return Vec3(Channels(color) * Channels(color));
}

/// What the sky shader draws. Colours are as shown on the screen.
struct SkyAppearance {
    Vec3 zenith{0};
    float hazeHeight = 0.2f;  ///< sine of the elevation at which haze and zenith colour are mixed evenly
    Vec3 sunColor{0};
    Vec3 toMoon{0, 1, 0};
    float moon = 0;   ///< brightness
    float stars = 0;  ///< brightness
    Vec3 cloudLit{1};
    Vec3 cloudShade{0.7f};
    float cloudOpacity = 1;
    float cloudScale = 1;      ///< number of noise repeats across the layer
    float cloudThreshold = 1;  ///< noise above this is cloud
    float cloudSharpness = 4;
};

/// A point or spot light.
struct LocalLight {
    const void* lamp = nullptr;  ///< Identifies the light from frame to frame.
    Vec3 position{0};
    Vec3 color{1};
    float range = 10;  ///< m
    Vec3 direction{0, 0, 1};
    float coneAngle = 360;  ///< degrees from edge to edge
    float coneCore = 0.5f;  ///< See Light.
    bool isFlash = false;
    bool isIndoors = false;
};

/// The brightness of a lamp by direction: `scale` times the cosine of the angle from its axis, plus `offset`, all
/// squared.
struct LampCone {
    float scale = 0;
    float offset = 1;
};
LampCone ConeOf(const LocalLight& light);

/// A room whose lamps are on. They light only what is inside, because the room's own meshes, such as the walls, already
/// show the lamplight.
struct LitRoom {
    Pose middle;
    Vec3 halfSize{0};
};

/// How the finished picture is changed.
struct Grading {
    float exposure = 1;    ///< times all light
    float saturation = 1;  ///< 0 is grey
    float contrast = 1;
    Vec3 tint{1};
    float vignette = 0;  ///< 0..1, how dark the corners are
    float grain = 0;     ///< 0..1
    float thermal = 0;   ///< 0..1, how much heat shows in place of light

    bool operator==(const Grading&) const = default;
};

/// Returns how bright a colour looks, by the same formula as the shaders.
inline float Luminance(Vec3 color) {
    return glm::dot(color, Vec3(0.3f, 0.55f, 0.15f));
}

/// All the light of one view, gathered from its components. Light is linear; fog is as shown on the screen. The
/// defaults are a studio's: a warm key light from the upper left front of a model that faces +z.
struct Lighting {
    Vec3 toLight = glm::normalize(Vec3(0.5f, 0.75f, 0.55f));
    Vec3 lightColor{1.5f, 1.38f, 1.2f};
    float shadowStrength = 1;
    bool hasOwnLight = false;  ///< A directional Light has set the three fields above. The sky then leaves them alone.
    Vec3 ambientAbove{0.46f, 0.52f, 0.64f};
    Vec3 ambientBelow{0.26f, 0.23f, 0.2f};
    float bounce = 0;       ///< light that sunlit ground reflects into the shade, as a fraction of the ambient light
    float colorVision = 1;  ///< Below 1, lit surfaces lose their colour, as by moonlight.

    Vec3 fogColor{0.7f, 0.76f, 0.82f};
    Vec3 fogGlow{0};       ///< added toward the sun
    float fogDensity = 0;  ///< per metre
    Vec3 toSun{0, 1, 0};
    float wetness = 0;  ///< 0..1, how wet surfaces are that face the sky
    float dazzle = 0;   ///< 0..1, how much darker rooms look to an eye that is used to the sun

    std::optional<SkyAppearance> sky;
    std::vector<LocalLight> localLights;
    std::vector<LitRoom> litRooms;
    Grading grading;
};

}  // namespace Engine
