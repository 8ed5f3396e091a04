// Sun, shadow, ambient and local light, and the way from light to the screen.
// Colours are squared to make them linear: close enough to sRGB, and far cheaper.

uniform highp sampler2DShadow shadowMap;

// Both cascades lie side by side in one map and share their axes and depth range, so one lookup serves either.
float Sunlit(vec3 position, vec3 normal) {
    vec3 far = (shadowFromWorld * vec4(position, 1.0)).xyz;
    vec2 near = far.xy * nearCascade.z + nearCascade.xy;
    bool isNear = max(abs(near.x), abs(near.y)) < 0.97;
    far += mat3(shadowFromWorld) * normal * (isNear ? shadowOffsets.x : shadowOffsets.y);
    vec2 cell = isNear ? far.xy * nearCascade.z + nearCascade.xy : far.xy;
    vec3 lookup = vec3(cell * vec2(0.25, 0.5) + vec2(isNear ? 0.25 : 0.75, 0.5), far.z * 0.5 + 0.5);
    // Soft shadows take four lookups, each a quarter turn from the last.
    vec2 offset = vec2(-0.3, -0.8) * nearCascade.w;
    float lit = 0.0;
    float lookups = 0.0;
    do {
        lit += textureLod(shadowMap, lookup + vec3(offset.x * 0.5, offset.y, 0.0), 0.0);
        offset = vec2(-offset.y, offset.x);
    } while (++lookups < shadowOffsets.w);
    lit /= lookups;
    float inside = Saturate((0.98 - max(max(abs(far.x), abs(far.y)), far.z)) * 8.0);
    return 1.0 - (1.0 - lit) * inside * toLight.w;
}

vec3 AmbientLight(vec3 normal) {
    // Slightly brighter on the sun's side, so that forms still read in the shade.
    float side = 1.0 + 0.22 * dot(normal.xz, toLight.xz) + 0.08 * normal.x;
    return mix(ambientBelow.rgb, ambientAbove.rgb, normal.y * 0.5 + 0.5) * side;
}

vec3 Lamp(int i, vec3 position, vec3 normal) {
    vec3 toLamp = localPosition[i].xyz - position;
    float rangeSquared = dot(toLamp, toLamp) + 1e-4;
    float nearness = inversesqrt(rangeSquared);
    float reach = max(1.0 - rangeSquared * nearness * localPosition[i].w, 0.0);
    float cone = Saturate(dot(toLamp, localAxis[i].xyz) * nearness + localColor[i].w);
    return localColor[i].rgb * (reach * reach * cone * max(dot(normal, toLamp) * nearness * 0.8 + 0.2, 0.0));
}

// Written out, because a software driver reads an array in a loop far more slowly. Spare lamps are black.
vec3 LocalLight(vec3 position, vec3 normal) {
    return Lamp(0, position, normal) + Lamp(1, position, normal) + Lamp(2, position, normal) + Lamp(3, position, normal);
}

// A filmic curve with a gentle toe and a long shoulder.
vec3 ToneMap(vec3 light) {
    return sqrt(min(light * (1.9 * light + 0.22) / (light * (1.8 * light + 0.72) + 0.3), 1.0));
}
