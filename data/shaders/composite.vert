// One triangle over the whole target.
#define PASSED out
#include "composite.glsl"

uniform vec4 window;   // xy: scale and zw: offset from the screen to the view
uniform vec4 view;     // xy: size of a texel, z: least alpha
uniform vec4 tone;
uniform vec4 grading;

void main() {
    screen = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
    gl_Position = vec4(screen, 1.0, 1.0);
    place = screen * window.xy + window.zw;
    texels = vec4(view.xy, 1.0 / view.xy);
    leastAlpha = view.z;
    tint = tone;
    grade = grading;
}
