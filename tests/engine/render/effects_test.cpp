/*
 * Runs particle systems, trails and decals in a test world and checks them by particle counts or
 * by the colours of a drawn picture. Frame and RunFor let time pass, Draw then renders the state
 * reached, and At samples the picture at a point of the world. Some tests move or switch an entity
 * just before drawing, which pins down what must take effect without another frame.
 */
#include "engine/render/marks.h"
#include "engine/render/particles.h"
#include "stage.h"

namespace Testing {
namespace {

using namespace Engine;

class EffectsTest : public Stage {
protected:
    static ParticleSystem& AddSystem(ParticleSettings settings) {
        return CreateEntity("Effect").Add<ParticleSystem>(std::move(settings));
    }
};

TEST_F(EffectsTest, EmissionFollowsTimeDistanceBurstsAndTheLimit) {
    // The counts are those after 120 frames, or 2 s, in which the emitter moves 119 * 0.1 = 11.9
    // m. By distance that gives 11.9 * 3, about 36. One round gives 4 + 20 * 0.5 = 14. Rounds of
    // 0.7 s start at 0, 0.7 and 1.4 and give 3 * 5 = 15. The delay leaves 0.5 * 10 = 5. A lifetime
    // of 9 s outlasts the run, so particles die only in the dying case.
    const struct {
        const char* name;
        ParticleSettings settings;
        int expected;
    } cases[] = {
        {"by time", {.rate = 10, .lifetime{9}}, 20},
        {"by distance", {.ratePerMetre = 3, .lifetime{9}}, 36},
        {"one round", {.loops = false, .duration = 0.5f, .burst = 4, .rate = 20, .lifetime{9}}, 14},
        {"a burst each round", {.duration = 0.7f, .burst = 5, .lifetime{9}}, 15},
        {"delayed", {.delay = 1.5f, .rate = 10, .lifetime{9}}, 5},
        {"dying", {.rate = 10, .lifetime{0.5f}}, 5},
        {"limited", {.rate = 1e9f, .maxParticles = 7, .lifetime{9}}, 7},
        {"waiting for Play", {.playsOnEnable = false, .burst = 9, .rate = 10, .lifetime{9}}, 0},
    };
    for (const auto& [name, settings, expected] : cases) {
        ParticleSystem& system = AddSystem(settings);
        for (int frame = 0; frame < 120; ++frame) {
            system.GetEntity().SetPosition({0.1f * static_cast<float>(frame), 0, 0});
            world.Frame();
        }
        EXPECT_NEAR(system.ParticleCount(), expected, 1) << name;
    }
}

TEST_F(EffectsTest, PlayAndStopReachChildrenAndLetParticlesLiveOut) {
    const ParticleSettings settings{.playsOnEnable = false, .rate = 30};
    ParticleSystem& parent = AddSystem(settings);
    auto& child = parent.GetEntity().AddChild("Sparks").Add<ParticleSystem>(settings);
    parent.Play();
    world.RunFor(0.5);
    parent.Stop();
    world.RunFor(0.3);
    // Half a second at 30 per second makes 15, and 0.3 s after the stop they must still be there.
    EXPECT_NEAR(child.ParticleCount(), 15, 1);
    world.RunFor(1);
    EXPECT_FALSE(parent.IsAlive() || child.IsAlive());

    // Emit works at once, even on a stopped system, while deactivating the entity discards its
    // particles.
    parent.Emit(3);
    EXPECT_EQ(parent.ParticleCount(), 3);
    parent.GetEntity().SetActive(false);
    EXPECT_EQ(parent.ParticleCount(), 0);
}

TEST_F(EffectsTest, WhatFallsEndsOnWhatIsBelowAndIsNotBornUnderIt) {
    constexpr float Roof = 2;  // m above the ground, right of the middle
    ParticleSystem& rain = AddSystem({.playsOnEnable = false, .lifetime{9}, .speed{5}});
    // Divides the height above roof or ground by the speed: 6 / 5 = 1.2 s on the left and (6 - 2)
    // / 5 = 0.8 s on the right. Under the roof the result is negative, (1 - 2) / 5, and no
    // particle may be born.
    rain.secondsToImpact = [](Vec3 place, Vec3 velocity) {
        return (place.y - (place.x > 0 ? Roof : 0)) / glm::length(velocity);
    };
    for (const Vec3& place : {Vec3(-1, 6, 0), Vec3(1, 6, 0), Vec3(1, 1, 0)}) {
        rain.GetEntity().SetPosition(place);
        rain.Emit(1);
    }
    EXPECT_EQ(rain.ParticleCount(), 2);
    world.RunFor(1);
    EXPECT_EQ(rain.ParticleCount(), 1);
    world.RunFor(0.4);
    EXPECT_EQ(rain.ParticleCount(), 0);
}

TEST_F(EffectsTest, ParticlesMoveAndChangeColourOverTheirLife) {
    ParticleSystem& system = AddSystem({.loops = false,
                                        .burst = 1,
                                        .lifetime{2},
                                        .speed{4},
                                        .size{2},
                                        .colorOverLife{{{0.1f, Red}, {0.4f, Green}}},
                                        .look{Sprite::Glow, SpriteLighting::Glowing}});
    system.GetEntity().SetEulerAngles({0, 90, 0});
    world.Frame();
    Draw();
    EXPECT_TRUE(Looks(At({}), Red));
    // The emitter leaves after the burst, and the particle must not go with it. Turned by 90
    // degrees, it flies along +x and is 4 m away after 1 s, at half of its life and so past the
    // green key at 0.4.
    system.GetEntity().SetPosition({0, 50, 0});
    world.RunFor(1);
    Draw();
    EXPECT_TRUE(Looks(At({4, 0, 0}), Green));
    EXPECT_TRUE(Looks(At({}), Colors::Black));
}

TEST_F(EffectsTest, AFlashShorterThanAFrameIsStillSeenAtItsMuzzle) {
    ParticleSystem& flash = AddSystem({.loops = false,
                                       .burst = 1,
                                       .lifetime{0.001f},
                                       .size{2},
                                       .color = Red,
                                       .followsEmitter = true,
                                       .look{Sprite::Flash, SpriteLighting::Additive}});
    world.Frame();
    // The move comes after the frame, so drawing must use the emitter's present place.
    flash.GetEntity().SetPosition({3, 0, 0});
    Draw();
    EXPECT_TRUE(Looks(At({3, 0, 0}), Red));
}

TEST_F(EffectsTest, ATrailLiesAlongTheWayAndFades) {
    auto& trail = CreateEntity("Rocket").Add<Trail>();
    trail.width = 1;
    trail.look.lighting = SpriteLighting::Additive;
    for (int frame = -10; frame <= 10; ++frame) {
        trail.GetEntity().SetPosition({0.6f * static_cast<float>(frame), 0, 0});
        world.Frame();
    }
    Draw();
    // The emitter passed x = 4 later than x = -4, so the trail has faded less there.
    EXPECT_GT(At({4, 0, 0}).r, At({-4, 0, 0}).r + 0.2f);
    EXPECT_GT(At({-4, 0, 0}).r, 0.2f);
    EXPECT_TRUE(Looks(At({0, 1, 0}), Colors::Black));
    world.RunFor(1);
    Draw();
    EXPECT_TRUE(Looks(At({4, 0, 0}), Colors::Black));
}

TEST_F(EffectsTest, ADecalMarksItsSurfaceUntilItsTimeIsUpAndAgainWhenReused) {
    AddCube({}, Flat(Green));
    Entity& hole = CreateEntity("Hole").SetPose({0, 0, -1}, LookRotation({0, 0, -1}));
    hole.Add<Decal>(std::vector{Sprite::Splat}, 1.5f, Colors::Black).lifetime = 2;
    Draw();
    EXPECT_TRUE(Looks(At({}), Colors::Black));
    world.RunFor(2.1);
    Draw();
    EXPECT_TRUE(Looks(At({}), Green));
    // Switching the entity off and on must start the decal's time again.
    hole.SetActive(false).SetActive(true);
    Draw();
    EXPECT_TRUE(Looks(At({}), Colors::Black));
}

}  // namespace
}  // namespace Testing
