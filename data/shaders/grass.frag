// Grass and corn: triangles that each hold a fan of blades, cut out of them here.

// Whether the pixel lies between the blades. Each blade has a height of its own. From afar and near their roots they
// merge, because each would be less than a pixel wide.
bool IsGap(float number, float place) {
    const float FirstEar = 128.0;   // See AddTuft in terrain_grass.cpp.
    float kind = fract(number * 0.618034);
    float up = blade.x / (0.72 + 0.28 * kind);
    float aside = abs(place - number - 0.5);
    bool hasEar = number > FirstEar - 0.5;
    float width = hasEar ? max(0.5 - up, up > 0.76 ? min(2.4 - 2.4 * up, 0.3) : 0.1) : 0.55 - 0.5 * up;
    // Beside a lamp, grass.vert moves the roots toward the eye, which would show the part below the ground.
    float buried = min(poolLight * 2.6 - 0.15, 0.27);
    return up > 1.0 || blade.x < buried || aside > width + 0.008 / (gl_FragCoord.w * max(blade.x * blade.x, 0.01));
}

COLOR vec4 Albedo(inout vec3 normal) {
    float place = blade.y / max(blade.x, 1e-4);
    float number = floor(place);
    if (IsGap(number, place)) {
        discard;
    }
    return vec4(vertexColor.rgb * (0.85 + 0.3 * fract(number * 0.754878)), vertexColor.a);
}

vec4 Lit(COLOR vec4 albedo, vec3 normal) {
    vec3 lamps = LampLight(normal, 1.0);
    vec3 sun = Sunlight(Saturate(dot(normal, sunDirection.xyz)) * sunlit, lamps);
    vec3 ambient = AmbientLight(normal) + LightIntoShadow(sunlit);
    COLOR vec3 reflectance = albedo.rgb * albedo.rgb;
    COLOR vec3 color = ToneMap(SeenByDaylight(reflectance) * (sun + ambient) +
                         SeenByLamplight(Golden(reflectance), Luminance(reflectance), lamps) * lamps);
    // The grass's share of the light that lamps lay on the ground, less toward its tips.
    color += vec3(1.0, 0.77, 0.47) * (clamp(0.9 * poolLight - 0.28, 0.0, 0.36) * (1.0 - 0.4 * blade.x));
    return InAir(color, 1.0);
}
