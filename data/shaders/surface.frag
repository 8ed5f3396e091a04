// Shades every mesh. Texture lookups are what costs, so each sits behind a feature of its own. Little else does:
// every mix of features is another program, which takes a software driver a tenth of a second to build.
#include "frame.glsl"
#include "lighting.glsl"

in vec3 worldPosition;
in vec3 worldNormal;
in vec4 vertexColor;
#ifdef TEXTURED
in vec2 mapUv;
#endif
#ifdef GRAIN
in vec2 grainUv;
#endif
out vec4 pixel;

uniform vec4 baseColor;
uniform vec4 emission;   // w: 0 adds to what is behind, 1 covers it
uniform vec4 finish;     // x: gloss, y: grain, z: grain repeats per metre, w: faceting
uniform sampler2D baseMap;
uniform sampler2D secondMap;
uniform sampler2D thirdMap;
uniform sampler2D noiseMap;
uniform vec4 layerColors[4];
uniform vec4 layerCells[3];   // xy: size and zw: corner of a cell in its atlas

vec4 AtlasCell(sampler2D atlas, vec4 cell, vec2 uv) {
    return texture(atlas, clamp(uv, 0.01, 0.99) * cell.xy + cell.zw);
}

vec4 Over(vec4 below, vec4 above) {
    return mix(below, vec4(above.rgb, 1.0), above.a);
}

// The surface's own colour; some kinds also bend the normal.
vec4 Albedo(inout vec3 normal) {
#if defined(TERRAIN)
    // baseMap holds the four layers' patterns, one to a channel; secondMap is the mask.
    vec2 ground = worldPosition.xz * finish.z;
    vec4 pattern = texture(baseMap, ground, -1.2);   // ground is seen at a slant, which would blur it
    vec4 patches = texture(noiseMap, mat2(0.8, 0.6, -0.6, 0.8) * ground * 0.061, -1.0);
    // Where layers meet, the one whose pattern stands higher wins, which makes a ragged edge of a blurred mask.
    vec4 weights = texture(secondMap, mapUv) * (pattern + patches - 0.35);
    weights *= weights;
    weights *= weights;
    weights.x += 1e-6;
    weights /= dot(weights, vec4(1.0));
    vec3 color = layerColors[0].rgb * weights.x +
                 layerColors[1].rgb * weights.y + layerColors[2].rgb * weights.z + layerColors[3].rgb * weights.w;
    color *= (0.5 + dot(pattern, weights)) * (vec3(0.83, 0.86, 0.89) + vec3(0.34, 0.28, 0.22) * patches.g);
    vec3 facet = normalize(cross(dFdy(worldPosition), dFdx(worldPosition)));
    facet *= sign(facet.y);
    float faceting = finish.w * Saturate(6.25 - facet.y * 6.0) * step(0.05, facet.y);   // not on the chunks' skirts
    normal = normalize(mix(normal, facet, faceting));
    return vec4(color * vertexColor.rgb * 2.0, 1.0);
#elif defined(WATER)
    vec2 drift = vec2(0.011, 0.007) * eye.w;
    vec2 ripple = texture(noiseMap, worldPosition.xz * 0.09 + drift).rb - texture(noiseMap, worldPosition.zx * 0.05 - drift).br;
    normal = normalize(normal + vec3(ripple.x, 0.0, ripple.y) * 0.3);
    return vertexColor * baseColor;
#elif defined(BADGE)
    vec4 color = Over(baseColor, AtlasCell(baseMap, layerCells[0], mapUv) * layerColors[0]);
    color = Over(color, AtlasCell(secondMap, layerCells[1], mapUv) * layerColors[1]);
    return Over(color, AtlasCell(thirdMap, layerCells[2], mapUv) * layerColors[2]) * vertexColor;
#elif defined(ATLAS_CELL)
    return AtlasCell(baseMap, layerCells[0], mapUv) * baseColor * vertexColor;
#elif defined(TEXTURED) && (defined(CUTOUT) || defined(TRANSLUCENT))
    return texture(baseMap, mapUv) * baseColor * vertexColor;
#elif defined(TEXTURED)
    return vec4(mix(vec3(1.0), texture(baseMap, mapUv).rgb, vertexColor.a), 1.0) * baseColor * vertexColor;
#else
    return baseColor * vertexColor;
#endif
}

void main() {
    vec3 normal = normalize(worldNormal);
#ifndef GRASS   // which is lit like the ground that it stands on, from either side
    normal = gl_FrontFacing ? normal : -normal;
#endif
    vec4 albedo = Albedo(normal);
#ifdef CUTOUT
    if (albedo.a < 0.5) {
        discard;
    }
#endif
#ifdef GRAIN
    albedo.rgb *= 1.0 + (texture(noiseMap, grainUv * finish.z).a - 0.5) * finish.y;
#endif

    vec3 ray = worldPosition - eye.xyz;
    float range = length(ray);
    float fog = FogAmount(range, ray.y);
    ray /= range;

#ifdef UNLIT
    vec3 color = albedo.rgb;
#else
    vec3 sun = lightColor.rgb * (Saturate(dot(normal, toLight.xyz)) * Sunlit(worldPosition, normal));
    vec3 ambient = AmbientLight(normal);
    vec3 reflectance = albedo.rgb * albedo.rgb;
    vec3 light = mix(vec3(dot(reflectance, vec3(0.3, 0.55, 0.15))), reflectance, ambientAbove.w) * (sun + ambient);
#ifndef NO_LAMPS
    if (shadowOffsets.z > 0.0) {
        light += reflectance * LocalLight(worldPosition, normal);
    }
#endif
#if !defined(TERRAIN) && !defined(GRASS)
    float grazing = 1.0 - Saturate(-dot(normal, ray));
    grazing *= grazing;
    float mirrored = Saturate(dot(normal, normalize(toLight.xyz - ray)));
    float sharpness = 8.0 + 200.0 * finish.x * finish.x * finish.x;
    float highlight = mirrored / (sharpness - sharpness * mirrored + mirrored);
    light += (sun * (highlight * highlight * 0.6) + ambient * (0.03 + 0.45 * grazing * grazing)) * finish.x;
#endif
#ifdef SKINNED
    // By night figures keep their own colours, and a pale edge parts them from the dark behind: the more the farther
    // they stand, as fewer pixels must tell them.
    float night = max(0.7 - ambientAbove.w, 0.0) * min(0.65 + range * 0.045, 3.0);   // 0 by any daylight
    light += min(ambientAbove.g, 0.12) * night * (reflectance * 11.0 + grazing * vec3(2.2, 2.6, 3.3));
#endif
    vec3 color = ToneMap(light);
#ifdef WATER
    float reflected = 0.08 + 0.72 * grazing * grazing;
    color = mix(color, HazeColor(reflect(ray, normal)), reflected);
    albedo.a = mix(albedo.a, 1.0, reflected * albedo.a);
#endif
#endif
    color += emission.rgb;

#ifdef TRANSLUCENT
    pixel = vec4(mix(color, HazeColor(ray) * emission.w, fog), emission.w) * albedo.a;
#else
    pixel = vec4(mix(color, HazeColor(ray), fog), 1.0);
#endif
}
