// Places every mesh in the 3D view, and works out what changes little from pixel to pixel.
#include "frame.glsl"
#include "lighting.glsl"
#include "mesh.glsl"
#define PASSED out
#include "surface.glsl"

void PassUniforms() {
#ifdef SOFTWARE
#ifdef LAMPS
    lampPlaces = localPosition;
    lampColors = localColor;
    lampAxes = localAxis;
    flashPlace = flashPosition;
    flashLight = flashColor.rgb;
#endif
    sunDirection = toLight;
    sunColor = lightColor.rgb;
    skyLight = ambientAbove;
    groundLight = vec4(ambientBelow.rgb, nearCascade.w);
#ifdef TERRAIN
    layers = layerColors;
    layers[0].w = finish.w;
#else
    glow = emission;
    surface = finish.xy;
#endif
#endif
}

// Both cascades share their axes and their range of depth.
void PlaceInShadow() {
    vec3 place = (shadowFromWorld * vec4(world, 1.0)).xyz;
    // Moves the place toward the light, so that no surface shades itself. Surfaces that face away are dark in any case.
    vec3 offset = mat3(shadowFromWorld) * (dot(worldNormal, toLight.xyz) < 0.0 ? -worldNormal : worldNormal);
    farShadow = place + offset * shadowOffsets.y;
    nearShadow = place + offset * shadowOffsets.x;
    nearShadow.xy = nearShadow.xy * nearCascade.z + nearCascade.xy;
}

vec3 ScaleSquared() {
    return worldRows[0].xyz * worldRows[0].xyz + worldRows[1].xyz * worldRows[1].xyz + worldRows[2].xyz * worldRows[2].xyz;
}

// By moonlight the ground is darker than whatever stands on it, so that not everything has one tone.
float MoonlitGround() {
    return 1.0 - 0.0875 * Night(ambientAbove.w);
}

vec3 LampsAround() {
    vec3 side = worldNormal;
#if defined(SKINNED) || defined(CUTOUT)   // Ground and walls reflect a lamp's light at whoever stands below it.
    side = 0.8 * side + vec3(0.0, 0.6, 0.0);
#endif
    return LocalLight(fromEye, side, localPosition, localColor, localAxis);
}

vec3 RoomLamps() {
    return roomLight * shadowOffsets.z * vec3(0.36, 0.27, 0.18);
}

// Each kind of surface has a file with Dress(), which gives a vertex its colour and whatever else the kind's `.frag`
// needs. Ground and grass also have a Place() of their own, and wires a Widen().
#if defined(TERRAIN)
#include "ground.vert"
#elif defined(GRASS)
#include "grass.vert"
#elif defined(SKINNED)
#include "figure.vert"
#elif defined(BUILT)
#include "built.vert"
#else
#include "thing.vert"
#endif

void main() {
    vertexColor = color * tint;
    facing = normal.xyz;
    Place(position);
#ifdef WIRE
    Widen();
#endif
    worldNormal = normalize(vec4(facing / ScaleSquared(), 0.0) * worldRows);
    fromEye = world - eye.xyz;
    gl_Position = viewProjection * vec4(fromEye, 1.0);
    float range = max(length(fromEye), 1e-3);
    haze = vec4(HazeColor(fromEye / range), FogAmount(range, fromEye.y));
    PlaceInShadow();
    PassUniforms();
    Dress();
}
