// Lakes and the sea, and puddles: water that one sees through.

vec3 Rippled(vec3 normal, vec2 ripple) {
    // From above and afar, single ripples would look like gravel.
    return normalize(normal + vec3(ripple.x, 0.0, ripple.y) * (0.3 * min(Closeness(25.0), 1.0)));
}

#ifdef LAKE

COLOR vec4 Albedo(inout vec3 normal) {
    vec2 place = fromEye.xz + eye.xz;
    vec2 drift = vec2(0.011, 0.007) * eye.w;
    vec2 ripple = texture(noiseMap, place * 0.09 + drift).rb - texture(noiseMap, place.yx * 0.23 - 2.0 * drift).br;
    normal = Rippled(normal, ripple);
    return vertexColor;
}

vec4 Lit(COLOR vec4 albedo, vec3 normal) {
    vec3 lamps = LampLight(normal, LampShare(night));
    vec3 sun = SunlightOn(normal, lamps);
    vec3 ambient = skyLight.rgb;   // A lake lies open to the sky.
    COLOR vec3 reflectance = albedo.rgb * albedo.rgb;
    vec3 light = SeenByDaylight(reflectance) * (sun + ambient) +
                 SeenByLamplight(reflectance, Luminance(reflectance), lamps) * lamps;

    vec3 ray = normalize(fromEye);
    float grazing = Grazing(normal, ray);
    COLOR vec3 color = ToneMap(light + sun * (Highlight(normal, ray) * 0.5));
    color = mix(color, HazeColor(reflect(ray, normal)), 0.08 + 0.72 * grazing * grazing);
    // A lake's vertices lie far away in the haze, and would spread it over the water at one's feet. So it is worked out
    // for each pixel.
    return vec4(mix(color + glow.rgb, haze.rgb, FogAmount(dot(fromEye, ray), 0.0)), 1.0);
}

#else

// Drops of rain, each in a square of its own, send out rings.
vec3 RainedOn(vec3 normal, vec2 place) {
    vec2 square = floor(place * 3.0);
    float chance = fract(sin(dot(square, vec2(12.99, 78.23))) * 437.58);
    float age = fract(eye.w * 1.1 + chance);
    vec2 fromDrop = fract(place * 3.0) - 0.3 - 0.4 * vec2(chance, fract(chance * 7.0));
    float range = length(fromDrop) + 0.001;
    float ring = Saturate(1.0 - abs(range - 0.3 * age) * 16.0) * (1.0 - age) * toSun.w;
    return normalize(normal + vec3(fromDrop.x, 0.0, fromDrop.y) * (ring * 0.5 / range));
}

COLOR vec4 Albedo(inout vec3 normal) {
    vec2 place = fromEye.xz + eye.xz;
    vec2 drift = vec2(0.011, 0.007) * eye.w;
    vec4 noise = texture(noiseMap, place * 0.31);   // This noise lies still, because it also frays the shore.
    vec2 ripple = noise.rb - texture(noiseMap, place.yx * 0.05 - drift).br;
    normal = RainedOn(Rippled(normal, ripple), place);
    float depth = Saturate((vertexColor.a - 0.1 - 0.7 * noise.g) * 4.0);
    return vec4(vertexColor.rgb, depth);
}

// A puddle shows its surroundings as a dark band below an uneven skyline.
vec3 Surroundings(vec3 ray) {
    vec3 air = HazeColor(ray);
    float skyline = 0.1 + 0.03 * sin(ray.x * 17.0) + 0.025 * sin(ray.z * 29.0);
    air *= 0.6 + 0.4 * Saturate((ray.y - skyline) * 14.0);
    // Muddy water has little of the sky's blue. By night it would be a black stain on moonlit ground.
    air = mix(vec3(0.85, 1.0, 1.0) * Luminance(air), air, 0.42);
    return air * (1.0 + 0.875 * night);
}

vec4 Lit(COLOR vec4 albedo, vec3 normal) {
    vec3 lamps = LampLight(normal, 1.0);
    vec3 sun = SunlightOn(normal, lamps);
    vec3 ambient = AmbientLight(normal);
    COLOR vec3 reflectance = albedo.rgb * albedo.rgb;
    vec3 light = SeenByDaylight(reflectance) * (sun + ambient) +
                 SeenByLamplight(reflectance, Luminance(reflectance), lamps) * lamps;

    vec3 ray = normalize(fromEye);
    COLOR vec3 color = ToneMap(light + Shine(normal, ray, sun, ambient));
    float mirrored = (0.2 + 0.75 * Grazing(normal, ray)) * albedo.a;   // A puddle's edge is only mud.
    color = mix(color, Surroundings(reflect(ray, normal)), mirrored);
    return InAir(color, mix(albedo.a, 1.0, mirrored));
}

#endif
