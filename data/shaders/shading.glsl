// What all lit surfaces have in common.

float night;   // 0 by any daylight, and 1 by moonlight alone

// 1 at a distance of so many metres, more from nearer by, and less from farther off.
float Closeness(float metres) {
    return metres * gl_FragCoord.w;
}

// ---- By day and by moonlight

vec2 QuarterTurn(vec2 way) {
    return vec2(-way.y, way.x);
}

// How much of the sun or moon arrives by the shadow map. One lookup is enough, except where its texels disagree: there
// a shadow ends, in steps. Four lookups around the place then tell which way the edge runs, and two more along the edge
// where it would run without steps. All share one loop, which tests last: a software driver runs the body of any loop
// for every pixel. See SunShare for `beyond`.
float Sunlit(bool facesSun, float beyond) {
    const float AtEdge = 7.0;
    vec3 place = ShadowPlace();
    vec2 texel = vec2(0.5, 1.0) * groundLight.w;
    vec2 offset = vec2(0.0);   // in texels
    vec2 slope = vec2(0.0);    // from the shade into the light
    float along = 0.0;
    float lookups = 0.0;
    float needed = 1.0;
    do {
        float lit = textureLod(shadowMap, place + vec3(offset * texel, 0.0), 0.0);
        slope += lit * offset;
        along += lookups < 1.0 || lookups > 4.0 ? lit : 0.0;
#ifndef CUTOUT   // on whose leaves nobody sees the steps
        needed = facesSun && lookups < 1.0 && abs(lit - 0.5) < 0.499 ? AtEdge : needed;
#endif
        ++lookups;
        offset = lookups == 1.0 ? vec2(1.2, -0.45)
               : lookups == 5.0 ? QuarterTurn(slope)
               : lookups == 6.0 ? -offset
                                : QuarterTurn(offset);
    } while (lookups < needed);
    // The mean of the three along the edge is blurred, so it gets more contrast.
    float lit = needed == AtEdge ? Saturate(along * 0.47 - 0.2) : along;
    return SunShare(lit, sunDirection.w, beyond);
}

// The light that arrives from the sun or moon. Beside a lamp the moon counts for nothing. Otherwise its shadows would
// be brown in a pale pool of light.
vec3 Sunlight(float share, vec3 lamps) {
    return sunColor * (share / (1.0 + 10.0 * night * lamps.g));
}

vec3 SunlightOn(vec3 normal, vec3 lamps) {
    float direct = Saturate(dot(normal, sunDirection.xyz));
    return Sunlight(direct * Sunlit(direct > 0.0, 1.0), lamps);
}

// The sky's light from above and the ground's from below. It is a little brighter from the sun's side and from the
// east, so that forms still show in the shade.
vec3 AmbientLight(vec3 normal, float fromSunside, float fromEast) {
    float side = 1.0 + fromSunside * dot(normal.xz, sunDirection.xz) + fromEast * normal.x;
    return mix(groundLight.rgb, skyLight.rgb, normal.y * 0.5 + 0.5) * side;
}

vec3 AmbientLight(vec3 normal) {
    return AmbientLight(normal, 0.22, 0.08);
}

// Bright ground around a shadow reflects warm light into it. With the sky's light alone, earth would look like black
// asphalt.
vec3 LightIntoShadow(float lit) {
    return sunColor * vec3(0.075, 0.057, 0.035) * ((1.0 - lit) * sunDirection.y);
}

// The colour that a surface shows. By moonlight it keeps most of it, so that earth, grass and walls do not all look
// alike.
vec3 SeenByDaylight(vec3 reflectance) {
    return mix(vec3(Luminance(reflectance)), reflectance, max(colorVision, 0.7));
}

// Dims pale surfaces by moonlight, because gravel and the marks on it would look like ice.
vec3 DimmedByNight(vec3 seen) {
    float dimming = 2.5 * night;
    return seen * min((1.0 + 0.15 * dimming) / (1.0 + Luminance(seen) * dimming), 1.0);
}

// ---- By lamplight

// `share` is how much of the lamps' light counts. A flash counts in full.
vec3 LampLight(vec3 normal, float share) {
#ifdef LAMPS
    return share * LocalLight(fromEye, normal, lampPlaces, lampColors, lampAxes) +
           Flash(fromEye, normal, flashPlace, flashLight);
#elif defined(VERTEX_LAMPS)
    return lampLight;
#else
    return vec3(0.0);
#endif
}

// There is little green in warm light: leaves, grass and camouflage are a dim gold in it.
vec3 Golden(vec3 reflectance) {
    return vec3(reflectance.r, min(reflectance.g, 0.45 * reflectance.g + 0.45 * reflectance.r), reflectance.b);
}

// Where little lamplight arrives by night, things show its colour, but none of their own: they are as bright as `grey`.
// In a room they show more, because the eye is used to that light.
vec3 SeenByLamplight(vec3 reflectance, float grey, vec3 lamps, float indoors) {
    float colored = Saturate(lamps.g * 5.0 + 3.0 * colorVision - 1.3 + 0.2 * indoors);
    return mix(vec3(grey), reflectance, colored);
}

vec3 SeenByLamplight(vec3 reflectance, float grey, vec3 lamps) {
    return SeenByLamplight(reflectance, grey, lamps, 0.0);
}

#ifndef TERRAIN
// ---- What shines, and what glows by itself

// 0 where the eye looks straight at the surface, and 1 where it looks along it.
float Grazing(vec3 normal, vec3 ray) {
    float grazing = 1.0 - Saturate(-dot(normal, ray));
    return grazing * grazing;
}

// The sun's mirror image: wide and faint on cloth, small and bright on glass.
float Highlight(vec3 normal, vec3 ray) {
    float shine = gloss;
    float mirrored = Saturate(dot(normal, normalize(sunDirection.xyz - ray)));
    float sharpness = 8.0 + 200.0 * shine * shine * shine;
    float highlight = mirrored / (sharpness - sharpness * mirrored + mirrored);
    return highlight * highlight;
}

vec3 Shine(vec3 normal, vec3 ray, vec3 sun, vec3 ambient) {
    float grazing = Grazing(normal, ray);
    return (sun * (Highlight(normal, ray) * 0.6) + ambient * (0.03 + 0.45 * grazing * grazing)) * gloss;
}

// The pixel of a surface that shows this colour, with the air before it.
vec4 InAir(COLOR vec3 color, COLOR float alpha) {
    color += glow.rgb;
#ifdef TRANSLUCENT
    vec4 covering = vec4(mix(color, haze.rgb * glow.w, haze.w), glow.w) * alpha;
#ifdef UNLIT
    // Light at its full strength, as in lit windows, covers what is behind it. If it were added to a street lamp's,
    // both would turn lemon yellow.
    covering.a = max(covering.a, gloss * Saturate(alpha * 2.5 - 1.5) * (1.0 - haze.w));
#endif
    return covering;
#else
    return vec4(mix(color, haze.rgb, haze.w), 1.0);
#endif
}
#endif
