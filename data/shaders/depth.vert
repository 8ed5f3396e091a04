// Places whatever casts a shadow in the shadow map.
#include "frame.glsl"
#include "mesh.glsl"
out vec2 mapUv;
uniform mat4 casterProjection;

// A slim bar's shadow would break into dashes where it is thinner than a texel, or on the ground thinner than a pixel.
// So the bar's sides grow as much as it takes. A vertex's mark tells how wide they are, and which way it moves: see
// SlimMark in scenery.cpp.
vec3 SlimGrowth(vec3 place, vec3 normal, float mark) {
    const float LeastTexels = 1.3;
    const float LeastPixels = 1.2;
    const float Widest = 0.22;      // m; wider, it would shade itself, and be a broad band on a wall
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
    vec3 fall = toLight.xyz / max(toLight.y, 0.05);   // the shadow's shift for each metre of height
    vec3 toEye = eye.xyz - place + fall * max(place.y - eye.y + EyeHeight, 0.0);
    vec3 line = vec3(bar.x - fall.x * bar.y + 1e-4, 0.0, bar.z - fall.z * bar.y);
    vec3 aside = normalize(vec3(-line.z, 0.0, line.x));
    float slant = max(abs(dot(aside, normalize(cross(line, toEye)))), LeastSlant);
    float pixel = ambientBelow.w * abs((viewProjection * vec4(-toEye, 1.0)).w) / slant;
    pixel *= abs(dot(aside, normalize(cross(toLight.xyz, line))));   // the width across the light's rays

    float wanted = max(LeastTexels * texel, min(LeastPixels * pixel, Widest));
    return way * max(0.5 * (wanted - width), 0.0);
}

void main() {
    mapUv = uv + uvOffset;
    facing = normal.xyz;
    vec3 local = position;
#if !defined(SKINNED) && !defined(CUTOUT)
    if (normal.w > 0.5) {
        local += SlimGrowth(local, facing, color.a);
    }
#endif
    Place(local);
    gl_Position = casterProjection * vec4(world, 1.0);
    gl_Position.z = max(gl_Position.z, -1.0);   // casters between the sun and the map's range still cast
}
