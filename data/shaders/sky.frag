// The sky's gradient, sun, moon, stars and one layer of clouds, in display colours.
#include "air.glsl"
#define PASSED in
#include "sky.glsl"

out vec4 pixel;

uniform sampler2D noiseMap;

#ifdef NIGHT
vec3 Hash(vec3 cell) {
    cell = fract(cell * vec3(0.1031, 0.1030, 0.0973));
    cell += dot(cell, cell.yxz + 33.33);
    return fract((cell.xxy + cell.yxx) * cell.zyx);
}

vec3 NightLights(vec3 ray) {
    vec3 grid = ray * 70.0;
    vec3 chance = Hash(floor(grid));
    float star = Saturate(1.0 - length(fract(grid) - 0.25 - 0.5 * chance) * 7.0) * step(0.55, chance.z);
    vec3 stars = mix(vec3(0.75, 0.85, 1.0), vec3(1.0, 0.92, 0.8), chance.y) * (star * (0.35 + 1.5 * chance.x * chance.x * chance.x));

    float fromMoon = distance(ray, toMoon.xyz);
    float disc = Saturate((0.03 - fromMoon) * 500.0);
    float seas = 0.8 + 0.2 * Saturate(distance(ray, toMoon.xyz + vec3(0.008, 0.009, 0.0)) * 60.0);
    vec3 moon = vec3(0.92, 0.95, 1.0) * (disc * seas + (1.0 - disc) * 0.22 / (1.0 + fromMoon * fromMoon * 160.0));
    return stars * (sunDisc.w * Saturate(ray.y * 4.0) * (1.0 - disc)) + moon * toMoon.w;
}
#endif

void main() {
    vec3 ray = normalize(throughScreen);
    float height = max(ray.y, 0.0);
    vec3 haze = HazeColor(ray, sunPlace, horizon, horizonGlow, clearSky);
    vec3 color = haze;

    vec3 offset = ray - sunPlace;
    float fromSun = dot(offset, offset);
    float halo = 0.42 / (1.0 + fromSun * 260.0) + 0.16 / (1.0 + fromSun * 12.0);
    float aboveHorizon = Saturate(height * 30.0);
    color += sunDisc.rgb * ((halo + Saturate((0.0007 - fromSun) * 6000.0) * 1.5) * aboveHorizon);
#ifdef NIGHT
    color += NightLights(ray) * aboveHorizon;
#endif

    // Clouds are lit where the cover thins toward the sun.
    vec2 overhead = ray.xz / (height + 0.16) * cloudShade.w + cloudShape.zw;
    vec4 here = textureLod(noiseMap, overhead, 0.0);
    vec4 edge = textureLod(noiseMap, overhead * 3.0 + sunward * 0.03, 0.0);
    float thickness = here.r * 0.76 + edge.b * 0.24 - cloudShape.x;
    float cover = Saturate(thickness * cloudShape.y);
    cover *= cover * (3.0 - 2.0 * cover) * cloudLit.w * Saturate(height * 7.0 - 0.1);
    // A closed cover has banks of light and dark too.
    thickness += min(cloudShape.x - 0.36, 0.0);
    vec3 cloud = mix(cloudLit.rgb, cloudShade.rgb, Saturate(thickness * 2.6 + (edge.b - 0.5) * 0.5));
    cloud += sunDisc.rgb * halo * 0.7;
    pixel = vec4(mix(color, mix(haze, cloud, Saturate(0.25 + height * 1.7)), cover), 1.0);
}
