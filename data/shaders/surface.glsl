// What surface.vert hands on to surface.frag; PASSED is `out` in the one and `in` in the other.
// A software driver fetches every number of a uniform anew for each pixel, at the price of some thirty instructions.
// So there surface.frag reads hardly any: what is the same for all pixels comes as `flat`, which costs next to nothing.
// A GPU reads uniforms for free, and pays for whatever a vertex hands on.

// What some features mean together:
#if defined(WATER) && defined(TRANSLUCENT)
#define PUDDLE
#elif defined(WATER)
#define LAKE        // or the sea
#elif defined(GRAIN) && !defined(TEXTURED)
#define BUILT       // houses, walls, and whatever else a place is built of
#elif defined(TRANSLUCENT) && !defined(TEXTURED) && !defined(UNLIT)
#define MARK        // on the ground; also glass and wires
#endif

// What a vertex's alpha means:
//
//   on                                   in the mesh                              in surface.frag
//   ground                               -                                        how wet it gleams
//   puddles                              how deep they are                        the same
//   grass                                the number of a blade, of 255            -
//   buildings, indoors                   how much daylight arrives, up to 0.8     the same, to an eye used to the sun
//   buildings, outdoors                  1, or a slim bar's mark: see SlimGrowth  how bright their shade is, from 1 on
//   figures and things with a base map   how much of the map shows                the same
//   whatever has holes or is translucent how much it covers                       the same

PASSED vec3 fromEye;        // m
PASSED vec3 worldNormal;
PASSED COLOR vec4 vertexColor;
PASSED COLOR vec4 haze;     // the air before the surface; w: how much of the surface it hides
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
#define IN_ROOMS   // Weapons, for example, are lit by a room's lamps wherever they are carried.
flat PASSED COLOR vec3 roomLamps;
#endif
PASSED vec2 mapUv;
#ifdef GRASS
PASSED vec2 blade;          // x: 0..1 up a fan of blades, and y: x times the number of the blade
PASSED float poolLight;     // of the lamps whose light lies on the ground
PASSED float sunlit;        // 0..1, by vertex: blades overlap so much that a lookup for each pixel would cost too much
#endif
#ifdef WIRE
PASSED vec2 edges;          // how far in from each side of the line, in pixels at 1 m
#endif
#if defined(TERRAIN)
PASSED vec3 grainUv;        // z: height
#elif defined(BUILT)
PASSED vec2 grainUv;
flat PASSED COLOR vec4 pattern;   // 1 for its channel, else 0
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

// How much of the sun arrives where the shadow map answers `lit`. `beyond` is for places that are farther off than
// shadows reach.
float SunShare(float lit, float strength, float beyond) {
    return mix(beyond, 1.0 - (1.0 - lit) * strength, ShadowShare());
}

// Rain wets what faces the sky.
float Wetness(vec3 normal) {
    return toSun.w * Saturate(normal.y * 4.0 - 2.4);
}

uniform vec4 baseColor;   // also shows around a badge
uniform vec4 emission;   // w: 0 adds to what is behind, 1 covers it
uniform vec4 finish;     // x: gloss, y: grain or a figure's relief by night, z: grain repeats per metre, w: faceting
uniform vec4 layerColors[4];

const float MostInRoom = 0.81;      // Rooms go up to 0.8, and the sides of their doors and windows have 0.83.
const float MostSheltered = 0.85;   // The margin is for rounding.
const float WetGloss = 0.7;

#ifdef SOFTWARE
flat PASSED vec4 sunDirection;   // w: shadow strength
flat PASSED vec3 sunColor;
flat PASSED vec4 skyLight;       // from above; w: how much colour the eye sees by this light
flat PASSED vec4 groundLight;    // from below; w: height of a texel of the shadow map
#ifdef TERRAIN
flat PASSED vec4 layers[4];      // their colours; w of the first: faceting
#else
flat PASSED vec4 glow;           // w: 0 adds to what is behind, 1 covers it
flat PASSED vec2 surface;        // x: gloss, y: grain, or how much a figure stands out by night
#endif
#define faceting layers[0].w
#else
#define lampPlaces localPosition
#define lampColors localColor
#define lampAxes localAxis
#define flashPlace flashPosition
#define flashLight flashColor.rgb
#define sunDirection toLight
#define sunColor lightColor.rgb
#define skyLight ambientAbove
#define groundLight vec4(ambientBelow.rgb, nearCascade.w)
#define layers layerColors
#define faceting finish.w
#define glow emission
#define surface finish
#endif
#if defined(BUILT) && !defined(SOFTWARE)
#define gloss max(finish.x, WetGloss * Wetness(worldNormal) * step(MostSheltered, vertexColor.a))
#else
#define gloss surface.x
#endif
#define graininess surface.y
#define nightRelief surface.y
#define colorVision skyLight.w
