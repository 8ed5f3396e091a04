// What sky.vert hands on to sky.frag; see surface.glsl.

PASSED vec3 throughScreen;   // along the view

flat PASSED vec3 sunPlace;
flat PASSED vec3 horizon;
flat PASSED vec3 horizonGlow;   // toward the sun
flat PASSED vec4 clearSky;      // w: the haze's height, squared
flat PASSED vec4 sunDisc;       // w: brightness of the stars
flat PASSED vec4 toMoon;        // w: brightness of the moon
flat PASSED vec4 cloudLit;      // w: opacity
flat PASSED vec4 cloudShade;    // w: scale
flat PASSED vec4 cloudShape;    // x: threshold, y: sharpness, zw: drift
flat PASSED vec2 sunward;       // over the ground
