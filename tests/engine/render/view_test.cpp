/*
 * Draws small scenes and checks the pixels or counts that come back, for cameras, layers, shadows,
 * lights, fog, quality settings, post effects, photographs and displays. Typically a test changes
 * a field, calls Draw, which picks the change up, and reads the new picture with At. In the tests
 * of lamps, a black sun and black ambience take away other light, so a lit spot on the wall is a
 * lamp's doing.
 */
#include <algorithm>

#include "engine/core/files.h"
#include "engine/render/gpu/device.h"
#include "engine/render/gpu/program.h"
#include "engine/render/photograph.h"
#include "engine/render/texture.h"
#include "stage.h"
#include "support/basics/expected_errors.h"

namespace Testing {
namespace {

using namespace Engine;
using ViewTest = Stage;

TEST_F(ViewTest, ScreenPointsCountFromTheBottomLeftWithNegativeDepthBehind) {
    renderer.SetScreenSize({1280, 720});
    camera.fieldOfView = 90;
    // At 90 degrees and a depth of 10 m, the half height of 360 pixels spans 10 m, which makes 36
    // pixels a metre: (5, 10) lands at 640 + 180 and 360 + 360.
    EXPECT_LT(glm::distance(camera.WorldToScreen({0, 0, 0}), Vec3(640, 360, 10)), 0.01f);
    EXPECT_LT(glm::distance(camera.WorldToScreen({5, 10, 0}), Vec3(820, 720, 10)), 0.01f);
    EXPECT_FLOAT_EQ(camera.WorldToScreen({0, 0, -14}).z, -4);
    // The depth is 0 here, so a plain division by it would give infinity.
    EXPECT_TRUE(IsFinite(camera.WorldToScreen({1, 0, -10})));
}

TEST_F(ViewTest, TheCameraEnabledLastDrawsUnlessAnotherHasPriority) {
    Camera& second = CreateEntity("Second").Add<Camera>();
    EXPECT_EQ(Camera::Active().Get(), &second);
    second.SetEnabled(false);
    EXPECT_EQ(Camera::Active().Get(), &camera);
    camera.priority = 1;
    second.SetEnabled(true);
    EXPECT_EQ(Camera::Active().Get(), &camera);
    camera.GetEntity().Destroy();
    second.SetEnabled(false);
    // Destruction takes effect at the end of a frame. The fixture's camera reference is dead from
    // here on, so At may not be used in the rest of this test.
    world.Frame();
    EXPECT_FALSE(Camera::Active());
    EXPECT_EQ(Draw().drawCalls, 0);
}

TEST_F(ViewTest, CulledLayersAreAbsent) {
    AddCube({-4, 2, 0}, Flat(Red)).GetEntity().SetLayer(3);
    AddCube({4, 0, 0}, Flat(Green)).GetEntity().SetLayer(31);
    Draw();
    EXPECT_TRUE(Looks(At({-4, 2, 0}), Red));
    EXPECT_TRUE(Looks(At({4, 0, 0}), Green));

    camera.layerMask = ~MaskOf(3);
    Draw();
    EXPECT_TRUE(Looks(At({-4, 2, 0}), Colors::Black));
    EXPECT_TRUE(Looks(At({4, 0, 0}), Green));

    camera.layerMask = AllLayers;
    // This cube's nearest point is about 9.5 m from the camera, past the 8 m now allowed to its
    // layer.
    camera.cullDistances[31] = 8;
    Draw();
    EXPECT_TRUE(Looks(At({-4, 2, 0}), Red));
    EXPECT_TRUE(Looks(At({4, 0, 0}), Colors::Black));
}

TEST_F(ViewTest, AShadowDarkensTheGroundInBothCascadesAtEveryQuality) {
    // The light falls at 45 degrees towards the east, so a cube 4 m up at x = -4 throws its shadow
    // on x = 0.
    CreateEntity("Sun").SetEulerAngles({45, 90, 0}).Add<Light>(Light::Kind::Directional, Colors::White, 1.5f);
    CreateEntity("Ground").Add<MeshRenderer>(
        BoxBetween({-50, -1, -50}, {50, 0, 50}).Paint({0.5f, 0.5f, 0.5f}).ToSharedMesh());
    camera.GetEntity().SetPosition({0, 8, -10}).LookAt({0, 0, 2});
    MeshRenderer& near = AddCube({-4, 4, -3}, Flat(Red));
    AddCube({-4, 4, 16});
    // Dividing by a lit point at the same z cancels differences in brightness between quality
    // levels. No cube stands at z = 6, so the ratio there has to be 1.
    const auto shade = [&](float z) { return Brightness(At({0, 0, z})) / Brightness(At({5, 0, z})); };
    for (int quality = 0; quality < QualityLevelCount; ++quality) {
        renderer.SetQualityIndex(quality);
        Draw();
        EXPECT_LT(shade(-3), 0.75f) << quality;
        EXPECT_LT(shade(16), 0.75f) << quality;
        EXPECT_NEAR(shade(6), 1, 0.02f) << quality;
    }

    near.shadows = Shadows::Only;
    Draw();
    EXPECT_LT(shade(-3), 0.75f);
    EXPECT_FALSE(Looks(At({-4, 4, -3}), Red));

    near.shadows = Shadows::Off;
    Draw();
    EXPECT_NEAR(shade(-3), 1, 0.02f);
    EXPECT_TRUE(Looks(At({-4, 4, -3}), Red));
}

TEST_F(ViewTest, LocalLightsKeepToTheirRangeAndCone) {
    CreateEntity("No sun").Add<Light>(Light::Kind::Directional, Colors::Black);
    Ambience& ambience = CreateEntity("Dark").Add<Ambience>();
    ambience.above = ambience.below = Colors::Black;
    CreateEntity("Wall").Add<MeshRenderer>(BoxBetween({-20, -9, 0}, {20, 9, 1}).ToSharedMesh());
    CreateEntity("Lamp").SetPosition({-6, 0, -1}).Add<Light>(Light::Kind::Point, Red, 6, 3);
    CreateEntity("Torch").SetPosition({5, 0, -4}).Add<Light>(Light::Kind::Spot, Green, 6, 30);
    Draw();
    EXPECT_TRUE(Looks(At({-6, 0, 0}), Red));
    EXPECT_TRUE(Looks(At({5, 0, 0}), Green));
    // This point is 4.1 m from the lamp, whose range is 3 m. The next is 3 m beside the torch's
    // axis and 4 m ahead of it, about 37 degrees off and outside the cone.
    EXPECT_TRUE(Looks(At({-2, 0, 0}), Colors::Black));
    EXPECT_TRUE(Looks(At({8, 0, 0}), Colors::Black));
}

TEST_F(ViewTest, AFlashShinesAndPutsNoLampOut) {
    CreateEntity("No sun").Add<Light>(Light::Kind::Directional, Colors::Black);
    Ambience& ambience = CreateEntity("Dark").Add<Ambience>();
    ambience.above = ambience.below = Colors::Black;
    CreateEntity("Wall").Add<MeshRenderer>(BoxBetween({-20, -9, 0}, {20, 9, 1}).ToSharedMesh());
    std::vector<Ref<Light>> lamps;
    // With a range of 2.5 m and at least 3 m between lamps, the spot before a lamp is lit by that
    // lamp alone. The four lamps fill the places for local lights, and the flash has to shine
    // without taking one from them.
    for (const float x : {-7.5f, -4.5f, 4.5f, 7.5f}) {
        lamps.push_back(CreateEntity("Lamp").SetPosition({x, 0, -1}).Add<Light>(Light::Kind::Point, Red, 6, 2.5f));
    }
    CreateEntity("Shot").SetPosition({0, 0, -1}).Add<Light>(Light::Kind::Point, Green, 6, 2.5f).isFlash = true;
    Draw();
    for (const Ref<Light>& lamp : lamps) {
        EXPECT_TRUE(Looks(At(lamp->GetEntity().Position() + Axis::Forward), Red));
    }
    EXPECT_TRUE(Looks(At({}), Green));

    lamps.front()->SetEnabled(false);
    Draw();
    EXPECT_TRUE(Looks(At({}), Green)) << "in the free place";
}

TEST_F(ViewTest, ALampThatGivesUpItsPlaceFadesBeforeTheNextTakesItOver) {
    CreateEntity("No sun").Add<Light>(Light::Kind::Directional, Colors::Black);
    Ambience& ambience = CreateEntity("Dark").Add<Ambience>();
    ambience.above = ambience.below = Colors::Black;
    CreateEntity("Wall").Add<MeshRenderer>(BoxBetween({-20, -9, 0}, {20, 9, 1}).ToSharedMesh());
    std::vector<Ref<Light>> lamps;
    // Five lamps compete for four places. Their range of 2 m is shorter than the 3 m between them,
    // so the light at a lamp's spot is its own.
    for (const float x : {-6.0f, -3.0f, 0.0f, 3.0f, 6.0f}) {
        lamps.push_back(CreateEntity("Lamp").SetPosition({x, 0, -1}).Add<Light>(Light::Kind::Point, Red, 1, 2));
    }
    const auto shine = [&](std::size_t lamp) {
        Draw();
        return At(lamps.at(lamp)->GetEntity().Position() + Axis::Forward).r;
    };
    // From x = -1 the last lamp is the farthest, 7 m aside; from x = 1 the first one is. That swap
    // starts the fade.
    camera.GetEntity().SetPosition({-1, 0, -10});
    const float full = shine(0);
    EXPECT_GT(full, 0.3f);
    EXPECT_EQ(shine(4), 0) << "four are nearer";
    camera.GetEntity().SetPosition({1, 0, -10});
    world.RunFor(0.15);
    EXPECT_GT(shine(0), 0.2f * full);
    EXPECT_LT(shine(0), 0.9f * full);
    // The first lamp still holds the place while it fades, so the last has to stay dark until it
    // is out.
    EXPECT_EQ(shine(4), 0);
    world.RunFor(0.2);
    EXPECT_EQ(shine(0), 0);
    world.RunFor(0.4);
    EXPECT_NEAR(shine(4), full, 0.1f);

    for (std::size_t lamp = 0; lamp < 4; ++lamp) {
        // Puts the first four 3 m ahead of the camera and 12 m to its left or right. To the edge
        // of their range they are 12.4 - 8 = 4.4 m away, and the last lamp is 10.3 - 2 = 8.3 m
        // away, yet the last keeps its place because the others stand outside the picture.
        lamps[lamp]->GetEntity().SetPosition({lamp % 2 == 0 ? 13 : -11, 0, -7});
        lamps[lamp]->range = 8;
    }
    world.RunFor(1);
    EXPECT_NEAR(shine(4), full, 0.1f) << "nearer ones are beside the picture";
}

TEST_F(ViewTest, BoardsCoverTheWallBehindThemHoweverFarFromTheOrigin) {
    // This far out, neighbouring floats are about 0.0001 m apart, and rounding eats into the 4 mm
    // by which the boards stand before the wall.
    constexpr Vec3 Place(1500, 10, 1200);
    const auto add = [&](Shape shape, Color color) {
        CreateEntity("Wall").Add<MeshRenderer>(shape.Move(Place).ToSharedMesh(), Flat(color));
    };
    add(BoxBetween({-20, -10, 0}, {20, 10, 1}), Red);
    add(BoxBetween({-20, -10, -0.004f}, {-19, -9, 0.5f}).Repeat(40, Axis::Right).Repeat(20, Axis::Up), Green);
    camera.GetEntity().SetPosition(Place - Vec3(0, 0, 6));
    for (float yaw = -20; yaw <= 20; yaw += 8) {
        camera.GetEntity().SetEulerAngles({yaw / 4, yaw, 0});
        Draw();
        EXPECT_TRUE(std::ranges::none_of(picture.pixels, [](Color32 pixel) { return pixel.r > pixel.g; })) << yaw;
    }
}

TEST_F(ViewTest, FogIsExponential) {
    Ambience& ambience = CreateEntity("Air").Add<Ambience>();
    ambience.fogColor = Colors::White;
    ambience.fogDensity = 0.1f;
    // The cube's front face lies on z = 0, 10 m from the camera, so the fog is 1 - exp(-0.1 * 10)
    // = 0.63.
    AddCube({0, 0, 1}, Flat(Colors::Black));
    Draw();
    EXPECT_NEAR(At({}).r, 1 - std::exp(-1.0f), 0.02f);
}

TEST_F(ViewTest, EverySampleCountAndHdrDrawTheScene) {
    AddCube({}, Flat(Green));
    QualityLevel& quality = renderer.qualityLevels[renderer.QualityIndex()];
    for (const int samples : {1, 2, 4, 8}) {
        for (const bool hdr : {false, true}) {
            quality.samples = samples;
            quality.hdr = hdr;
            quality.renderScale = hdr ? 0.3f : 0.9f;
            Draw();
            EXPECT_TRUE(Looks(At({}), Green)) << samples << " samples, hdr " << hdr;
            EXPECT_TRUE(Looks(At({6, 0, 0}), Colors::Black));
        }
    }
}

TEST_F(ViewTest, AStageWithItsOwnShadowsIsSharperThanTheQualityLevel) {
    AddCube({}, Flat(Colors::White));
    renderer.qualityLevels[renderer.QualityIndex()].renderScale = 0.5f;
    const auto blurred = [&] {
        Draw();
        // The scene is white on black, so pixels in between are the soft edge of the cube; fewer
        // of them mean a sharper picture.
        return std::ranges::count_if(picture.pixels, [](Color32 pixel) { return pixel.r > 20 && pixel.r < 235; });
    };
    const auto inMatch = blurred();
    camera.shadowRadius = 5;
    EXPECT_LT(blurred(), 0.8 * static_cast<double>(inMatch));
}

TEST_F(ViewTest, PostEffectsFollowTheirWeight) {
    // The body's base colour is darker than the stone's, so it takes its heat to make it the
    // brighter one under the thermal grading.
    AddCube({-3, 0, 0}, Material("Body")
                            .SetFloat(MaterialProperty::Heat, 1)
                            .SetColor(MaterialProperty::BaseColor, {0.3f, 0.1f, 0.1f})
                            .Share());
    AddCube({3, 0, 0}, Material("Stone").SetColor(MaterialProperty::BaseColor, {0.6f, 0.3f, 0.3f}).Share());
    PostEffect& effect = CreateEntity("Vision").Add<PostEffect>("Night vision", Gradings::NightVision, 0);
    Draw();
    EXPECT_GT(At({3, 0, -1}).r, At({3, 0, -1}).g);
    effect.weight = 1;
    Draw();
    EXPECT_GT(At({3, 0, -1}).g, 2 * At({3, 0, -1}).r);
    effect.grading = Gradings::Thermal;
    Draw();
    EXPECT_GT(Brightness(At({-3, 0, -1})), 2 * Brightness(At({3, 0, -1})));
}

TEST_F(ViewTest, APhotographIsUprightFramedAndClearAroundItsSubject) {
    // The subject is inactive and is photographed all the same. The green cube close to it would
    // show if the surroundings were taken in.
    Entity& subject = CreateEntity("Subject").SetActive(false).SetPosition({70, 5, 0});
    subject.AddChild("Top").SetLocalPosition({0, 2, 0}).Add<MeshRenderer>(cube, Flat(Red));
    subject.AddChild("Bottom").Add<MeshRenderer>(cube, Flat(Blue));
    AddCube({70, 6, 3}, Flat(Green));
    const Image photo = Photograph(display, subject, {.size = {64, 64}, .angles = {0, 180, 0}});
    EXPECT_TRUE(Looks(photo.Sample({0.5f, 0.1f}), Red));
    EXPECT_TRUE(Looks(photo.Sample({0.5f, 0.9f}), Blue));
    EXPECT_EQ(photo.Sample({0.5f, 0.02f}).a, 0);
    EXPECT_EQ(photo.Sample({0.1f, 0.5f}).a, 0);
}

TEST_F(ViewTest, APictureMadeInStepsIsWholeThoughOtherViewsComeBetween) {
    // Hides the fixture's member of the same name; At below still reads the member.
    const TextureRef picture = Photograph(
        {"Pair",
         [&](Entity& root) {
             root.AddChild("Top").SetLocalPosition({0, 2, 0}).Add<MeshRenderer>(Box(Vec3(2)).ToSharedMesh(), Flat(Red));
             root.AddChild("Bottom").Add<MeshRenderer>(Box(Vec3(2)).ToSharedMesh(), Flat(Blue));
         }},
        {.size = {64, 64}, .angles = {0, 180, 0}});
    AddCube({0, 0, 50}, Flat(Green));
    int steps = 0;
    // The deadline is already past, so Prepare does a little at a time, and the Draw before each
    // call puts another view between the steps.
    do {
        Draw();
        ++steps;
    } while (!display.Device().Prepare(*picture, Gpu::Deadline(std::chrono::milliseconds(-1))));
    EXPECT_GT(steps, 2);

    const MaterialRef shown = Material("Shown", Shading::Unlit).SetTexture(MaterialProperty::BaseMap, picture).Share();
    // Giving the whole cube one texture point shows a single colour of the picture: v = 0.25 falls
    // in its upper half.
    AddCube({-3, 0, 0}, shown).mesh = Box(Vec3(2)).MapUv([](Vec3) { return Vec2(0.5f, 0.25f); }).ToSharedMesh();
    AddCube({3, 0, 0}, shown).mesh = Box(Vec3(2)).MapUv([](Vec3) { return Vec2(0.5f, 0.75f); }).ToSharedMesh();
    Draw();
    EXPECT_TRUE(Looks(At({-3, 0, 0}), Red));
    EXPECT_TRUE(Looks(At({3, 0, 0}), Blue));
}

TEST_F(ViewTest, APhotographIsTakenOnceAndOnlyWhenItShows) {
    int builds = 0;
    const TextureRef icon = Photograph({"Icon", [&](Entity& root) {
                                            ++builds;
                                            root.Add<MeshRenderer>(cube, Flat(Red));
                                        }});
    Draw();
    EXPECT_EQ(builds, 0);

    AddCube({}, Material("Screen", Shading::Unlit).SetTexture(MaterialProperty::BaseMap, icon).Share()).mesh =
        Box(Vec3(2)).MapUv([](Vec3) { return Vec2(0.5f); }).ToSharedMesh();
    // Counted after the cube is added, so an entity that the photograph leaves behind would show
    // as a difference at the end.
    const int entities = CurrentWorld().EntityCount();
    Draw();
    world.Frame();
    Draw();
    EXPECT_TRUE(Looks(At({}), Red));
    EXPECT_EQ(builds, 1);
    EXPECT_EQ(CurrentWorld().EntityCount(), entities);
}

TEST_F(ViewTest, ABrokenShaderIsToldByTheLineOfItsFile) {
    const auto mainIn = [](const std::string& file) {
        const std::string source = *ReadFile(DataPath("shaders") / file);
        const auto lines = std::count(source.begin(), source.begin() + source.find("void main"), '\n');
        return fmt::format("{}:{}", file, lines + 1);
    };
    ASSERT_TRUE(display.MakeCurrent());
    const ExpectedErrors vertex(mainIn("sprite.vert"));
    const ExpectedErrors fragment(mainIn("sprite.frag"));
    const ExpectedErrors pair("do not link");
    Gpu::Program("sprite.vert", "sprite.frag", "main", true);  // the macro `main` breaks both shaders at that line
}

TEST_F(ViewTest, TwoDisplaysDrawTheSameContentInTurn) {
    AddCube({}, Flat(Red));
    Draw();
    {
        // This display goes at the end of the block, and the first must go on drawing the same
        // content without it.
        OffscreenDisplay other({64, 64});
        EXPECT_TRUE(Looks(renderer.Screenshot(other).Sample(Vec2(0.5f)), Red));
    }
    display.Resize({100, 50});
    Draw();
    EXPECT_EQ(picture.width, 100);
    EXPECT_TRUE(Looks(At({}), Red));
}

}  // namespace
}  // namespace Testing
