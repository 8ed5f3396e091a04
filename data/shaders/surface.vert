// Places a mesh, for the 3D view and (DEPTH_ONLY) for the shadow map. Every draw is instanced.
#include "frame.glsl"
#include "lighting.glsl"
#ifndef DEPTH_ONLY
#define PASSED out
#include "surface.glsl"
#elif defined(TEXTURED)
out vec2 mapUv;
#endif

layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;   // w: 1 on slim bars
layout(location = 2) in vec4 color;
layout(location = 3) in vec2 packedUv;   // see Uv32 in mesh_data.h
layout(location = 6) in vec4 worldRow0;
layout(location = 7) in vec4 worldRow1;
layout(location = 8) in vec4 worldRow2;
layout(location = 9) in vec4 tint;
#ifndef DEPTH_ONLY
layout(location = 11) in float roomLight;   // 0..1, of a room's lamps on whoever and whatever is in it
#endif

#ifdef SKINNED
layout(location = 4) in vec4 boneIndices;
layout(location = 5) in vec4 boneWeights;
layout(location = 10) in float firstBone;
uniform highp sampler2D boneMap;   // the bones of every pose in view, three texels each

const int BonesPerRow = 256;

mat3x4 WeightedBone(float index, float weight) {
    int bone = int(firstBone + index);
    ivec2 texel = ivec2((bone & (BonesPerRow - 1)) * 3, bone / BonesPerRow);
    return weight * mat3x4(texelFetch(boneMap, texel, 0), texelFetch(boneMap, texel + ivec2(1, 0), 0),
                           texelFetch(boneMap, texel + ivec2(2, 0), 0));
}
#endif

invariant gl_Position;   // light is laid over the very surface that shines

uniform vec2 uvOffset;
uniform vec4 motion;   // x: sway, y: wave height, z: wave phase, w: grass distance

#ifdef DEPTH_ONLY
uniform mat4 casterProjection;

// The shadow of a slim bar would fall into dashes where it is thinner than a texel, or its line on the ground than a pixel.
// So the bar's sides grow as far as that takes. How wide they are, and which way a corner moves, is told by its mark: see
// SlimMark in scenery.cpp.
vec3 SlimGrowth(vec3 place, vec3 normal, float mark) {
    const float LeastTexels = 1.3;
    const float LeastPixels = 1.2;
    const float Widest = 0.22;      // m; beyond, it would shade itself, and be a broad band on a wall
    const float EyeHeight = 1.7;    // m above the ground where the shadow falls
    const float LeastSlant = 0.01;
    float code = floor(mark * 255.0 - 219.5);
    float width = code < 16.0 ? 0.05 : 0.1;
    float angle = code * 0.3926991;
    vec3 right = normalize(cross(normal, abs(normal.y) < 0.8 ? vec3(0.0, 1.0, 0.0) : vec3(1.0, 0.0, 0.0)));
    vec3 way = cos(angle) * right + sin(angle) * cross(normal, right);

    vec3 across = vec3(casterProjection[0].x, casterProjection[1].x, casterProjection[2].x);
    float texel = 2.0 * nearCascade.w * inversesqrt(dot(across, across));

    vec3 bar = cross(normal, way);
    vec3 fall = toLight.xyz / max(toLight.y, 0.05);   // for each metre of height
    vec3 toEye = eye.xyz - place + fall * max(place.y - eye.y + EyeHeight, 0.0);
    vec3 line = vec3(bar.x - fall.x * bar.y + 1e-4, 0.0, bar.z - fall.z * bar.y);
    vec3 aside = normalize(vec3(-line.z, 0.0, line.x));
    float slant = max(abs(dot(aside, normalize(cross(line, toEye)))), LeastSlant);
    float pixel = ambientBelow.w * abs((viewProjection * vec4(-toEye, 1.0)).w) / slant;
    pixel *= abs(dot(aside, normalize(cross(toLight.xyz, line))));   // as wide as the light sees it

    float wanted = max(LeastTexels * texel, min(LeastPixels * pixel, Widest));
    return way * max(0.5 * (wanted - width), 0.0);
}
#else
uniform vec4 baseColor;
#ifdef SOFTWARE
uniform vec4 emission;   // w: 0 adds to what is behind, 1 covers it
uniform vec4 finish;     // x: gloss, y: grain, z: grain repeats per metre, w: faceting, or how much a figure
                         // stands out by night
#ifdef TERRAIN
uniform vec4 layerColors[4];
#endif
#endif

