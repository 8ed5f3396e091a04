#pragma once

#include <array>

#include "engine/render/render_queue.h"

namespace Engine {

/// Which texture unit each sampler of the 3D view reads.
namespace TextureUnit {
inline constexpr int Base = 0;
inline constexpr int Second = 1;
inline constexpr int Third = 2;
inline constexpr int Noise = 3;
inline constexpr int Shadow = 4;
inline constexpr int Bones = 5;
}  // namespace TextureUnit

/// The block `Frame` of data/shaders/frame.glsl, which tells what the spare components hold.
struct FrameUniforms {
    Mat4 viewProjection;
    Mat4 shadowFromWorld;
    Vec4 eye;
    Vec4 toLight;
    Vec4 lightColor;
    Vec4 ambientAbove;
    Vec4 ambientBelow;
    Vec4 fogColor;
    Vec4 fogGlow;
    Vec4 zenith;
    Vec4 toSun;
    Vec4 nearCascade;
    Vec4 shadowOffsets;
    std::array<Vec4, RenderQueue::MaxLocalLights> localPosition;
    std::array<Vec4, RenderQueue::MaxLocalLights> localColor;
    std::array<Vec4, RenderQueue::MaxLocalLights> localAxis;
    Vec4 flashPosition;
    Vec4 flashColor;
};

FrameUniforms MakeFrameUniforms(const RenderQueue& queue, const QualityLevel& quality, float seconds);

}  // namespace Engine
