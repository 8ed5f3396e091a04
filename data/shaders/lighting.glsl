// How light falls on a surface. Colours are squared to make them linear: close enough to sRGB, and far cheaper.

// The light of one lamp, told by its elements of localPosition, localColor and localAxis in frame.glsl. It reaches well
// around things, because the lit ground reflects it onto their sides.
vec3 Lamp(vec3 fromEye, vec3 normal, vec4 place, vec4 color, vec4 axis) {
    vec3 toLamp = place.xyz - fromEye;
    float rangeSquared = dot(toLamp, toLamp) + 1e-4;
    float nearness = inversesqrt(rangeSquared);
    float reach = max(1.0 - rangeSquared * nearness * place.w, 0.0);
    float cone = Saturate(dot(toLamp, axis.xyz) * nearness + color.w);
    float share = reach * cone;   // squared, so that both fade softly
    return color.rgb * (share * share * max(dot(normal, toLamp) * nearness * 0.6 + 0.4, 0.0));
}

// The light of a flash, which has no cone. It is left out where lamps are worked out at the vertices, as on figures and
// leaves.
vec3 Flash(vec3 fromEye, vec3 normal, vec4 place, vec3 color) {
    vec3 toFlash = place.xyz - fromEye;
    float rangeSquared = dot(toFlash, toFlash) + 1e-4;
    float nearness = inversesqrt(rangeSquared);
    float reach = max(1.0 - rangeSquared * nearness * place.w, 0.0);
    return color * (reach * reach * max(dot(normal, toFlash) * nearness * 0.8 + 0.2, 0.0));
}

// Written out, because a software driver reads an array in a loop far more slowly. Spare lamps are black.
vec3 LocalLight(vec3 fromEye, vec3 normal, vec4 places[MaxLocalLights], vec4 colors[MaxLocalLights],
                vec4 axes[MaxLocalLights]) {
    return Lamp(fromEye, normal, places[0], colors[0], axes[0]) + Lamp(fromEye, normal, places[1], colors[1], axes[1]) +
           Lamp(fromEye, normal, places[2], colors[2], axes[2]) + Lamp(fromEye, normal, places[3], colors[3], axes[3]);
}

// 0 by any daylight and 1 by moonlight alone. `colorVision` is how much colour the eye sees.
float Night(float colorVision) {
    return 4.0 * max(0.7 - colorVision, 0.0);
}

// How much of the lamps' light counts on everything but figures and the ground. Otherwise a house front would seem to
// be in daylight above a dim street by night.
float LampShare(float night) {
    return 1.0 - 0.35 * night;
}

float Luminance(vec3 color) {
    return dot(color, vec3(0.3, 0.55, 0.15));
}

// A filmic curve with a gentle toe and a long shoulder.
vec3 ToneMap(vec3 light) {
    return sqrt(min(light * (1.9 * light + 0.22) / (light * (1.8 * light + 0.72) + 0.3), 1.0));
}
