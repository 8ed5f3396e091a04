// Weapons, vehicles, plants, flags, wires, marks on the ground: everything that has no file of its own.
#include "paint.glsl"

vec4 Lit(COLOR vec4 albedo, vec3 normal) {
    vec3 lamps = LampLight(normal, LampShare(night));
    vec3 sun = SunlightOn(normal, lamps);
    vec3 ambient = AmbientLight(normal);
#ifdef IN_ROOMS
    ambient += roomLamps;
#endif
    COLOR vec3 reflectance = albedo.rgb * albedo.rgb;
    vec3 byDay = SeenByDaylight(reflectance);
    vec3 byLamps = reflectance;
#ifdef MARK
    byDay = DimmedByNight(byDay);
#elif defined(CUTOUT)
    byLamps = Golden(reflectance);
#endif
    byLamps = SeenByLamplight(byLamps, Luminance(reflectance), lamps);
    vec3 light = byDay * (sun + ambient) + byLamps * lamps + Shine(normal, normalize(fromEye), sun, ambient);
    return InAir(ToneMap(light), albedo.a);
}
