// A vertex of a mesh, and where it stands. Every draw is instanced.
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 normal;   // w: 1 on slim bars
layout(location = 2) in vec4 color;
layout(location = 3) in vec2 packedUv;   // see Uv32 in mesh_data.h
layout(location = 6) in mat3x4 worldRows;
layout(location = 9) in vec4 tint;
layout(location = 11) in float roomLight;   // 0..1: how much of a room's lamplight falls on the mesh
#define uv (packedUv / 1024.0)

invariant gl_Position;   // so that light which is drawn over a surface fits it exactly

uniform vec2 uvOffset;
uniform vec4 motion;   // x: sway, y: wave height, z: wave phase, w: grass distance

// Place() works these out. They are global, because `invariant` does not hold for what a function takes and returns.
vec3 world;    // the vertex's place in the world
vec3 facing;   // the vertex's normal, still in the mesh's space

#ifdef SKINNED
layout(location = 4) in vec4 boneIndices;
layout(location = 5) in vec4 boneWeights;
layout(location = 10) in float firstBone;
uniform highp sampler2D boneMap;   // the bones of every pose in view, three texels each

mat3x4 WeightedBone(float index, float weight) {
    const int BonesPerRow = 256;
    int bone = int(firstBone + index);
    ivec2 texel = ivec2((bone & (BonesPerRow - 1)) * 3, bone / BonesPerRow);
    return weight * mat3x4(texelFetch(boneMap, texel, 0), texelFetch(boneMap, texel + ivec2(1, 0), 0),
                           texelFetch(boneMap, texel + ivec2(2, 0), 0));
}

void Place(vec3 local) {
    // The heaviest bones come first, and most vertices have one or two.
    mat3x4 skin = mat3x4(0.0);
    vec4 bones = boneIndices;
    vec4 weights = boneWeights;
    do {
        skin += WeightedBone(bones.x, weights.x);
        bones = bones.yzwx;
        weights = vec4(weights.yzw, 0.0);
    } while (weights.x > 0.0);
    facing = vec4(facing, 0.0) * skin;
    world = vec4(vec4(local, 1.0) * skin, 1.0) * worldRows;
}
#elif !defined(TERRAIN) && !defined(GRASS)   // which have their own
void Place(vec3 local) {
    world = vec4(local, 1.0) * worldRows;
    float gust = sin(eye.w * 1.3 + worldRows[0].w * 0.21 + worldRows[2].w * 0.17);
    world.xz += vec2(0.8, 0.6) * (gust * motion.x * local.y * local.y * 0.01);
    float wave = motion.z - uv.x * 7.0 + uv.y * 2.0;
    world.xz += vec2(0.7, 0.7) * (sin(wave) * motion.y * uv.x);
    facing.xz += cos(wave) * min(motion.y * 4.0, 0.5);
}
#endif
