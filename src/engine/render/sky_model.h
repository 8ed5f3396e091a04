#pragma once

#include "engine/render/lighting.h"

namespace Engine {

/// The cloud layer. The defaults are a fair day; an overcast one has coverage 0.9, attenuation 0.7, brightness 0.8.
struct Clouds {
    float size = 1;            ///< 0.5..3, larger clouds
    float opacity = 1;         ///< 0..1
    float coverage = 0.35f;    ///< 0 clear .. 1 closed; above one half it dims the sun and softens shadows
    float sharpness = 0.5f;    ///< 0 wispy .. 1 crisp
    float coloring = 1;        ///< 0 grey .. 1 takes the hour's colours
    float attenuation = 0.4f;  ///< 0..1, how dark the thick parts are
    float brightness = 1;      ///< 0.4 storm .. 1.2
};

/// The air. The defaults are a clear day.
struct Atmosphere {
    float contrast = 1;    ///< 0.5 washed out .. 2 deep blue down to the horizon
    float fogginess = 0;   ///< 0..1, greys the sky and weakens the sun
    float brightness = 1;  ///< 0.5 storm .. 1.2
};

/// The sun rises in the east (+x) at 5:00, stands in the south at 12:30 and sets at 20:00.
Vec3 SunDirectionAt(float hour);

/// Sun or moon, ambient light, fog colours and the look of the sky for an hour and a weather. Fog density is left at 0.
Lighting SkyLightingAt(float hour, const Clouds& clouds, const Atmosphere& atmosphere);

}  // namespace Engine
