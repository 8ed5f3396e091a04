// Sun, shadow, ambient and local light, and the way from light to the screen.
// Colours are squared to make them linear: close enough to sRGB, and far cheaper.

#ifdef SHADOWS
uniform highp sampler2DShadow shadowMap;

// Both cascades lie side by side in one map and share their axes and depth range, so one lookup serves either.
float Sunlit(vec3 position, vec3 normal) {
    vec3 far = (shadowFromWorld * vec4(position, 1.0)).xyz;
    vec2 near = far.xy * nearCascade.z + nearCascade.xy;
    bool isNear = max(abs(near.x), abs(near.y)) < 0.97;
    far += mat3(shadowFromWorld) * normal * (isNear ? shadowOffsets.x : shadowOffsets.y);
    vec2 cell = isNear ? far.xy * nearCascade.z + nearCascade.xy : far.xy;
    vec3 lookup = vec3(cell * vec2(0.25, 0.5) + vec2(isNear ? 0.25 : 0.75, 0.5), far.z * 0.5 + 0.5);
#ifdef SOFT_SHADOWS
    vec2 spread = vec2(0.5, 1.0) * nearCascade.w;
    float lit = 0.25 * (texture(shadowMap, lookup + vec3(spread * vec2(-0.3, -0.8), 0.0)) +
                        texture(shadowMap, lookup + vec3(spread * vec2(0.8, -0.3), 0.0)) +
                        texture(shadowMap, lookup + vec3(spread * vec2(0.3, 0.8), 0.0)) +
                        texture(shadowMap, lookup + vec3(spread * vec2(-0.8, 0.3), 0.0)));
#else
    float lit = texture(shadowMap, lookup);
#endif
    float inside = Saturate((0.98 - max(max(abs(far.x), abs(far.y)), far.z)) * 8.0);
    return 1.0 - (1.0 - lit) * inside * toLight.w;
}
#else
float Sunlit(vec3 position, vec3 normal) {
    return 1.0;
}
#endif

vec3 AmbientLight(vec3 normal) {
    // Slightly brighter on the sun's side, so that forms still read in the shade.
    float side = 1.0 + 0.22 * dot(normal.xz, toLight.xz) + 0.08 * normal.x;
    return mix(ambientBelow.rgb, ambientAbove.rgb, normal.y * 0.5 + 0.5) * side;
}

vec3 LocalLight(vec3 position, vec3 normal) {
    vec3 sum = vec3(0.0);
    for (int i = 0; i < int(shadowOffsets.z); ++i) {
        vec3 toLamp = localPosition[i].xyz - position;
        float rangeSquared = dot(toLamp, toLamp) + 1e-4;
        toLamp *= inversesqrt(rangeSquared);
        float reach = Saturate(1.0 - sqrt(rangeSquared * localPosition[i].w));
        float cone = Saturate(dot(toLamp, localAxis[i].xyz) + localColor[i].w);
        sum += localColor[i].rgb * (reach * reach * cone * Saturate(dot(normal, toLamp) * 0.8 + 0.2));
    }
    return sum;
}

// A filmic curve with a gentle toe and a long shoulder.
vec3 ToneMap(vec3 light) {
    return sqrt(min(light * (1.9 * light + 0.22) / (light * (1.8 * light + 0.72) + 0.3), 1.0));
}
