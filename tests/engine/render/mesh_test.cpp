/*
 * Puts simple coloured shapes before a camera and checks what the renderer makes of them. Some
 * tests read the picture at a point in the world, so they draw again after a change and before
 * they look. Others compare triangle and draw call counts with a frame drawn without the tested
 * object, which reveals the form that was chosen or whether the object was drawn at all. Distances
 * are measured from the camera, which starts 9 m before the origin and looks along +z. Shadows are
 * often switched off so that they do not enter the counts.
 */
#include "engine/render/patchwork_renderer.h"
#include "engine/render/texture.h"
#include "stage.h"

namespace Testing {
namespace {

using namespace Engine;
using MeshTest = Stage;

// Makes a texture one pixel high with eight columns for each colour. Mipmaps are off, so that
// neighbouring cells cannot blend into one another.
TextureRef Strip(std::initializer_list<Color> colors) {
    constexpr int CellWidth = 8;
    Image image(CellWidth * static_cast<int>(colors.size()), 1);
    for (int x = 0; x < image.width; ++x) {
        // Integer division picks the cell: with three colours, columns 0 to 7 take the first, 8 to
        // 15 the second and 16 to 23 the third.
        image.At(x, 0) = Color32::From(colors.begin()[x / CellWidth]);
    }
    return Texture::FromImage("Strip", image, {.mipmaps = false});
}

// The bounds come from the given mesh, so pass the same mesh that the renderer draws.
CopyClusters Copies(const MeshRef& mesh, const std::vector<MeshCopy>& copies) {
    return ClusterCopies(copies, mesh->ComputeBounds());
}

// Gives all vertices the same texture coordinate, so the whole cube shows a single spot of its
// texture.
MeshRef CubeWithUv(Vec2 uv) {
    return Box(Vec3(2)).MapUv([=](Vec3) { return uv; }).ToSharedMesh();
}

TEST_F(MeshTest, OneRenderersMaterialChangeLeavesAnothersAlone) {
    const MaterialRef shared = Flat(Red);
    MeshRenderer& left = AddCube({-4, 0, 0}, shared);
    AddCube({0, 0, 0}, shared);
    const std::shared_ptr<Material> own = left.OwnMaterial();
    own->SetColor(MaterialProperty::BaseColor, Blue);
    // The third cube takes the material while it is blue. The change to green that follows must
    // reach the left cube and not this one.
    AddCube({4, 0, 0}, left.GetMaterial());
    own->SetColor(MaterialProperty::BaseColor, Green);
    Draw();
    EXPECT_TRUE(own->name.starts_with("Flat"));
    // Asking again returns the same object, so earlier changes are not lost to a fresh copy.
    EXPECT_EQ(left.OwnMaterial(), own);
    EXPECT_TRUE(Looks(At({-4, 0, 0}), Green));
    EXPECT_TRUE(Looks(At({0, 0, 0}), Red));
    EXPECT_TRUE(Looks(At({4, 0, 0}), Blue));

    left.SetMaterial(shared);
    Draw();
    EXPECT_TRUE(Looks(At({-4, 0, 0}), Red));
}

TEST_F(MeshTest, NamedValuesMoveTexturesAndPickAtlasCells) {
    const TextureRef strip = Strip({Red, Green, Blue});
    MeshRenderer& track = AddCube({-4, 0, 0}, Material("Track", Shading::Unlit).SetTexture("_BaseMap", strip).Share());
    MeshRenderer& patch = AddCube({0, 0, 0}, Material::AtlasCell("Patch", {strip, {3, 1}, "Flag"}).Share());
    // At 0.17 of 24 columns, both cubes would read column 4, which is red. The offset of a third
    // moves the track to column 12, which is green. The patch instead gets cell 2, counted from
    // zero, which is blue.
    track.mesh = patch.mesh = CubeWithUv({0.17f, 0.5f});
    track.OwnMaterial()->SetTextureOffset("_BaseMap", {1 / 3.0f, 0});
    patch.OwnMaterial()->SetFloat("Flag", 2);
    Draw();
    EXPECT_TRUE(Looks(At({-4, 0, 0}), Green));
    EXPECT_GT(At({}).b, At({}).r + 0.5f);
}

TEST_F(MeshTest, ABadgeShowsItsHighestCoveringLayer) {
    // The left cell is transparent and the right one opaque, so a layer's value of 0 leaves it out
    // and 1 shows it fully.
    const TextureRef masks = Strip({Colors::White.WithAlpha(0), Colors::White});
    const auto layer = [&](std::string name) { return AtlasLayer{masks, {2, 1}, name, name + "Color"}; };
    MeshRenderer& badge = AddCube({}, Material::Badge("Badge", {layer("Low"), layer("Middle"), layer("High")}).Share());
    badge.mesh = CubeWithUv(Vec2(0.5f));
    Material& material = *badge.OwnMaterial();
    material.SetColor("LowColor", Red).SetColor("MiddleColor", Green).SetColor("HighColor", Blue);
    // Draws anew on each call, then tells which of red, green and blue are lit, and thereby which
    // layer is on top.
    const auto channelsOn = [&] {
        Draw();
        return glm::greaterThan(Vec3(Channels(At({}))), Vec3(0.4f));
    };
    EXPECT_EQ(channelsOn(), glm::bvec3(false, false, false));
    material.SetFloat("Low", 1);
    EXPECT_EQ(channelsOn(), glm::bvec3(true, false, false));
    // All three layers are now on, and blue alone must remain: the last layer in the list covers
    // the others rather than mixing with them.
    material.SetFloat("High", 1).SetFloat("Middle", 1);
    EXPECT_EQ(channelsOn(), glm::bvec3(false, false, true));
    material.SetFloat(MaterialProperty::Visible, 0);
    EXPECT_EQ(channelsOn(), glm::bvec3(false, false, false));
}

TEST_F(MeshTest, TranslucentMeshesBlendFromFarToNear) {
    const auto glass = [](Color color, Blending blend) {
        return Material("Glass", Shading::Unlit, blend).SetColor("_BaseColor", color).Share();
    };
    // The nearest cube is added first, so drawing in the order of creation would fail. From far to
    // near, blue plus green gives (0, 1, 1), and half red over that gives (0.5, 0.5, 0.5). The
    // other way round, green would come last and stay at 1.
    AddCube({0, 0, -3}, glass(Red.WithAlpha(0.5f), Blending::Alpha));
    AddCube({0, 0, 0}, glass(Green, Blending::Additive));
    AddCube({0, 0, 3}, Flat(Blue));
    Draw();
    EXPECT_TRUE(Looks(At({}), {0.5f, 0.5f, 0.5f}));
}

TEST_F(MeshTest, AMirroredMeshStillShowsItsOutside) {
    const auto paint = [](const Shape::Spot& spot) { return spot.normal.z < -0.5f ? Red : Blue; };
    MeshRenderer& mirrored = AddCube({}, Flat(Colors::White));
    mirrored.mesh = Box(Vec3(2)).PaintFaces(paint).ToSharedMesh();
    // A negative scale on one axis reverses the winding of the triangles. If culling ignored that,
    // the near red face would vanish and the blue inside of the far one would show.
    mirrored.GetEntity().SetLocalScale({-1, 1, 1});
    Draw();
    EXPECT_TRUE(Looks(At({}), Red));
}

TEST_F(MeshTest, SkinFollowsBonesAndBlendShapesEvenFarFromItsEntity) {
    Shape body = Box(Vec3(1)).Bind(0).Add(Box(Vec3(1)).Move({0, 2, 0}).Bind(1));
    const Shape shifted = Shape(body).Move({-4, 0, 0});
    // The blend shape is the same body moved by -4 along x, with its vertices in the same order.
    MeshData data = body.ToMesh(std::span(&shifted, 1));
    // The second box is modelled at a height of 2, so its inverse bind pose takes it down to its
    // bone's origin. With the bone at (5, 3, 0), the box must then appear exactly there.
    data.inverseBindPoses = {Mat4(), Compose({0, -2, 0}, Quat())};
    auto& skin = CreateEntity("Body")
                     .SetPosition({900, 0, 0})
                     .Add<SkinnedMeshRenderer>(std::make_shared<MeshData>(data), Flat(Red));
    skin.bones = {CreateEntity("Hips"), CreateEntity("Head").SetPosition({5, 3, 0})};
    Draw();
    EXPECT_TRUE(Looks(At({0, 0, 0}), Red));
    EXPECT_TRUE(Looks(At({5, 3, 0}), Red));
    // The place where the head was modelled must be empty, since its bone has moved away.
    EXPECT_TRUE(Looks(At({0, 2, 0}), Colors::Black));

    // Weights count in percent: 50 moves the body by half of -4, to x = -2.
    skin.SetBlendShapeWeight(0, 50);
    Draw();
    EXPECT_TRUE(Looks(At({-2, 0, 0}), Red));
    EXPECT_TRUE(Looks(At({0, 0, 0}), Colors::Black));
}

TEST_F(MeshTest, ACrowdIsOneDrawCallAndEachKeepsItsPose) {
    constexpr int Bones = 100;
    // The box hangs on the last of the hundred bones, so a pose cut short or mixed up with a
    // neighbour's would put it in the wrong place.
    const auto data = std::make_shared<MeshData>(Box(Vec3(1)).Bind(Bones - 1).ToMesh());
    data->inverseBindPoses.resize(Bones);
    const MaterialRef material = Flat(Red);
    const FrameStatistics empty = Draw();
    const std::array places = {-6.0f, -2.0f, 2.0f, 6.0f};
    for (const float x : places) {
        auto& skin = CreateEntity("Body").Add<SkinnedMeshRenderer>(data, material);
        // One bone fills all the slots of a body, but each body has a bone of its own at its own
        // x.
        skin.bones.assign(Bones, CreateEntity("Bone").SetPosition({x, 0, 0}));
        skin.shadows = Shadows::Off;
    }
    EXPECT_EQ(Draw().drawCalls, empty.drawCalls + 1);
    for (const float x : places) {
        EXPECT_TRUE(Looks(At({x, 0, 0}), Red)) << x;
    }
}

TEST_F(MeshTest, SectionsKeepTheirMaterialsAndShareOneShadowCall) {
    const MeshRef pair = Box(Vec3(2)).Move({-2, 0, 0}).Add(Box(Vec3(2)).Move({2, 0, 0}).UseMaterial(1)).ToSharedMesh();
    CreateEntity("Pair").Add<MeshRenderer>(pair, std::vector{Flat(Red), Flat(Green)});
    const FrameStatistics frame = Draw();
    EXPECT_TRUE(Looks(At({-2, 0, 0}), Red));
    EXPECT_TRUE(Looks(At({2, 0, 0}), Green));
    EXPECT_GT(frame.shadowDrawCalls, 0);
    // Both sections go into each shadow call, so a call has the triangles of the whole pair.
    EXPECT_EQ(frame.shadowTriangles, frame.shadowDrawCalls * pair->TriangleCount());
}

TEST_F(MeshTest, DetailDropsWithDistanceAndReturnsWithZoom) {
    MeshRenderer& model = AddCube({0, 0, 0}, Flat(Colors::White));
    model.mesh = Box(Vec3(4)).Paint(Red).ToSharedMesh();
    model.distantMeshes = {{Box(Vec3(4)).Paint(Green).ToSharedMesh(), 20}};
    model.drawDistance = 50;
    // The green form takes over from 20 m, and nothing is drawn beyond 50 m. Zoom counts as
    // nearness: a view of 10 degrees magnifies about 6.6 times more than one of 60 (tan 30° / tan
    // 5°), so an object at 60 m looks as if it were at about 9 m and is red again.
    const struct {
        float distance;
        float fieldOfView;
        Color color;
    } cases[] = {{10, 60, Red}, {30, 60, Green}, {60, 60, Colors::Black}, {60, 10, Red}};
    for (const auto& [distance, fieldOfView, color] : cases) {
        camera.GetEntity().SetPosition({0, 0, -distance});
        camera.fieldOfView = fieldOfView;
        Draw();
        EXPECT_TRUE(Looks(At({}), color)) << distance << " m at " << fieldOfView;
    }
}

TEST_F(MeshTest, ACoarseCasterCastsAllButTheSharpShadowsOfACloseUp) {
    const MeshRef caster = Cylinder(1, 2, 5).ToSharedMesh();
    MeshRenderer& model = AddCube({}, Flat(Red));
    model.casterMeshes = {{caster, 8}};
    // The triangles per shadow call tell which form cast the shadow, whatever the number of calls.
    const auto expectCastBy = [&](const MeshRef& form) {
        const FrameStatistics frame = Draw();
        EXPECT_GT(frame.shadowDrawCalls, 0);
        EXPECT_EQ(frame.shadowTriangles, frame.shadowDrawCalls * form->TriangleCount());
    };
    expectCastBy(caster);
    camera.shadowRadius = 3;
    // The shadows now cover a small radius around the model itself, which makes them sharp enough
    // to need the full mesh.
    camera.shadowFocus = glm::length(camera.GetEntity().Position());
    expectCastBy(model.mesh);
}

TEST_F(MeshTest, AFigureGivesUpNoMoreDetailThanTheBudgetAsks) {
    const auto form = [](int sides) {
        MeshData mesh = Cylinder(1, 2, sides).Bind(0).ToMesh();
        mesh.inverseBindPoses.resize(1);
        return std::make_shared<const MeshData>(std::move(mesh));
    };
    // Whatever else the stage draws is subtracted from the later counts.
    const int others = Draw().triangles;
    auto& figure = CreateEntity("Figure").Add<SkinnedMeshRenderer>(form(48), Flat(Red));
    figure.bones = {figure.GetEntity()};
    figure.shadows = Shadows::Off;
    // The figure stands at 9 m. To save triangles, the renderer draws it as if it were farther off, step by step.
    figure.distantMeshes = {{form(40), 9.5f}, {form(32), 10.5f}, {form(24), 12}, {form(16), 17}, {form(8), 28}};
    // A reference into the renderer's own settings, so a new value counts from the next Draw.
    int& budget = renderer.qualityLevels[renderer.QualityIndex()].triangleBudget;
    const auto expect = [&](int sides) {
        constexpr int FramesToRecover = 6;  // Detail is given up at once, but raised again only now and then.
        const int triangles = form(sides)->TriangleCount();
        for (int frame = 1; frame < FramesToRecover; ++frame) {
            // While detail is still recovering, the figure may be coarser than expected. It may
            // never exceed the budget, unless the expected form is itself larger than that.
            EXPECT_LE(Draw().triangles - others, std::max(triangles, budget)) << sides;
        }
        EXPECT_EQ(Draw().triangles - others, triangles) << sides;
        EXPECT_EQ(Draw().triangles - others, triangles) << sides << ", once more";
    };
    // The order makes detail fall and rise, by one form and by several at a time.
    for (const int sides : {48, 40, 8, 16, 48, 24, 48}) {
        // A tenth above a form's size lets that form fit but not the next finer one: from 40 to 48
        // sides the count already grows by about a fifth. Multiplying before dividing keeps the
        // integer precise.
        budget = form(sides)->TriangleCount() * 11 / 10;
        expect(sides);
    }
    // A budget that goes from just below a form's size to just above it does not switch forms each time.
    budget = form(48)->TriangleCount() - 1;
    expect(40);
    budget = form(48)->TriangleCount() + 1;
    // One more triangle of room is not enough to return to 48 sides, although that form would now
    // fit.
    expect(40);
    // A figure close by keeps its full detail, whatever the budget.
    figure.GetEntity().SetPosition({0, 0, -5});
    budget = 1;
    expect(48);
    // Through a sight a whole crowd may look as near, and full detail for all of them would be too much.
    figure.GetEntity().SetPosition({0, 0, 10});
    // At 19 m, a view of 20 degrees magnifies about 3.3 times more than one of 60, so the figure
    // looks about 6 m away. The budget is still 1, and this time the coarsest form is right.
    camera.fieldOfView = 20;
    expect(8);
}

TEST_F(MeshTest, AtTheLowestQualityFiguresAreCoarserAndACabAroundTheEyeIsNot) {
    renderer.SetQualityIndex(0);
    const int others = Draw().triangles;
    MeshData whole = Box(Vec3(1)).Bind(0).ToMesh();
    whole.inverseBindPoses.resize(1);
    auto& figure = CreateEntity("Figure").Add<SkinnedMeshRenderer>(std::make_shared<MeshData>(whole), Flat(Red));
    figure.bones = {figure.GetEntity()};
    figure.shadows = Shadows::Off;
    // The distant form is an empty mesh, so any triangles above the rest of the stage mean that
    // the full form was drawn.
    figure.distantMeshes = {{std::make_shared<const MeshData>(), 2.5f}};
    const Entity& eye = camera.GetEntity();
    // At 2 m the figure is still nearer than the 2.5 m of its empty form, yet the lowest quality
    // already switches to it. At 0.8 m, around the eye, the figure stays whole.
    for (const auto& [ahead, isWhole] : {std::pair(0.8f, true), {2.0f, false}}) {
        figure.GetEntity().SetPosition(eye.Position() + eye.Forward() * ahead);
        EXPECT_EQ(Draw().triangles > others, isWhole) << ahead;
    }
}

TEST_F(MeshTest, AtTheLowestQualityDetailReachesFartherWhileTheBudgetLeavesRoom) {
    renderer.SetQualityIndex(0);
    const int others = Draw().triangles;
    MeshRenderer& model = AddCube({}, Flat(Red));
    model.shadows = Shadows::Off;
    model.distantMeshes = {{std::make_shared<const MeshData>(), 12}};
    // The cube is 9.5 m away, short of the 12 m of its empty form. It is drawn while the budget
    // has room and gone once the budget is 1, with nothing moved in between.
    camera.GetEntity().SetPosition({0, 0, -9.5f});
    EXPECT_GT(Draw().triangles, others);
    renderer.qualityLevels[0].triangleBudget = 1;
    EXPECT_EQ(Draw().triangles, others);
}

TEST_F(MeshTest, TheFullestFrameSparesWhatIsInTheHandsOfWhomTheCameraShows) {
    const Entity& eye = camera.GetEntity();
    renderer.qualityLevels[renderer.QualityIndex()].triangleBudget = 1;
    const int others = Draw().triangles;
    auto& weapon = CreateEntity("Weapon").Add<MeshRenderer>(Box(Vec3(0.2f)).ToSharedMesh());
    // At 2.4 m the weapon is nearer than the 2.7 m of its empty form, so the tiny budget alone can
    // take its detail away. A subject at 2 m protects it; a distance of 0 means no subject, and no
    // protection.
    weapon.GetEntity().SetPosition(eye.Position() + eye.Forward() * 2.4f);
    weapon.shadows = Shadows::Off;
    weapon.distantMeshes = {{std::make_shared<const MeshData>(), 2.7f}};
    for (const auto& [subjectDistance, isWhole] : {std::pair(2.0f, true), {0.0f, false}}) {
        camera.subjectDistance = subjectDistance;
        EXPECT_EQ(Draw().triangles > others, isWhole) << subjectDistance;
    }
}

TEST_F(MeshTest, WhatHidesFiguresShowsFromAsFarAtTheLowestQualityAndInTheFullestFrame) {
    const Entity& eye = camera.GetEntity();
    const MeshRef box = Box(Vec3(2)).ToSharedMesh();
    auto& wall = CreateEntity("Wall").Add<PatchworkRenderer>(box);
    auto& rock = CreateEntity("Rock").Add<InstancedRenderer>(box);
    for (MeshRenderer* cover : std::initializer_list<MeshRenderer*>{&wall, &rock}) {
        cover->shadows = Shadows::Off;
        cover->drawDistance = 24;
        const auto isSeenAt = [&](float ahead) {
            const Vec3 place = eye.Position() + eye.Forward() * ahead;
            // Copies carry their own poses, while the wall takes its place from its entity.
            // Setting both lets one function serve both kinds.
            rock.ShareCopies(Copies(box, {{Compose(place, Quat())}}));
            cover->GetEntity().SetActive(false);
            // Two draws at the same settings, without and with the cover, differ by the cover
            // alone.
            const int others = Draw().triangles;
            cover->GetEntity().SetActive(true).SetPosition(place);
            return Draw().triangles > others;
        };
        for (const int quality : {0, 1}) {
            renderer.SetQualityIndex(quality);
            renderer.qualityLevels[quality].triangleBudget = 1;
            // At 22 m the cover is within its draw distance of 24 m, but low quality or a spent
            // budget shortens that reach. Setting hidesFiguresWithin restores it as far as 24 m,
            // and no farther: at 27 m the cover is gone.
            cover->hidesFiguresWithin = 0;
            EXPECT_FALSE(isSeenAt(22)) << quality;
            cover->hidesFiguresWithin = 24;
            EXPECT_TRUE(isSeenAt(22)) << quality;
            EXPECT_FALSE(isSeenAt(27)) << quality;
        }
        cover->GetEntity().SetActive(false);
    }
}

TEST_F(MeshTest, ASightDrawsWhatItIsBuiltIntoOnlyWhileItLooksAtIt) {
    const int others = Draw().triangles;
    // The boxes begin 2 m below and above the eye, so the bounds of the whole surround the camera
    // though neither box is in its narrow level view. Pitching by 60 degrees brings one into view,
    // and then both are drawn as one mesh.
    const MeshRef body = Box(Vec3(2)).Move({0, -3, 0}).Add(Box(Vec3(2)).Move({0, 3, 0})).ToSharedMesh();
    auto& vehicle = CreateEntity("Vehicle").SetPosition(camera.GetEntity().Position()).Add<MeshRenderer>(body);
    vehicle.shadows = Shadows::Off;
    camera.fieldOfView = 20;
    EXPECT_EQ(Draw().triangles, others);
    camera.GetEntity().SetRotation(Euler(60, 0, 0));
    EXPECT_EQ(Draw().triangles, others + body->TriangleCount());
}

TEST_F(MeshTest, APlantFadesOnlyBeforeWhatTheCameraIsThereToShow) {
    const auto addPlants = [&](Blending blend, Color color, std::vector<MeshCopy> others = {}) -> InstancedRenderer& {
        const MaterialRef material =
            Material("Plant", Shading::Unlit, blend).SetFloat(MaterialProperty::Sway, 0.1f).Share();
        auto& plants = CreateEntity("Plants").Add<InstancedRenderer>(cube, material);
        // Each call adds a plant at z = -4, between the camera and the red cube at the origin.
        others.push_back({Compose({0, 0, -4}, Quat()), color});
        plants.ShareCopies(Copies(cube, others));
        return plants;
    };
    addPlants(Blending::Cutout, Green, {{Compose({5, 0, 0}, Quat()), Green}, {Compose({0, 3, 6}, Quat()), Green}});
    AddCube({}, Flat(Red));
    Draw();
    EXPECT_TRUE(Looks(At({}), Green));
    camera.subjectDistance = 9;
    // Lets time pass, draws, and returns the mean red of the 16 by 16 pixels at the centre: near 0
    // while the plant covers the cube, near 1 once it has faded. A mean stays meaningful when
    // single pixels differ.
    const auto redness = [&](double secondsLater) {
        world.RunFor(secondsLater);
        Draw();
        float sum = 0;
        constexpr int Width = 16;
        for (int pixel = 0; pixel < Width * Width; ++pixel) {
            const glm::ivec2 corner = (display.Size() - Width) / 2;
            sum += picture.At(corner.x + pixel % Width, corner.y + pixel / Width).r / 255.0f;
        }
        return sum / (Width * Width);
    };
    // The first draw after the change merely starts the fade, so the plant still covers the cube.
    // A tenth of a second later it is about half gone, and after another 0.2 s wholly.
    EXPECT_LT(redness(0.1), 0.05f);
    EXPECT_NEAR(redness(0.1), 0.5f, 0.2f);
    EXPECT_GT(redness(0.2), 0.95f);
    EXPECT_TRUE(Looks(At({5, 0, 0}), Green));
    EXPECT_TRUE(Looks(At({0, 3, 5}), Green));

    // An opaque trunk fades with its leaves, and a plant that only casts its shadow stays unseen.
    addPlants(Blending::Opaque, Green);
    addPlants(Blending::Opaque, Blue).shadows = Shadows::Only;
    EXPECT_GT(redness(1), 0.95f);

    // Without a subject the plants return at the same pace, again starting from the first draw.
    camera.subjectDistance = 0;
    EXPECT_GT(redness(0.1), 0.95f);
    EXPECT_NEAR(redness(0.1), 0.5f, 0.2f);
    EXPECT_LT(redness(0.2), 0.05f);
}

TEST_F(MeshTest, AFadingTrunkKeepsItsTexture) {
    const MeshRef trunk = CubeWithUv(Vec2(0.5f));
    const MaterialRef bark = Material("Bark", Shading::Unlit)
                                 .SetFloat(MaterialProperty::Sway, 0.1f)
                                 .SetTexture(MaterialProperty::BaseMap, Strip({Red}))
                                 .Share();
    CreateEntity("Trees")
        .Add<InstancedRenderer>(trunk, bark)
        .ShareCopies(Copies(trunk, {{Compose({0, 0, -4}, Quat()), Colors::White}}));
    // The cube behind is as red as the bark, so a pixel of another colour can only come from a
    // trunk that lost its texture.
    AddCube({}, Flat(Red));
    Draw();
    camera.subjectDistance = 9;
    Draw();
    // A tenth of a second after the fade starts, the trunk is partly there. The points aside are
    // read in that state, to meet pixels it still covers.
    world.RunFor(0.1);
    Draw();
    for (const float aside : {0.0f, 0.1f, 0.2f, 0.3f, 0.4f}) {
        EXPECT_TRUE(Looks(At({aside, 0, 0}), Red)) << aside;
    }
}

TEST_F(MeshTest, OverASoldiersShoulderOnlyPlantsBehindHimFade) {
    const auto addPlant = [&](Blending blend, float distance) -> InstancedRenderer& {
        const MaterialRef material =
            Material("Plant", Shading::Unlit, blend).SetFloat(MaterialProperty::Sway, 0.1f).Share();
        auto& plant = CreateEntity("Plant").Add<InstancedRenderer>(cube, material);
        const Vec3 eye = camera.GetEntity().Position();
        plant.ShareCopies(Copies(cube, {{Compose(eye + Axis::Forward * distance, Quat()), Green}}));
        return plant;
    };
    AddCube({}, Flat(Red));
    // The subject is 2.7 m away and the red cube 9 m. A plant at 1.5 m stands before the subject
    // and must give way; one at 4 m stands beyond and must still hide the cube.
    camera.subjectDistance = 2.7f;
    InstancedRenderer& behind = addPlant(Blending::Cutout, 1.5f);
    world.RunFor(1);
    Draw();
    EXPECT_TRUE(Looks(At({}), Red));
    behind.GetEntity().SetActive(false);
    addPlant(Blending::Cutout, 4);
    Draw();
    EXPECT_TRUE(Looks(At({}), Green)) << "who hides in a bush before him stays hidden";
}

TEST_F(MeshTest, CopiesShareADrawCallAndOnlyThoseInViewAreDrawn) {
    const FrameStatistics empty = Draw();
    const MaterialRef material = Flat(Colors::White);
    auto& copies = CreateEntity("Copies").Add<InstancedRenderer>(cube, material);
    copies.shadows = Shadows::Off;
    copies.ShareCopies(Copies(cube, {{Compose({-4, 0, 0}, Quat()), Red},
                                     {Compose({4, 0, 0}, Quat()), Green},
                                     {Compose({40, 0, 0}, Quat())},
                                     {Compose({0, 0, -30}, Quat())}}));
    AddCube({}, material).shadows = Shadows::Off;
    const FrameStatistics full = Draw();
    EXPECT_EQ(full.drawCalls - empty.drawCalls, 1);
    // Two copies are in view, one is far to the side and one behind the camera. The third cube
    // counted is the separate one, which shares mesh and material and so joins the same call.
    EXPECT_EQ(full.triangles - empty.triangles, 3 * cube->TriangleCount());
    EXPECT_TRUE(Looks(At({-4, 0, 0}), Red));
    EXPECT_TRUE(Looks(At({4, 0, 0}), Green));
}

TEST_F(MeshTest, TexturesComeFromBytesAndCoverageIsUpdatedInPlace) {
    const std::filesystem::path file = world.storage.Path() / "green.png";
    ASSERT_TRUE(Image(2, 2, Color32::From(Green)).SavePng(file));
    EXPECT_TRUE(Looks((*Texture::FromBytes("Green", *ReadFile(file)))->Sample(Vec2(0.5f)), Green));
    EXPECT_FALSE(Texture::FromBytes("Broken", "not a picture"));

    const std::shared_ptr<Texture> glyphs = Texture::Coverage("Glyphs", {3, 3});
    AddCube({}, Material("Text", Shading::Unlit, Blending::Cutout).SetTexture("_BaseMap", glyphs).Share()).mesh =
        CubeWithUv(Vec2(0.5f));
    Draw();
    EXPECT_TRUE(Looks(At({}), Colors::Black));
    // Sets the middle one of the nine texels, the one the cube reads. The material still holds the
    // same texture, so nothing has to be assigned again.
    glyphs->Update({1, 1}, {1, 1}, std::array<std::uint8_t, 1>{255});
    Draw();
    EXPECT_TRUE(Looks(At({}), Colors::White));
}

}  // namespace
}  // namespace Testing
