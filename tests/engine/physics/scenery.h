/*
 * Builds the scenery that the physics tests share: colliders on entities of their own, a height
 * field from a formula, a textured square and a tolerant comparison of points. Block and Floor go
 * through Place. Ground and Sheet make no entity, so a test has to pass their result on.
 */
#pragma once

#include <cmath>
#include <functional>

#include <gtest/gtest.h>

#include "engine/physics/collision_geometry.h"
#include "engine/physics/physics.h"
#include "support/basics/test_app.h"

namespace Testing {

using namespace Engine;

inline Collider& Place(ColliderShape shape, Vec3 position, Vec3 angles = {}, Solidity solidity = Solidity::Solid) {
    return CreateEntity("Scenery").SetPose(position, Euler(angles)).Add<Collider>(std::move(shape), solidity);
}

inline Collider& Block(Vec3 low, Vec3 high) {
    return Place(ColliderShape::Box(high - low), (low + high) / 2.0f);
}

/// Adds a floor whose top is at height 0.
inline Collider& Floor() {
    return Block({-50, -1, -50}, {50, 0, 50});
}

/// Ground with its corner at the origin.
inline std::shared_ptr<const HeightField> Ground(int samples, float cellSize,
                                                 const std::function<float(float x, float z)>& height) {
    // Rows run along z and columns along x. There is one cell fewer than samples, so 257 samples 4
    // m apart cover 256 * 4 = 1024 m.
    std::vector<float> heights;
    for (int row = 0; row < samples; ++row) {
        for (int column = 0; column < samples; ++column) {
            heights.push_back(height(column * cellSize, row * cellSize));
        }
    }
    return std::make_shared<HeightField>(samples, samples, cellSize, std::move(heights));
}

inline float Hills(float x, float z) {
    return 20 + 6 * std::sin(x / 23) * std::cos(z / 31) + 0.6f * std::sin(x / 3.1f + z / 4.3f);
}

/// A square that faces -z, with texture coordinates 0..1 along x and y.
inline ColliderShape Sheet(float halfSide) {
    // With this winding (b - a) x (c - a) points to -z for both triangles.
    MeshData mesh{.indices = {0, 2, 1, 1, 2, 3}};
    for (const Vec2& uv : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1)}) {
        mesh.vertices.push_back({.position = Vec3(uv * 2.0f - 1.0f, 0) * halfSide, .uv = uv});
    }
    return ColliderShape::Mesh(std::make_shared<CollisionMesh>(std::make_shared<MeshData>(mesh)));
}

// A NaN coordinate fails too, because the comparison is then false.
inline testing::AssertionResult Near(Vec3 actual, Vec3 expected, float tolerance = 0.005f) {
    if (glm::distance(actual, expected) <= tolerance) {
        return testing::AssertionSuccess();
    }
    return testing::AssertionFailure() << "it is (" << actual.x << ", " << actual.y << ", " << actual.z << ")";
}

}  // namespace Testing
