// Shades every mesh. Texture lookups are what costs, so each sits behind a feature of its own. Little else does:
// every mix of features is another program, which takes a software driver a tenth of a second to build.
#include "frame.glsl"
#include "lighting.glsl"

// Water is a lake or the sea, unless one sees through it: then it is a puddle.
#if defined(WATER) && !defined(TRANSLUCENT)
#define LAKE
#endif

#define PASSED in
#include "surface.glsl"
out COLOR vec4 pixel;

uniform highp sampler2DShadow shadowMap;
uniform sampler2D baseMap;
uniform sampler2D secondMap;
uniform sampler2D thirdMap;
uniform sampler2D noiseMap;
uniform vec4 baseColor;       // what a badge lies on
uniform vec4 layerColors[4];
uniform vec4 layerCells[3];   // xy: size and zw: corner of a cell in its atlas

vec2 QuarterTurn(vec2 way) {
    return vec2(-way.y, way.x);
}

// One lookup is enough, but where its texels disagree a shadow ends, in their steps. There four around it tell which way the
// edge runs, and two more along it where it would run without steps. All share one loop, which tests last: a software driver
// runs the body of any loop for every pixel. See SunShare for `beyond`.
float Sunlit(bool facesSun, float beyond) {
    const float AtEdge = 7.0;
    vec3 place = ShadowPlace();
    vec2 texel = vec2(0.5, 1.0) * groundLight.w;
    vec2 offset = vec2(0.0);   // in texels
    vec2 slope = vec2(0.0);    // from the shade into the light
    float along = 0.0;
    float lookups = 0.0;
    float needed = 1.0;
    do {
        float lit = textureLod(shadowMap, place + vec3(offset * texel, 0.0), 0.0);
        slope += lit * offset;
        along += lookups < 1.0 || lookups > 4.0 ? lit : 0.0;
#ifndef CUTOUT   // on whose leaves nobody sees the steps
        needed = facesSun && lookups < 1.0 && abs(lit - 0.5) < 0.499 ? AtEdge : needed;
#endif
        ++lookups;
        offset = lookups == 1.0 ? vec2(1.2, -0.45)
               : lookups == 5.0 ? QuarterTurn(slope)
               : lookups == 6.0 ? -offset
                                : QuarterTurn(offset);
    } while (lookups < needed);
    // The mean of the three along the edge, with more contrast, as it is blurred.
    float lit = needed == AtEdge ? Saturate(along * 0.47 - 0.2) : along;
    return SunShare(lit, sunDirection.w, beyond);
}

vec3 AmbientLight(vec3 normal) {
#ifdef LAKE   // which lies open to the sky
    return skyLight.rgb;
#else
    // Slightly brighter on the sun's side, so that forms still read in the shade: above all the facets of a mountain.
#ifdef TERRAIN
    float side = 1.0 + 0.4 * dot(normal.xz, sunDirection.xz) + 0.3 * normal.x;
#else
    float side = 1.0 + 0.22 * dot(normal.xz, sunDirection.xz) + 0.08 * normal.x;
#endif
    return mix(groundLight.rgb, skyLight.rgb, normal.y * 0.5 + 0.5) * side;
#endif
}

vec4 AtlasCell(sampler2D atlas, vec4 cell, vec2 uv) {
    return texture(atlas, clamp(uv, 0.01, 0.99) * cell.xy + cell.zw);
}

vec4 Over(vec4 below, vec4 above) {
    return mix(below, vec4(above.rgb, 1.0), above.a);
}