#ifdef SKINNED
uniform vec4 farColor;    // a: how much it covers
uniform vec2 farJacket;   // m of height from which and up to which it does

// Few pixels must tell whose figure stands far off: a jacket in one colour below darker gear, above dark legs. Through a
// scope it has more pixels, and keeps its clothes.
vec4 SeenFromAfar(vec4 clothes) {
    const float Edge = 0.05;   // m
    float afar = farColor.a * Saturate(length(fromEye) * ambientBelow.w * 50.0 - 1.0);
    float aboveHem = Saturate((position.y - farJacket.x) / Edge + 0.5);
    float belowCollar = Saturate((farJacket.y - position.y) / Edge + 0.5);
    float gear = Saturate(color.b * 40.0 - 5.2) * (1.0 - color.a);   // is plain, and not black
    float day = Saturate(ambientAbove.w * 2.0 - 0.75);
    vec3 jacket = farColor.rgb * (mix(0.67, 1.0, day) * (1.0 - 0.6 * gear));
    clothes = mix(clothes, vec4(jacket, 0.0), afar * aboveHem * belowCollar);
    return vec4(clothes.rgb * (1.0 - 0.75 * afar * (1.0 - aboveHem)), clothes.a);
}
#endif

// Both cascades share their axes and their range of depth.
void PlaceInShadow(vec3 position, vec3 normal) {
    vec3 place = (shadowFromWorld * vec4(position, 1.0)).xyz;
    // Toward the light, so that no surface shades itself. Whatever faces away from it is dark in any case.
    vec3 offset = mat3(shadowFromWorld) * (dot(normal, toLight.xyz) < 0.0 ? -normal : normal);
    farShadow = place + offset * shadowOffsets.y;
    nearShadow = place + offset * shadowOffsets.x;
    nearShadow.xy = nearShadow.xy * nearCascade.z + nearCascade.xy;
}

#ifdef GRASS
uniform highp sampler2DShadow shadowMap;
#endif

void PassLight(vec3 position, vec3 normal) {
    fromEye = position - eye.xyz;
    float range = max(length(fromEye), 1e-3);
    haze = vec4(HazeColor(fromEye / range), FogAmount(range, fromEye.y));
    PlaceInShadow(position, normal);
#if defined(LAMPS) && defined(SOFTWARE)
    lampPlaces = localPosition;
    lampColors = localColor;
    lampAxes = localAxis;
    flashPlace = flashPosition;
    flashLight = flashColor.rgb;
#endif
#if defined(SKINNED) || defined(CUTOUT)   // Ground and walls throw a lamp's light back at whoever stands below it.
    normal = 0.8 * normal + vec3(0.0, 0.6, 0.0);
#endif
#if defined(VERTEX_LAMPS) && defined(GRASS)
    // Where a lamp shines all round, and not in a beam, its light also lies on the ground: see AddPool in wear.cpp.
    vec3 first = Lamp(fromEye, normal, localPosition[0], localColor[0], localAxis[0]);
    vec3 second = Lamp(fromEye, normal, localPosition[1], localColor[1], localAxis[1]);
    vec3 third = Lamp(fromEye, normal, localPosition[2], localColor[2], localAxis[2]);
    vec3 fourth = Lamp(fromEye, normal, localPosition[3], localColor[3], localAxis[3]);
    vec4 isRound = step(0.0, vec4(localColor[0].w, localColor[1].w, localColor[2].w, localColor[3].w));
    lampLight = first + second + third + fourth;
    poolLight = dot(isRound, vec4(first.g, second.g, third.g, fourth.g));
#elif defined(VERTEX_LAMPS)
    lampLight = LocalLight(fromEye, normal, localPosition, localColor, localAxis);
#endif
#if defined(VERTEX_LAMPS) && defined(GRASS)
    // The more the dimmer the light is, or grass would be dark at the edge of a glowing pool, and pale in its middle.
    lampLight *= max(1.7 - 1.3 * lampLight.g, 0.65);
#elif defined(VERTEX_LAMPS) && !defined(SKINNED)
    lampLight *= LampShare(Night(ambientAbove.w));
#endif
#ifdef SOFTWARE
    sunDirection = toLight;
    sunColor = lightColor.rgb;
    skyLight = ambientAbove;
    groundLight = vec4(ambientBelow.rgb, nearCascade.w);
#ifdef TERRAIN
    layers = layerColors;
    layers[0].w = finish.w;
#else
    glow = emission;
#ifdef SKINNED
    surface = finish.xw;
#else
    surface = finish.xy;
#endif
#endif
#endif
}
#endif

