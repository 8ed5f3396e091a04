// Shades every mesh. Texture lookups are expensive, so each has a feature of its own. Little else has, because every
// mix of features is another program, which takes a software driver a tenth of a second to build.
#include "frame.glsl"
#include "lighting.glsl"
#define PASSED in
#include "surface.glsl"
out COLOR vec4 pixel;

uniform highp sampler2DShadow shadowMap;
uniform sampler2D baseMap;
uniform sampler2D secondMap;
uniform sampler2D thirdMap;
uniform sampler2D noiseMap;
uniform vec4 layerCells[3];   // xy: size and zw: corner of a cell in its atlas

// Each kind of surface has a file with two functions:
//
//   vec4 Albedo(inout vec3 normal)       its own colour, which may leave holes and bend the normal
//   vec4 Lit(vec4 albedo, vec3 normal)   the pixel: the light that the surface reflects, and the air before it
#include "shading.glsl"
#if defined(TERRAIN)
#include "ground.frag"
#elif defined(WATER)
#include "water.frag"
#elif defined(GRASS)
#include "grass.frag"
#elif defined(SKINNED)
#include "figure.frag"
#elif defined(BUILT)
#include "built.frag"
#else
#include "thing.frag"
#endif

void main() {
    night = Night(colorVision);
    vec3 normal = normalize(worldNormal);
#ifndef GRASS   // which is lit like the ground that it stands on, from either side
    normal = gl_FrontFacing ? normal : -normal;
#endif
    COLOR vec4 albedo = Albedo(normal);
#ifdef UNLIT
    pixel = InAir(albedo.rgb, albedo.a);
#else
    pixel = Lit(albedo, normal);
#endif
}
