// What surface.vert hands on to surface.frag; PASSED is `out` in the one and `in` in the other.
// A software driver fetches every number of a uniform anew for each pixel, at the price of some thirty instructions.
// So there surface.frag reads hardly any: what is the same for all pixels comes as `flat`, which costs next to nothing.
// A GPU reads uniforms for free, and pays for whatever a vertex hands on.

PASSED vec3 fromEye;        // m
PASSED vec3 worldNormal;
PASSED COLOR vec4 vertexColor;
PASSED COLOR vec4 haze;           // the air before the surface; w: how much of the surface it hides
PASSED vec3 nearShadow;     // in the near and
PASSED vec3 farShadow;      // in the far cascade, -1..1
#if defined(LAMPS) && defined(SOFTWARE)
flat PASSED vec4 lampPlaces[MaxLocalLights];
flat PASSED vec4 lampColors[MaxLocalLights];
flat PASSED vec4 lampAxes[MaxLocalLights];
flat PASSED vec4 flashPlace;
flat PASSED vec3 flashLight;
#endif
#ifdef VERTEX_LAMPS
PASSED COLOR vec3 lampLight;
#elif defined(TEXTURED) && !defined(TERRAIN)
#define IN_ROOMS   // Weapons, for one, which a room's lamps light wherever they are carried.
flat PASSED COLOR vec3 roomLamps;
#endif
#ifdef TEXTURED
PASSED vec2 mapUv;
#endif
#ifdef GRASS
PASSED vec2 blade;          // x: 0..1 up a fan of blades, and y: x times the number of the blade
PASSED float poolLight;     // of the lamps whose light lies on the ground
PASSED float sunlit;        // 0..1; single blades are too many pixels over one another for shadows of their own
#endif
#ifdef WIRE
PASSED vec2 edges;          // how far in from each side of the line, in pixels at 1 m
#endif
#if defined(TERRAIN)
PASSED vec3 grainUv;        // z: height
#elif defined(GRAIN)
PASSED vec2 grainUv;
#ifndef TEXTURED
flat PASSED COLOR vec4 pattern;   // 1 for its channel, else 0
#endif
#endif

// Where to look into the shadow map, in which both cascades lie side by side.
vec3 ShadowPlace() {
    bool isNear = max(abs(nearShadow.x), abs(nearShadow.y)) < 0.97;
    return (isNear ? nearShadow : farShadow) * vec3(0.25, 0.5, 0.5) + vec3(isNear ? 0.25 : 0.75, 0.5, 0.5);
}

// 1 where shadows reach, and 0 beyond.
float ShadowShare() {
    return Saturate((0.98 - max(max(abs(farShadow.x), abs(farShadow.y)), farShadow.z)) * 8.0);
}

// How much of the sun arrives where the shadow map answers `lit`. `beyond` is for what lies farther off than shadows reach.
float SunShare(float lit, float strength, float beyond) {
    return mix(beyond, 1.0 - (1.0 - lit) * strength, ShadowShare());
}

// Of what has a grain and no texture, alpha tells how much daylight arrives within four walls. Out of doors it is more:
// how many times as bright the ambient light is in the shade, at least 1, or before surface.vert the mark of a slim bar.
const float MostSheltered = 0.85;   // Rooms go up to 0.8; the rest is for rounding.

#ifdef SOFTWARE
flat PASSED vec4 sunDirection;   // w: shadow strength
flat PASSED vec3 sunColor;
flat PASSED vec4 skyLight;       // from above; w: how much colour the eye sees by this light
flat PASSED vec4 groundLight;    // from below; w: height of a texel of the shadow map
#ifdef TERRAIN
flat PASSED vec4 layers[4];      // their colours; w of the first: faceting
#else
flat PASSED vec4 glow;           // w: 0 adds to what is behind, 1 covers it
flat PASSED vec2 surface;        // gloss and grain; a figure has none, and how much it stands out by night in its place
#endif
#define faceting layers[0].w
#else
uniform vec4 emission;
uniform vec4 finish;
#define sunDirection toLight
#define sunColor lightColor.rgb
#define skyLight ambientAbove
#define groundLight vec4(ambientBelow.rgb, nearCascade.w)
#define layers layerColors
#define faceting finish.w
#define glow emission
#if defined(GRAIN) && !defined(TEXTURED)   // and shines when it is wet
#define surface vec2(max(finish.x, 0.7 * toSun.w * Saturate(worldNormal.y * 4.0 - 2.4) * step(MostSheltered, vertexColor.a)), finish.y)
#elif defined(SKINNED)
#define surface finish.xw
#else
#define surface finish.xy
#endif
#endif
