// How light falls on a surface. Colours are squared to make them linear: close enough to sRGB, and far cheaper.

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