void main() {
    vec2 uv = packedUv / 1024.0;
    vec3 local = position;
    vec3 localNormal = normal.xyz;
#ifdef SKINNED
    // The heaviest bones come first, and most vertices have one or two.
    mat3x4 skin = mat3x4(0.0);
    vec4 bones = boneIndices;
    vec4 weights = boneWeights;
    do {
        skin += WeightedBone(bones.x, weights.x);
        bones = bones.yzwx;
        weights = vec4(weights.yzw, 0.0);
    } while (weights.x > 0.0);
    local = vec4(position, 1.0) * skin;
    localNormal = vec4(normal.xyz, 0.0) * skin;
#endif
#if defined(DEPTH_ONLY) && !defined(SKINNED) && !defined(TEXTURED)
    if (normal.w > 0.5) {
        local += SlimGrowth(local, normal.xyz, color.a);
    }
#endif
    mat3x4 rows = mat3x4(worldRow0, worldRow1, worldRow2);
    vec3 world = vec4(local, 1.0) * rows;

#if !defined(SKINNED) && !defined(TERRAIN) && !defined(GRASS)
    float gust = sin(eye.w * 1.3 + worldRow0.w * 0.21 + worldRow2.w * 0.17);
    world.xz += vec2(0.8, 0.6) * (gust * motion.x * local.y * local.y * 0.01);
    float wave = motion.z - uv.x * 7.0 + uv.y * 2.0;
    world.xz += vec2(0.7, 0.7) * (sin(wave) * motion.y * uv.x);
    localNormal.xz += cos(wave) * min(motion.y * 4.0, 0.5);
#endif
#ifdef GRASS
    // uv.x is the height above the root and uv.y the tuft's rank: with distance, tufts sink in order of rank.
    // Mirrors GrassShare in terrain_grass.cpp.
    float nearness = Saturate(1.25 - 1.25 * distance(world, eye.xyz) / motion.w);
    float grown = Saturate((nearness * nearness - uv.y) * 12.0);
    world.y -= uv.x * (1.0 - grown);
    world.xz += vec2(0.12, 0.09) * (sin(eye.w * 1.9 + world.x * 0.5 + world.z * 0.35) * uv.x * grown);
#endif

#ifdef TERRAIN
    mapUv = uv / 32.0 + 0.5;   // see MaskUv in terrain_chunks.cpp
#elif defined(TEXTURED)
    mapUv = uv + uvOffset;
#endif
#ifdef DEPTH_ONLY
    gl_Position = casterProjection * vec4(world, 1.0);
    gl_Position.z = max(gl_Position.z, -1.0);   // casters between the sun and the map's range still cast
#else
#ifdef WIRE
    // As wide as a pixel at least, or a line falls into dashes: thinner ones turn translucent instead. Half a pixel
    // more to each side is where it fades out. A wire turns toward the eye, and paint lies flat (uv.y).
    const float LeastSlant = 0.05;   // toward the horizon, where paint would have to be endlessly wide
    vec3 toEye = eye.xyz - world;
    vec3 along = vec4(localNormal, 0.0) * rows;
    vec3 seenAside = normalize(cross(along, toEye));
    vec3 aside = mix(seenAside, normalize(vec3(-along.z, 1e-5, along.x)), uv.y);
    float slant = max(abs(dot(aside, seenAside)), LeastSlant);
    float halfPixel = 0.5 * ambientBelow.w * abs((viewProjection * vec4(-toEye, 1.0)).w);
    float halfWidth = max(abs(uv.x) * slant, halfPixel);
    float shown = abs(uv.x) * slant / halfWidth;
    halfWidth += halfPixel;
    world += aside * (sign(uv.x) * halfWidth / slant);
    edges = vec2(uv.x > 0.0, uv.x < 0.0) * (2.0 * halfWidth / max(ambientBelow.w, 1e-5));
    localNormal = vec3(0.0, 1.0, 0.0);
#endif
    vec3 scaleSquared = worldRow0.xyz * worldRow0.xyz + worldRow1.xyz * worldRow1.xyz + worldRow2.xyz * worldRow2.xyz;
    worldNormal = normalize(vec4(localNormal / scaleSquared, 0.0) * rows);
    PassLight(world, worldNormal);
    vertexColor = color * tint;
#ifdef SKINNED
    vertexColor = SeenFromAfar(vertexColor);
#endif
    vec3 lamplight = roomLight * shadowOffsets.z * vec3(0.36, 0.27, 0.18);
#ifdef SKINNED   // Dark cloth would be a hole in a bright room, by night above all.
    lamplight *= 2.6 * shadowOffsets.z;
#endif
#ifdef VERTEX_LAMPS
    lampLight += lamplight * (0.8 + 0.3 * worldNormal.y);
#elif defined(IN_ROOMS)
    roomLamps = lamplight;
#elif defined(GRAIN)
    vertexColor.a = roomLight > 0.5 ? min(vertexColor.a, 0.4) : vertexColor.a;   // like the things that stand there
#endif
#ifdef WIRE
    vertexColor.a *= shown;
#endif
#if defined(TERRAIN) || defined(BADGE)   // which have colours of their own
#elif defined(CUTOUT) || defined(TRANSLUCENT)
    vertexColor *= baseColor;
#else
    vertexColor.rgb *= baseColor.rgb;   // alpha is the base map's share
#endif
#if defined(UNLIT) && defined(TRANSLUCENT) && !defined(TEXTURED)
    // Where light is laid over the surfaces of a room, uv.x is 1.
    vertexColor.a *= emission.w < 0.5 ? mix(1.0, shadowOffsets.z, uv.x) : 1.0;
#endif
#ifdef GRASS
    vertexColor.rgb *= 1.0 - 0.18 * toSun.w;
    blade = uv.x > 0.0 ? vec2(1.0, color.a * 255.0) : vec2(0.0);
    sunlit = SunShare(textureLod(shadowMap, ShadowPlace(), 0.0), toLight.w, 1.0);
#elif defined(MARK)
    vertexColor.rgb *= 1.0 - 0.36 * Wetness(worldNormal);
#elif defined(TERRAIN)
    // Rain darkens what faces the sky. Ground mirrors the air ahead, and all else shines.
    float wet = Wetness(worldNormal);
    vertexColor.rgb *= 1.0 - 0.24 * wet;
    float grazing = 1.0 + dot(normalize(fromEye), worldNormal);
    vertexColor.a = wet * (0.25 + 0.45 * grazing * grazing * grazing);
#elif defined(BUILT)
    float outdoors = step(MostSheltered, vertexColor.a);
    float wet = Wetness(worldNormal) * outdoors;
    vertexColor.rgb *= 1.0 - 0.36 * wet;
    // What sunlit ground throws into the shade. The sides that turn to the sun or the sky take less of it, or all sides
    // would look alike.
    float turned = Saturate(dot(worldNormal, toLight.xyz)) + max(worldNormal.y, 0.0);
    float bounce = shadowOffsets.w * (1.0 - 0.4 * turned);
    vertexColor.a = mix(vertexColor.a * (1.0 - 0.55 * lightColor.w), 1.0 + bounce, outdoors);
#ifdef SOFTWARE
    surface.x = max(surface.x, WetGloss * wet);
#endif
#endif
#if defined(TERRAIN) || defined(GRASS) || defined(MARK) || defined(PUDDLE)
    // By moonlight the ground is darker than whatever stands on it, or all would have one tone.
    vertexColor.rgb *= 1.0 - 0.0875 * Night(ambientAbove.w);
#endif
#ifdef TERRAIN
    grainUv = world.xzy * finish.z;
#elif defined(GRAIN)
    vec3 facing = abs(normal.xyz);
    vec3 metres = position * sqrt(scaleSquared);
    grainUv = (facing.y > 0.7 ? metres.xz : (facing.x > facing.z ? metres.zy : metres.xy)) * finish.z;
#ifdef BUILT
    // See PatternUv in stock_textures.h.
    float kind = floor(uv.x / 16.0 + 0.5);
    pattern = vec4(kind == 0.0, kind == 1.0, abs(kind) == 2.0, kind == -1.0);
    grainUv = kind != 0.0 ? uv - vec2(kind * 16.0, 0.0) : grainUv;
#endif
#endif
    vec3 seen = world - eye.xyz;
#ifdef GRASS
    // A lamp's light on the ground lies a little above it, and would lighten the feet of tufts once more. So these come
    // toward the eye, which leaves them in their place in the picture.
    float lift = blade.x > 0.0 ? 0.0 : 0.16 * Saturate(poolLight * 10.0 - 0.6);
    seen *= 1.0 - min(lift / max(-seen.y, 0.1), 0.12);
#endif
    gl_Position = viewProjection * vec4(seen, 1.0);
#endif
}
