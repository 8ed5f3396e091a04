// Scales the 3D view to its target and applies the post effects.

#define PASSED in
#include "composite.glsl"

out vec4 pixel;

uniform sampler2D baseMap;

#if defined(SMOOTH_EDGES) || defined(STRAIGHT_EDGES)
// Takes the steps out of an edge by blurring along it, and never across. Green stands for brightness. The four texels
// around the place tell the edge's direction: unlike filtered lookups, each is a single read.
vec4 SmoothEdges(vec2 uv) {
    const float Faint = 0.04;     // contrast below which hardly anything is blurred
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

#ifdef STRAIGHT_EDGES
float Brightness(ivec2 texel) {
    return texelFetch(baseMap, clamp(texel, ivec2(0), ivec2(texels.zw) - 1), 0).g;
}

// Puts each edge where it would run without steps. Green stands for brightness. Between two steps an edge follows a
// border between texels, and it turns to one side at each end. So the true edge crosses that border halfway, and lies
// half a texel off at the ends.
vec4 StraightEdges(vec2 uv) {
    const float Faint = 0.04;      // a contrast that is no edge
    const float MostReach = 20.0;  // texels to each side
    const float End = 0.25;        // change of brightness that marks an end, as a share of the contrast
    vec2 spot = uv * texels.zw;
    ivec2 texel = ivec2(spot);
    float here = Brightness(texel);
    vec4 sides = vec4(Brightness(texel - ivec2(1, 0)), Brightness(texel + ivec2(1, 0)),
                      Brightness(texel - ivec2(0, 1)), Brightness(texel + ivec2(0, 1)));
    vec4 corners = vec4(Brightness(texel + ivec2(-1, -1)), Brightness(texel + ivec2(1, -1)),
                        Brightness(texel + ivec2(-1, 1)), Brightness(texel + ivec2(1, 1)));
    float upright = 2.0 * abs(sides.x + sides.y - 2.0 * here) + abs(corners.x + corners.y - 2.0 * sides.z) +
                    abs(corners.z + corners.w - 2.0 * sides.w);
    float level = 2.0 * abs(sides.z + sides.w - 2.0 * here) + abs(corners.x + corners.z - 2.0 * sides.x) +
                  abs(corners.y + corners.w - 2.0 * sides.y);
    vec2 along = level >= upright ? vec2(1.0, 0.0) : vec2(0.0, 1.0);
    vec2 contrasts = here - (level >= upright ? sides.zw : sides.xy);
    bool isAfter = abs(contrasts.y) > abs(contrasts.x);
    float contrast = isAfter ? contrasts.y : contrasts.x;
    vec2 across = (isAfter ? 1.0 : -1.0) * along.yx;
    vec2 centre = vec2(texel) + 0.5;
    vec2 border = centre + 0.5 * across;
    float middle = here - 0.5 * contrast;
    // Both sides of a line as thin as a texel have the same brightness, which hides where it ends.
    const float Thin = 0.3;  // contrast on the line's other side, as a share of this side's
    float beyond = Brightness(texel + 2 * ivec2(across)) - here + contrast;
    bool isThin = max(contrasts.x * contrasts.y, beyond * contrast) > Thin * contrast * contrast;
    float limit = abs(contrast) > Faint && !isThin ? MostReach : 0.0;

    vec2 ends = vec2(0.5);   // how far the border runs to both sides of the centre
    vec2 turns = vec2(0.0);  // 1: away from this texel, -1: into it, 0: not found
    for (float reach = 1.0; reach < limit && turns.x * turns.y == 0.0; reach += 1.0) {
        vec2 change = vec2(textureLod(baseMap, (border - reach * along) * texels.xy, 0.0).g,
                           textureLod(baseMap, (border + reach * along) * texels.xy, 0.0).g);
        change = (change - middle) / contrast;
        vec2 isOpen = 1.0 - abs(turns);
        turns += isOpen * step(End, abs(change)) * sign(change);
        ends += 1.0 - abs(turns);
    }
    // An edge that turns to the same side at both ends belongs to something square, and stays as it is.
    float offset = dot(spot - centre, along);
    vec2 distances = ends + vec2(offset, -offset);
    float turn = distances.x < distances.y ? turns.x : turns.y;
    float shift = turns.x == turns.y ? 0.0 : turn * (0.5 - min(distances.x, distances.y) / (ends.x + ends.y));
    vec2 straight = mix(spot, centre, along) - shift * across;
    return shift != 0.0 ? textureLod(baseMap, straight * texels.xy, 0.0) : SmoothEdges(uv);
}
#endif

void main() {
#if defined(STRAIGHT_EDGES)
    vec4 color = StraightEdges(place);
#elif defined(SMOOTH_EDGES)
    vec4 color = SmoothEdges(place);
#else
    vec4 color = textureLod(baseMap, place, 0.0);
#endif
#ifdef BLOOM
    // Pixels that are brighter than white spill over their neighbours.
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
