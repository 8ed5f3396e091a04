// What every shader of the 3D view knows about the frame. Mirrors FrameUniforms in frame_uniforms.h.
// Light is linear and already exposed; fog and sky are display colours, mixed in after tone mapping.
#include "air.glsl"

const int MaxLocalLights = 4;

layout(std140) uniform Frame {
    mat4 viewProjection;    // for places relative to the eye: with those of the world, depth would be centimetres off
    mat4 shadowFromWorld;   // into the far cascade, -1..1
    vec4 eye;               // w: seconds
    vec4 toLight;           // w: shadow strength
    vec4 lightColor;        // w: how much darker rooms look to an eye that is used to the sun
    vec4 ambientAbove;      // w: how much colour the eye sees by this light
    vec4 ambientBelow;      // w: width of a pixel at a distance of 1 m, in m
    vec4 fogColor;          // w: density, halvings per metre
    vec4 fogGlow;           // added toward the sun; w: 1 / far plane
    vec4 zenith;            // w: the haze's height, squared
    vec4 toSun;             // w: how wet it is
    vec4 nearCascade;       // xy: offset and z: scale from the far cascade; w: height of a texel of the shadow map
    vec4 shadowOffsets;     // metres along the normal in the x: near and y: far cascade;
                            // z: how much of a room's lamplight shows beside daylight;
                            // w: what sunlit ground adds to the ambients on the shady side of things, as a share of them
    vec4 localPosition[MaxLocalLights];   // from the eye; w: 1 / range
    vec4 localColor[MaxLocalLights];      // w: cone offset
    vec4 localAxis[MaxLocalLights];       // scaled so that dot + offset is the cone's falloff
    vec4 flashPosition;                   // like localPosition, for one more light that shines all round
    vec4 flashColor;
};

vec3 HazeColor(vec3 ray) {
    return HazeColor(ray, toSun.xyz, fogColor.rgb, fogGlow.rgb, zenith);
}

// Exponential fog. It thins with height, so that a skyline stands above it, and becomes opaque toward the far plane.
float FogAmount(float range, float rise) {
    const float ThinningPerMetre = 0.008;
    float fog = 1.0 - exp2(-fogColor.w * range / (1.0 + max(rise, 0.0) * ThinningPerMetre));
    return max(fog, Saturate(range * fogGlow.w * 5.0 - 4.0));
}
