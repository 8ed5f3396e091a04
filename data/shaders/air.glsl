// The colour of the air, in display colours.

float Saturate(float value) {
    return clamp(value, 0.0, 1.0);
}

// The air's colour along a ray: that of the clear sky, into which distant things fade. `zenith.w` is the haze's height,
// squared.
vec3 HazeColor(vec3 ray, vec3 toSun, vec3 horizon, vec3 glowTowardSun, vec4 zenith) {
    float towardSun = Saturate(dot(ray, toSun) * 0.6 + 0.4);
    towardSun *= towardSun;
    float height = max(ray.y, 0.0);
    height *= 0.12 + height;
    float glow = towardSun * towardSun;
    return mix(horizon + glowTowardSun * glow, zenith.rgb, height / (height + zenith.w * (1.0 + 1.5 * glow)));
}
