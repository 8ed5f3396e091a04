// One triangle over the whole target, at the far plane.
#include "frame.glsl"
#define PASSED out
#include "sky.glsl"

uniform mat4 rayFromScreen;
uniform vec4 sun;
uniform vec4 moon;
uniform vec4 litCloud;
uniform vec4 shadedCloud;
uniform vec4 cloudForm;

void main() {
    vec2 screen = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
    gl_Position = vec4(screen, 1.0, 1.0);
    throughScreen = (rayFromScreen * vec4(screen, 1.0, 0.0)).xyz;
    sunPlace = toSun.xyz;
    horizon = fogColor.rgb;
    horizonGlow = fogGlow.rgb;
    clearSky = zenith;
    sunDisc = sun;
    toMoon = moon;
    cloudLit = litCloud;
    cloudShade = shadedCloud;
    cloudShape = cloudForm;
    sunward = toLight.xz;
}
