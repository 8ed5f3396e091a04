/*
 * Gives rendering tests a fixture that draws into an offscreen display and reads colours back at
 * points of the world. A test places entities, calls Draw and then asks At, which looks into the
 * picture that the last Draw left in the fixture. Looks compares such a colour with a wanted one
 * within a small tolerance.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/mesh/primitives.h"
#include "engine/render/camera.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/renderer.h"
#include "support/basics/test_app.h"

namespace Testing {

inline constexpr Engine::Color Red{1, 0, 0};
inline constexpr Engine::Color Green{0, 1, 0};
inline constexpr Engine::Color Blue{0, 0, 1};

inline float Brightness(Engine::Color color) {
    return (color.r + color.g + color.b) / 3;
}

inline ::testing::AssertionResult Looks(Engine::Color seen, Engine::Color wanted) {
    if (glm::distance(Engine::Channels(seen), Engine::Channels(wanted)) < 0.08f) {
        return ::testing::AssertionSuccess();
    }
    return ::testing::AssertionFailure() << "saw " << seen.ToHex() << " at " << seen.a << ", not " << wanted.ToHex();
}

/// A small screen, and a camera 10 m south of the origin that looks at it against black.
class Stage : public ::testing::Test {
protected:
    Stage() {
        camera.GetEntity().SetPosition({0, 0, -10});
        camera.background = Engine::Colors::Black;
    }

    static Engine::MaterialRef Flat(Engine::Color color) {
        return Engine::Material("Flat", Engine::Shading::Unlit)
            .SetColor(Engine::MaterialProperty::BaseColor, color)
            .Share();
    }

    // The shared cube is 2 m wide, so one placed at the origin turns its front face to the camera
    // at z = -1, 9 m away.
    Engine::MeshRenderer& AddCube(Engine::Vec3 position, Engine::MaterialRef material = nullptr) {
        return Engine::CreateEntity("Cube").SetPosition(position).Add<Engine::MeshRenderer>(cube, std::move(material));
    }

    const Engine::FrameStatistics& Draw() {
        picture = renderer.Screenshot(display);
        return renderer.LastFrame();
    }

    /// The last picture's colour at a point of the world.
    Engine::Color At(Engine::Vec3 point) const {
        const Engine::Vec2 pixel = Engine::Vec2(camera.WorldToScreen(point)) / Engine::Vec2(display.Size());
        // WorldToScreen counts y from the bottom and Sample from the top, hence the flip.
        return picture.Sample({pixel.x, 1 - pixel.y});
    }

    // Has to stay the first member: the camera and the cube below are made while it lives, and
    // members are destroyed in reverse order.
    TestApp world;
    Engine::OffscreenDisplay display{{320, 180}};
    Engine::Renderer& renderer = Engine::Shared<Engine::Renderer>();
    Engine::Camera& camera = Engine::CreateEntity("Camera").Add<Engine::Camera>();
    Engine::MeshRef cube = Engine::Box(Engine::Vec3(2)).ToSharedMesh();
    Engine::Image picture;
};

}  // namespace Testing
