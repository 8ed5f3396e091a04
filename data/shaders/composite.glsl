// What composite.vert hands on to composite.frag; see surface.glsl.

PASSED vec2 screen;   // -1..1
PASSED vec2 place;    // in the view

flat PASSED vec4 texels;       // of the view; xy: the size of one, zw: their number
flat PASSED float leastAlpha;  // 1 leaves colours multiplied by their alpha
flat PASSED vec4 tint;         // w: saturation
flat PASSED vec4 grade;        // x: contrast, y: vignette, z: grain, w: seconds
