/*
 * Gathers what the shaders of the 3D view share, such as camera, light, fog, shadow cascades and
 * lamps, into one block of uniforms. Lamp positions are stored relative to the eye and the view
 * matrix only rotates, which keeps the numbers small far from the world's origin. The eye must be
 * filled in before SetLocalLight runs, because that reads it back from the block.
 */
#include "engine/render/passes/frame_uniforms.h"

#include <numbers>

namespace Engine {
namespace {

/// Returns how strong a room's lamplight is beside the daylight that comes in. At full strength, both together would
/// overexpose the picture.
float IndoorLampShare(const Lighting& lighting) {
    constexpr float ByDay = 0.3f;
    // Without a sky the lamps keep full strength. With one, the share is 1 while the sun's y is
    // below -0.2 and 0.3 above 0.05; halfway, at -0.075, it is 0.65.
    return lighting.sky ? Lerp(1.0f, ByDay, glm::smoothstep(-0.2f, 0.05f, lighting.toSun.y)) : 1;
}

void SetLocalLight(FrameUniforms& uniforms, std::size_t index, const LocalLight& light, float indoorShare) {
    const LampCone cone = ConeOf(light);
    uniforms.localPosition[index] = Vec4(light.position - Vec3(uniforms.eye), 1 / light.range);
    uniforms.localColor[index] = Vec4(light.color * (light.isIndoors ? indoorShare : 1), cone.offset);
    uniforms.localAxis[index] = Vec4(-light.direction * cone.scale, 0);
}

}  // namespace

FrameUniforms MakeFrameUniforms(const RenderQueue& queue, const QualityLevel& quality, float seconds) {
    constexpr float OffsetTexels = 1.1f;
    const Lighting& lighting = queue.lighting;
    const ShadowCascades& cascades = queue.cascades;
    const bool hasFog = lighting.fogDensity > 0;
    const float indoorLampShare = IndoorLampShare(lighting);
    // A lower render scale makes each rendered pixel cover more: at 0.5 the value doubles.
    const float pixel = queue.view.IsOrthographic() ? 0 : queue.view.MetresPerPixel(1) / quality.renderScale;
    FrameUniforms uniforms{
        .viewProjection = queue.view.Projection() * glm::mat4_cast(glm::conjugate(queue.view.rotation)),
        .shadowFromWorld = cascades.Projection(ShadowCascades::Far),
        .eye{queue.view.position, seconds},
        .toLight{lighting.toLight, lighting.shadowStrength},
        .lightColor{lighting.lightColor, lighting.dazzle},
        .ambientAbove{lighting.ambientAbove, lighting.colorVision},
        .ambientBelow{lighting.ambientBelow, pixel},
        .fogColor{lighting.fogColor, lighting.fogDensity * std::numbers::log2e_v<float>},
        .fogGlow{lighting.fogGlow, hasFog ? 1 / queue.view.lens.farPlane : 0},
        .zenith = lighting.sky ? Vec4(lighting.sky->zenith, lighting.sky->hazeHeight * lighting.sky->hazeHeight)
                               : Vec4(lighting.fogColor, 1),
        .toSun{lighting.toSun, lighting.wetness},
        .nearCascade{cascades.NearFromFar(), 1 / static_cast<float>(quality.shadowSize)},
        .shadowOffsets{cascades.TexelSize(ShadowCascades::Near) * OffsetTexels,
                       cascades.TexelSize(ShadowCascades::Far) * OffsetTexels, indoorLampShare, lighting.bounce},
    };
    const std::span lamps(lighting.localLights);
    // Slots beyond the number of lamps stay zero, since the initializer above leaves them out.
    for (std::size_t index = 0; index < std::min(lamps.size(), RenderQueue::MaxLocalLights); ++index) {
        SetLocalLight(uniforms, index, lamps[index], indoorLampShare);
    }
    // When there are more lamps than slots, the last one gets the flash slot, without cone or
    // indoor share. Those between are left out: with three too many, two are not drawn.
    if (lamps.size() > RenderQueue::MaxLocalLights) {
        const LocalLight& flash = lamps.back();
        uniforms.flashPosition = Vec4(flash.position - queue.view.position, 1 / flash.range);
        uniforms.flashColor = Vec4(flash.color, 0);
    }
    return uniforms;
}

}  // namespace Engine