// The surface's own colour; some kinds also bend the normal.
vec4 Albedo(inout vec3 normal) {
#if defined(TERRAIN)
    // baseMap holds the four layers' patterns, one to a channel; secondMap is the mask; thirdMap is noise, with a cliff
    // in alpha. Patterns lie over the land from above, which would stretch them down a steep facet: over those they lie
    // from the side.
    vec3 facet = normalize(cross(dFdy(fromEye), dFdx(fromEye)));
    float along = abs(facet.x) > 0.93 * abs(facet.z) ? grainUv.y : grainUv.x;
    vec2 place = facet.y > 0.75 ? grainUv.xy : vec2(along, grainUv.z);
    // Ground is seen at a slant, which would blur it; far away its pattern would repeat like a weave.
    vec4 pattern = texture(baseMap, place, haze.w * 8.0 - 1.2);
    vec4 weights = texture(secondMap, mapUv);
    float steep = Saturate(5.2 - 6.0 * normal.y);   // the beds run on from facet to facet
    bool isCrag = steep > 0.0;
    // One lookup serves both: patches on gentle land, and beds of rock on crags, which are smaller within 110 m. The patches
    // lie flat over the land: on far hills they would look like smoke.
    float nearness = min(gl_FragCoord.w * 330.0, 4.0) - 3.0;
    vec2 cliff = vec2(along + 0.4444 * grainUv.z, grainUv.z) * (nearness > 0.0 ? 0.1 : 0.04);   // See CragPattern.
    vec4 noise = texture(thirdMap, isCrag ? cliff : mat2(0.049, 0.037, -0.037, 0.049) * grainUv.xy, -0.6);
    vec4 patches = mix(vec4(0.5), noise, isCrag ? 0.6 : Saturate(1.0 - 2.0 * haze.w));
    // Far beds fade, or a skyline would look like a wall of bricks.
    float beds = (noise.a - 0.5) * steep * Saturate(min(abs(nearness) * 3.0, 0.38 + gl_FragCoord.w * 200.0));
    // The small planes fade from 20 m on, or they would look like scales.
    pattern.a = mix(0.5, pattern.a, Saturate(1.1 + gl_FragCoord.w * 20.0 - weights.a * 3.0)) + beds;
    // Where layers meet, the one whose pattern stands higher wins, which makes a ragged edge of a blurred mask.
    weights *= pattern + patches - 0.35;
    weights *= weights;
    weights *= weights;
    weights.x += 1e-6;
    weights /= dot(weights, vec4(1.0));
    vec3 color = layers[0].rgb * weights.x + layers[1].rgb * weights.y + layers[2].rgb * weights.z + layers[3].rgb * weights.w;
    float height = dot(pattern, weights);
    // At one's feet the pattern is larger than its details, and needs more contrast. It is fainter in some patches, which
    // hides that it repeats.
    float contrast = 2.0 * patches.r + 0.7 * min(gl_FragCoord.w * 5.0, 1.0);
    color *= (1.0 + contrast * (height - 0.5)) * (vec3(1.66, 1.72, 1.78) + vec3(0.68, 0.56, 0.44) * patches.g);
    // A share of the smooth normal lets a mountain's form show, and hides where its triangles change.
    // From afar a low sun would part a cliff into panes of glass, and near by even a gentle hill.
    float distinct = min(0.35 + gl_FragCoord.w * 25.0, 1.0) * Saturate(sunDirection.y * 1.6 - 0.1);
    float flatness = faceting * clamp(6.25 - facet.y * 6.0, 0.0, distinct) * step(0.05, facet.y);   // not on the chunks' skirts
    // Facets that face the same way are alike, however steep each is, or the sun at noon would part them all.
    facet.y = length(facet.xz) * 0.75;
    normal = normalize(mix(normal, facet, flatness));
    return vec4(color * vertexColor.rgb, vertexColor.a * Saturate(noise.b * 12.0 - 5.5 - 3.0 * height - 5.4 * weights.x));
#elif defined(WATER)
    vec2 drift = vec2(0.011, 0.007) * eye.w;
    vec2 place = fromEye.xz + eye.xz;
#ifdef LAKE
    vec2 crossing = place.yx * 0.23 - 2.0 * drift;
    vec4 noise = texture(noiseMap, place * 0.09 + drift);
#else
    vec2 crossing = place.yx * 0.05 - drift;
    vec4 noise = texture(noiseMap, place * 0.31);   // It lies still, as it also frays the shore.
#endif
    vec2 ripple = noise.rb - texture(noiseMap, crossing).br;
    // From above and afar, single ripples would look like gravel.
    normal = normalize(normal + vec3(ripple.x, 0.0, ripple.y) * (0.3 * min(gl_FragCoord.w * 25.0, 1.0)));
#ifndef LAKE
    // Drops of rain, each in a square of its own, send out rings.
    vec2 square = floor(place * 3.0);
    float chance = fract(sin(dot(square, vec2(12.99, 78.23))) * 437.58);
    float age = fract(eye.w * 1.1 + chance);
    vec2 fromDrop = fract(place * 3.0) - 0.3 - 0.4 * vec2(chance, fract(chance * 7.0));
    float range = length(fromDrop) + 0.001;
    float ring = Saturate(1.0 - abs(range - 0.3 * age) * 16.0) * (1.0 - age) * toSun.w;
    normal = normalize(normal + vec3(fromDrop.x, 0.0, fromDrop.y) * (ring * 0.5 / range));
    return vec4(vertexColor.rgb, Saturate((vertexColor.a - 0.1 - 0.7 * noise.g) * 4.0));
#else
    return vertexColor;
#endif
#elif defined(BADGE)
    vec4 color = Over(baseColor, AtlasCell(baseMap, layerCells[0], mapUv) * layerColors[0]);
    color = Over(color, AtlasCell(secondMap, layerCells[1], mapUv) * layerColors[1]);
    return Over(color, AtlasCell(thirdMap, layerCells[2], mapUv) * layerColors[2]) * vertexColor;
#elif defined(ATLAS_CELL)
    return AtlasCell(baseMap, layerCells[0], mapUv) * vertexColor;
#elif defined(TEXTURED) && (defined(CUTOUT) || defined(TRANSLUCENT))
    return texture(baseMap, mapUv) * vertexColor;
#elif defined(TEXTURED)
    // In alpha is the wear of what does not show the map. It fades from 6 m on, as colours must tell who stands far off.
    vec4 map = texture(baseMap, mapUv);
    float worn = 1.0 - (1.0 - map.a) * min(gl_FragCoord.w * 6.0, 1.0);
    return vec4(mix(vec3(worn), map.rgb, vertexColor.a), 1.0) * vertexColor;
#else
    return vertexColor;
#endif
}

