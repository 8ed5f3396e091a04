// Particles, trails and decals. They arrive in world space, lit, with their colour multiplied by their opacity.
#include "frame.glsl"

layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in float rise;    // 0 on the ground, and 1 where the sprite no longer fades into it

out vec2 spriteUv;
out vec4 spriteColor;
out float spriteRise;

void main() {
    vec3 ray = position - eye.xyz;
    float range = max(length(ray), 1e-3);
    spriteUv = uv;
    spriteRise = rise;
    spriteColor = vec4(mix(color.rgb, HazeColor(ray / range) * color.a, FogAmount(range, ray.y)), color.a);
    gl_Position = viewProjection * vec4(ray, 1.0);
}
