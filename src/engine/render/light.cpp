/*
 * Writes the light, fog and grading of scene components into the Lighting of one view. Single
 * fields are overwritten, so the last component to run decides them, while local lights and lit
 * rooms add up and gradings blend. ConeOf later turns a local light's angles into the two numbers
 * of a LampCone.
 */
#include "engine/render/light.h"

#include "engine/scene/entity.h"

namespace Engine {

void Light::Illuminate(Lighting& lighting) const {
    constexpr float AllRound = 360;
    const Entity& entity = GetEntity();
    const Vec3 light = LightOf(color) * intensity;
    if (kind == Kind::Directional) {
        lighting.toLight = -entity.Forward();
        lighting.lightColor = light;
        lighting.shadowStrength = shadowStrength;
        lighting.hasOwnLight = true;
    } else if (intensity > 0 && range > 0) {
        lighting.localLights.push_back({this, entity.Position(), light, range, entity.Forward(),
                                        kind == Kind::Spot ? coneAngle : AllRound, coneCore, isFlash, isIndoors});
    }
}

LampCone ConeOf(const LocalLight& light) {
    if (light.coneAngle >= 360) {
        return {};
    }
    const float edge = std::cos(Radians(light.coneAngle / 2));
    // At the core's rim the result is 1, at the cone's edge 0. A 120 degree cone with core 0 has
    // the cosines 1 and 0.5, which gives scale 2 and offset -1. The lower limit prevents a
    // division by zero when the core fills the cone.
    const float scale = 1 / std::max(std::cos(Radians(light.coneAngle / 2 * light.coneCore)) - edge, 1e-4f);
    return {scale, -edge * scale};
}

void RoomLamps::Illuminate(Lighting& lighting) const {
    lighting.litRooms.insert(lighting.litRooms.end(), rooms.begin(), rooms.end());
}

void Ambience::Illuminate(Lighting& lighting) const {
    lighting.ambientAbove = LightOf(above);
    lighting.ambientBelow = LightOf(below);
    lighting.fogColor = Vec3(Channels(fogColor));
    lighting.fogDensity = fogDensity;
}

void PostEffect::Illuminate(Lighting& lighting) const {
    if (weight <= 0) {
        return;
    }
    Grading& mixed = lighting.grading;
    for (const auto value : {&Grading::exposure, &Grading::saturation, &Grading::contrast, &Grading::vignette,
                             &Grading::grain, &Grading::thermal}) {
        // Starts from what earlier effects left, so their order matters. At weight 0.5, an
        // exposure of 1 mixed with 4.5 becomes 2.75.
        mixed.*value = Lerp(mixed.*value, grading.*value, weight);
    }
    mixed.tint = Lerp(mixed.tint, grading.tint, weight);
}

}  // namespace Engine
