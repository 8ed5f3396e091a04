// Scales the 3D view to its target and applies the post effects.

#define PASSED in
#include "composite.glsl"

out vec4 pixel;

uniform sampler2D baseMap;

#ifdef SMOOTH_EDGES
// Blurs along an edge and never across it, which takes the steps out of it. Green stands for brightness. The four
// texels around the place tell the edge's direction: unlike filtered lookups, each is a single read.
vec4 SmoothEdges(vec2 uv) {
    const float Faint = 0.04;     // a contrast that hardly moves the lookups
    const float Stretch = 0.4;
    const float MostReach = 1.2;  // texels
    ivec2 corner = ivec2(min(uv * texels.zw - 0.5, texels.zw - 1.5));
    float rising = texelFetch(baseMap, corner + ivec2(1, 1), 0).g - texelFetch(baseMap, corner, 0).g;
    float falling = texelFetch(baseMap, corner + ivec2(0, 1), 0).g - texelFetch(baseMap, corner + ivec2(1, 0), 0).g;
    vec2 along = vec2(-rising - falling, rising - falling);
    // The nearer an edge is to level or upright, the longer its steps.
    along *= Stretch / (min(abs(along.x), abs(along.y)) + Faint);
    along = clamp(along, -MostReach, MostReach) * texels.xy;
    return 0.5 * (textureLod(baseMap, uv + along, 0.0) + textureLod(baseMap, uv - along, 0.0));
}
#endif

void main() {
#ifdef SMOOTH_EDGES
    vec4 color = SmoothEdges(place);
#else
    vec4 color = textureLod(baseMap, place, 0.0);
#endif
#ifdef BLOOM
    // What is brighter than white spills over its neighbours.
    const float Spread = 0.006;
    vec3 glow = vec3(0.0);
    for (int i = 0; i < 4; ++i) {
        vec2 corner = vec2(i % 2, i / 2) * 2.0 - 1.0;
        glow += max(textureLod(baseMap, place + corner * Spread, 3.5).rgb - 0.9, 0.0);
    }
    color.rgb += glow * 0.22;
#endif
#ifdef GRADED
    float luminance = dot(color.rgb, vec3(0.3, 0.55, 0.15));
    color.rgb = (mix(vec3(luminance), color.rgb, tint.w) - 0.5) * grade.x + 0.5;
    vec3 seed = fract(vec3(floor(gl_FragCoord.xy * 0.5), grade.w * 61.0) * 0.1031);
    seed += dot(seed, seed.zyx + 31.32);
    color.rgb += (fract((seed.x + seed.y) * seed.z) - 0.5) * grade.z;
    color.rgb *= tint.rgb * (1.0 - grade.y * smoothstep(0.25, 1.5, dot(screen, screen)));
#endif
    pixel = vec4(color.rgb / max(color.a, leastAlpha), color.a);
}
