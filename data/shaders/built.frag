// Houses, walls, and whatever else a place is built of. Indoors, alpha tells how much daylight arrives. The walls
// reflect it back and forth, so it comes from all sides.

// 1 indoors, and 0 outdoors.
float Sheltered(float alpha) {
    return step(alpha, MostSheltered);
}

COLOR vec4 Albedo(inout vec3 normal) {
    // All patterns but the soft one fade from 4 m on. Within 1.8 m the soft one and masonry would blur, so their scale
    // is finer there. Around that distance they are plain in a narrow band, which hides the change: a second lookup
    // would cost a room a tenth more.
    float finer = pattern.r + pattern.a;
    float nearness = Closeness(1.8) - 1.0;
    vec2 place = grainUv * (nearness > 0.0 ? 1.0 + 3.0 * finer : 1.0);
    float strength = min(Closeness(4.0) + pattern.r, 1.0) * min(abs(nearness) * 8.0 + 1.0 - finer, 1.0);
    float grain = (dot(texture(baseMap, place), pattern) - 0.5) * strength;
    // Indoors no shadows tell things apart, so the patterns of materials are stronger there, above all the strokes and
    // cracks of old plaster.
    grain *= graininess * (1.0 + (0.1 + 0.35 * pattern.a) * Sheltered(vertexColor.a));
    return vec4(vertexColor.rgb * (1.0 + grain), vertexColor.a);
}

// The ambient light in a room. `daylight` tells how much of it arrives.
vec3 Indoors(vec3 ambient, vec3 normal, float daylight) {
    // Light from the walls is warmer than that from the sky, and by night partly a lamp's.
    ambient += colorVision * vec3(0.46, 0.4, 0.29);
    // Near a window the light is warm from the sunlit ground outside, and far from it cool.
    ambient *= daylight * (vec3(3.1, 3.25, 3.5) + daylight * vec3(1.9, 0.7, -0.9));
    // By night the lamp lights whatever stands in the room, mostly from above.
    return ambient + max(1.12 - 1.27 * colorVision, 0.0) * (0.8 + 0.3 * normal.y) * vec3(0.24, 0.197, 0.154);
}

vec4 Lit(COLOR vec4 albedo, vec3 normal) {
    float sheltered = Sheltered(albedo.a);
    float direct = Saturate(dot(normal, sunDirection.xyz));
    // On a wall that the light only grazes, each texel of a shadow's edge would be a long tooth. So such a wall stays
    // in the shade.
    direct *= Saturate(direct * 10.0 - 1.3 + normal.y);
    // From afar a room is dim behind its door, whichever of its walls face the sun.
    direct *= Sunlit(direct > 0.0, 1.0 - sheltered);

    vec3 lamps = LampLight(normal, LampShare(night));
    // The sun dazzles an eye that is used to a room. The moon is faint beside the room's lamp.
    float dazzle = 1.0 + sheltered * min(colorVision * 4.0 - 2.5, 1.0);
    vec3 sun = Sunlight(direct * dazzle, lamps);
    vec3 ambient = AmbientLight(normal * vec3(1.0, 1.0 - 0.6 * sheltered, 1.0));
    ambient = sheltered > 0.0 ? Indoors(ambient, normal, albedo.a) : ambient * mix(albedo.a, 1.0, direct);
    COLOR vec3 reflectance = albedo.rgb * albedo.rgb;
    vec3 light = SeenByDaylight(reflectance) * (sun + ambient) + Shine(normal, normalize(fromEye), sun, ambient) +
                 SeenByLamplight(reflectance, Luminance(reflectance), lamps, sheltered) * lamps;
    return InAir(ToneMap(light), albedo.a);
}
