// Soldiers, and whatever else has a skin on bones. They must stand out from the dark, and dark cloth must not look like
// a hole.
#include "paint.glsl"

// By night the moon lights a near figure like everything around it, so that dark cloth stands out from a pale road.
// From some 10 m on a figure gets extra light, and a pale edge against the dark behind it: the more the farther it
// stands, because fewer pixels show it. A vehicle is large, and needs little of that.
vec3 ReliefByNight(vec3 seen, vec3 sun, vec3 ambient, vec3 lamps, float range, float grazing) {
    float strength = nightRelief * night * min(0.2 + range * 0.09, 3.0);
    float dim = min(skyLight.g, 0.12);
    // Near a lamp, the lamp's light replaces the moon's, and the ground reflects warm light.
    float besideLamp = lamps.g / (lamps.g + 0.3);
    vec3 own = dim * mix(vec3(0.88, 1.04, 1.08), vec3(2.5, 1.65, 0.8), besideLamp) * seen;
    vec3 moonlit = seen * (0.2 * sun + 0.7 * ambient) * (1.0 - 0.7 * besideLamp);
    vec3 shown = mix(moonlit, own, clamp(range * 0.16 - 1.1, 0.2, 1.0));
    vec3 edge = dim * grazing * vec3(0.55, 0.65, 0.825);
    return strength * (2.75 * shown + edge);
}

// By day a near figure in the shade gets extra light from the sky. Otherwise its dark cloth would look like a hole.
vec3 ReliefInShade(vec3 reflectance, vec3 sun, vec3 ambient, float range, float grazing) {
    float shade = Saturate(colorVision * 4.0 - 2.0) / (1.0 + 12.0 * sun.g + range * range * 0.02);
    return shade * ambient * (1.4 * reflectance + 0.13 * grazing + 0.009);
}

vec4 Lit(COLOR vec4 albedo, vec3 normal) {
    vec3 lamps = LampLight(normal, 1.0);
    vec3 sun = SunlightOn(normal, lamps);
    vec3 ambient = AmbientLight(normal);
    COLOR vec3 reflectance = albedo.rgb * albedo.rgb;
    vec3 seen = SeenByDaylight(reflectance);
    vec3 ray = normalize(fromEye);
    vec3 light = seen * (sun + ambient) + Shine(normal, ray, sun, ambient) +
                 SeenByLamplight(Golden(reflectance), Luminance(reflectance), lamps) * lamps;

    float range = length(fromEye);
    float grazing = Grazing(normal, ray);
    light += ReliefByNight(seen, sun, ambient, lamps, range, grazing);
    light += ReliefInShade(reflectance, sun, ambient, range, grazing);
    return InAir(ToneMap(light), albedo.a);
}