void main() {
    vec3 normal = normalize(worldNormal);
#ifndef GRASS   // which is lit like the ground that it stands on, from either side
    normal = gl_FrontFacing ? normal : -normal;
#endif
    COLOR vec4 albedo = Albedo(normal);
#ifdef CUTOUT
    bool isHole = albedo.a < 0.5 * vertexColor.a;
#ifndef BADGE   // A plant that goes loses one pixel after the other.
    isHole = isHole || vertexColor.a < fract(dot(gl_FragCoord.xy, vec2(0.75488, 0.56984)));
#endif
    if (isHole) {
        discard;
    }
#endif
#ifdef GRASS
    // Blades end at different heights. From afar, and toward their root, they grow together, as each would be less than
    // a pixel wide.
    float place = blade.y / max(blade.x, 1e-4);
    float number = floor(place);
    float kind = fract(number * 0.618034);
    float up = blade.x / (0.72 + 0.28 * kind);
    float aside = abs(place - number - 0.5);
    bool hasEar = number > 127.5;
    float width = hasEar ? max(0.5 - up, up > 0.76 ? min(2.4 - 2.4 * up, 0.3) : 0.1) : 0.55 - 0.5 * up;
    // See surface.vert: beside a lamp the part below the ground would show.
    float buried = min(poolLight * 2.6 - 0.15, 0.27);
    if (up > 1.0 || blade.x < buried ||
        aside > width + 0.008 / (gl_FragCoord.w * max(blade.x * blade.x, 0.01))) {
        discard;
    }
    albedo.rgb *= 0.85 + 0.3 * fract(number * 0.754878);
#endif
#ifdef WIRE
    albedo.a *= Saturate(min(edges.x, edges.y) * gl_FragCoord.w);
#endif
    float sheltered = 0.0;
#if defined(GRAIN) && !defined(TEXTURED)
    // Four walls throw the light back and forth, so that it comes from all sides. As no shadow parts things there, what
    // tells their materials apart is stronger: the strokes and cracks of old plaster most of all.
    sheltered = step(albedo.a, MostSheltered);
    // Patterns of their own are for whoever stands before them, and fade from 4 m on. Within 1.8 m masonry would blur: it
    // changes to a finer scale there, in a narrow band where it is plain. A second lookup would cost a room a tenth more.
    float finer = pattern.r + pattern.a;
    float closeness = gl_FragCoord.w * 1.8 - 1.0;
    vec2 place = grainUv * (closeness > 0.0 ? 1.0 + 3.0 * finer : 1.0);
    float strength = min(gl_FragCoord.w * 4.0 + pattern.r, 1.0) * min(abs(closeness) * 8.0 + 1.0 - finer, 1.0);
    float grain = (dot(texture(baseMap, place), pattern) - 0.5) * strength;
    albedo.rgb *= 1.0 + grain * surface.y * (1.0 + (0.1 + 0.35 * pattern.a) * sheltered);
#elif defined(GRAIN)
    albedo.rgb *= 1.0 + (texture(noiseMap, grainUv).a - 0.5) * surface.y;
#endif

#ifdef UNLIT
    COLOR vec3 color = albedo.rgb;
#else
#ifdef TERRAIN
    // Its edge is soft on the land, or single facets that the low sun grazes would hang bright in a dark slope.
    float facing = dot(normal, sunDirection.xyz);
    float grazed = clamp(facing + 0.2, 0.0, 0.4);
    // Where the sun shines straight at a slope, facets would look alike: some extra light on southern ones parts them.
    float direct = max(facing, grazed * grazed * 1.25) * (1.0 - 0.35 * normal.z);
#else
    float direct = Saturate(dot(normal, sunDirection.xyz));
#endif
#if defined(GRAIN) && !defined(TEXTURED)
    // On a wall that the light only grazes, each texel of a shadow's edge would be a long tooth: it stays in the shade.
    direct *= Saturate(direct * 10.0 - 1.3 + normal.y);
#endif
#ifdef GRASS
    float lit = sunlit;
#else
    // From afar a room is dim behind its door, whichever of its walls face the sun.
    float lit = Sunlit(direct > 0.0, 1.0 - sheltered);
#endif
    // The sun dazzles an eye that is used to a room. The moon is faint beside the room's lamp.
    vec3 sun = sunColor.rgb * (direct * lit * (1.0 + sheltered * min(skyLight.w * 4.0 - 2.5, 1.0)));
    // What the walls throw back is warmer than the sky, and by night partly a lamp's light.
    vec3 ambient = AmbientLight(normal * vec3(1.0, 1.0 - 0.6 * sheltered, 1.0)) +
                   sheltered * skyLight.w * vec3(0.46, 0.4, 0.29);
#if defined(TERRAIN) || defined(GRASS)
    // Bright ground around a shadow throws warm light into it. The sky's alone would turn earth into black asphalt.
    ambient += sunColor.rgb * vec3(0.075, 0.057, 0.035) * ((1.0 - lit) * sunDirection.y);
#endif
#if defined(GRAIN) && !defined(TEXTURED)
    // Near a window it is warm with what the sunlit ground outside throws in, and cool far from it.
    vec3 indoors = albedo.a * (vec3(3.1, 3.25, 3.5) + albedo.a * vec3(1.9, 0.7, -0.9));
    ambient *= sheltered > 0.0 ? indoors : vec3(mix(albedo.a, 1.0, direct * lit));
    // By night the lamp lights whatever stands in the room, mostly from above.
    ambient += sheltered * max(1.12 - 1.27 * skyLight.w, 0.0) * (0.8 + 0.3 * normal.y) * vec3(0.24, 0.197, 0.154);
#endif
#ifdef IN_ROOMS
    ambient += roomLamps;
#endif
    COLOR vec3 reflectance = albedo.rgb * albedo.rgb;
#ifdef TERRAIN   // which faces the lamps, and would outshine all that stands on it
    const float lampShare = 0.85;
#else
    float lampShare = LampShare(skyLight.w);
#endif
#if defined(LAMPS) && defined(SOFTWARE)
    vec3 lamps = lampShare * LocalLight(fromEye, normal, lampPlaces, lampColors, lampAxes) +
                 Flash(fromEye, normal, flashPlace, flashLight);
#elif defined(LAMPS)
    vec3 lamps = lampShare * LocalLight(fromEye, normal, localPosition, localColor, localAxis) +
                 Flash(fromEye, normal, flashPosition, flashColor.rgb);
#elif defined(VERTEX_LAMPS)
    vec3 lamps = lampLight;
#endif
#if defined(LAMPS) || defined(VERTEX_LAMPS)
    // Beside a lamp the moon counts for nothing, or its shadows would be brown in a pale pool of light.
    sun /= 1.0 + lamps.g * 40.0 * max(0.7 - skyLight.w, 0.0);
#endif
    vec3 grey = vec3(dot(reflectance, vec3(0.3, 0.55, 0.15)));
    // The moon leaves things most of their colour, or earth, grass and walls would all look alike.
    vec3 seen = mix(grey, reflectance, max(skyLight.w, 0.7));
#if defined(TERRAIN) || (defined(TRANSLUCENT) && !defined(TEXTURED) && !defined(WATER))
    // Pale gravel, and the marks on it, would look like ice.
    float dimming = 10.0 * max(0.7 - skyLight.w, 0.0);
    seen *= min((1.0 + 0.15 * dimming) / (1.0 + grey.g * dimming), 1.0);
#endif
    vec3 light = seen * (sun + ambient);
#if defined(LAMPS) || defined(VERTEX_LAMPS)
    // Where little of a lamp's light arrives by night, things have its colour, but none of their own. In a
    // room the eye is used to it.
    float colored = Saturate(lamps.g * 5.0 + 3.0 * skyLight.w - 1.3 + 0.2 * sheltered);
    vec3 underLamp = reflectance;
#if defined(TERRAIN) || defined(GRASS) || defined(CUTOUT) || defined(SKINNED)
    // There is little green in warm light: leaves, grass and camouflage are a dim gold in it.
    underLamp.g = min(underLamp.g, 0.45 * underLamp.g + 0.45 * underLamp.r);
#endif
    light += mix(grey, underLamp, colored) * lamps;
#ifdef TERRAIN
    light += lamps * (1.6 * albedo.a);   // which wet ground throws back, whatever its colour
#endif
#endif
#if !defined(TERRAIN) && !defined(GRASS)
    vec3 ray = normalize(fromEye);
    float grazing = 1.0 - Saturate(-dot(normal, ray));
    grazing *= grazing;
    float mirrored = Saturate(dot(normal, normalize(sunDirection.xyz - ray)));
    float sharpness = 8.0 + 200.0 * surface.x * surface.x * surface.x;
    float highlight = mirrored / (sharpness - sharpness * mirrored + mirrored);
#ifdef LAKE   // which mirrors the sky itself
    light += sun * (highlight * highlight * 0.5);
#else
    light += (sun * (highlight * highlight * 0.6) + ambient * (0.03 + 0.45 * grazing * grazing)) * surface.x;
#endif
#endif
#ifdef SKINNED
    // By night a figure that is near takes the moon's light like all around it, so that dark cloth stands out from a
    // pale road. From some 10 m on it is lit by more than that, and a pale edge parts it from the dark behind: the more the
    // farther it stands, as fewer pixels must tell it. A vehicle is large enough to do with little of that.
    float range = length(fromEye);
    float night = surface.y * max(0.7 - skyLight.w, 0.0) * min(0.2 + range * 0.09, 3.0);   // 0 by any daylight
    float dim = min(skyLight.g, 0.12);
    // Near a lamp that one's light takes the place of the moon's, and what the ground throws back is warm.
    float beside = lamps.g / (lamps.g + 0.3);
    vec3 own = dim * mix(vec3(0.88, 1.04, 1.08), vec3(2.5, 1.65, 0.8), beside) * seen;
    vec3 moonlit = seen * (0.2 * sun + 0.7 * ambient) * (1.0 - 0.7 * beside);
    vec3 shown = mix(moonlit, own, clamp(range * 0.16 - 1.1, 0.2, 1.0));
    light += night * (11.0 * shown + dim * grazing * vec3(2.2, 2.6, 3.3));
    // By day more of the sky's light reaches a near figure that stands in the shade, or its dark cloth would be a hole.
    float shade = Saturate(skyLight.w * 4.0 - 2.0) / (1.0 + 12.0 * sun.g + range * range * 0.02);
    light += shade * ambient * (1.4 * reflectance + 0.13 * grazing + 0.009);
#endif
    COLOR vec3 color = ToneMap(light);
#ifdef GRASS   // takes its share of the light that lamps lay on the ground, less toward its tips
    color += vec3(1.0, 0.77, 0.47) * (clamp(0.9 * poolLight - 0.28, 0.0, 0.36) * (1.0 - 0.4 * blade.x));
#endif
#ifdef WATER
    #ifdef LAKE
    float reflected = 0.08 + 0.72 * grazing * grazing;
#else
    float reflected = 0.2 + 0.75 * grazing;
#endif
    vec3 toAir = reflect(ray, normal);
    vec3 mirroredAir = HazeColor(toAir);
#ifndef LAKE
    // What stands around a puddle is dark in it, below an uneven skyline. Toward its shore there is only mud.
    float skyline = 0.1 + 0.03 * sin(toAir.x * 17.0) + 0.025 * sin(toAir.z * 29.0);
    mirroredAir *= 0.6 + 0.4 * Saturate((toAir.y - skyline) * 14.0);
    // Muddy water has little of the sky's blue. By night it would be a black stain on moonlit ground.
    mirroredAir = mix(vec3(0.85, 1.0, 1.0) * dot(mirroredAir, vec3(0.3, 0.55, 0.15)), mirroredAir, 0.42);
    mirroredAir *= 1.0 + 3.5 * max(0.7 - skyLight.w, 0.0);
    reflected *= albedo.a;
    albedo.a = mix(albedo.a, 1.0, reflected);
#endif
    color = mix(color, mirroredAir, reflected);
#endif
#endif
#ifndef TERRAIN
    color += glow.rgb;
#endif

#ifdef TRANSLUCENT
    pixel = vec4(mix(color, haze.rgb * glow.w, haze.w), glow.w) * albedo.a;
#ifdef UNLIT
    // Where light at its full strength covers things, as in lit windows, it does not add up with a street lamp's to lemon
    // yellow.
    pixel.a = max(pixel.a, surface.x * Saturate(albedo.a * 2.5 - 1.5) * (1.0 - haze.w));
#endif
#elif defined(TERRAIN)
    // Puddles mirror the air ahead. Their shallow edge is only dark with wet.
    pixel = vec4(color * (1.0 - max(haze.w, albedo.a)) + haze.rgb * max(haze.w, albedo.a * (albedo.a + 0.3)), 1.0);
#elif defined(LAKE)
    // Its corners lie far away in the haze, and would spread it over the water at one's feet.
    pixel = vec4(mix(color, haze.rgb, FogAmount(dot(fromEye, ray), 0.0)), 1.0);
#else
    pixel = vec4(mix(color, haze.rgb, haze.w), 1.0);
#endif
}
