/*
 * Builds a fixed outdoor scene from formulas and simple shapes. The ground comes first, because
 * the woods ask it for heights and layers; farm, fire and trees then join it under one root
 * entity. The ground is level around the origin, where the farm stands at height 0, and FromRoad
 * and House keep the scattered plants off the road and away from the house. Places are in metres
 * from the middle of the map, and the y of a Vec2 place is the z of the world.
 */
#include "support/screen/landscape.h"

#include "engine/mesh/noise.h"
#include "engine/mesh/primitives.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/particles.h"
#include "engine/render/sky.h"
#include "engine/render/terrain.h"
#include "engine/render/texture.h"
#include "engine/scene/scene.h"

namespace Testing {
namespace {

using namespace Engine;

constexpr float HalfWidth = 512;  ///< m
constexpr Vec3 House{9, 0, 17};
constexpr Color Timber = Color::Hex(0x6B5139);
constexpr Color Stone = Color::Hex(0x8C877D);

// Measures along x, so the result exceeds the true distance where the road bends. The middle of
// the road is at x = -2 while |y| is below 10, then swings by up to 14 m: at y = 70.7 the sine is
// 1 and the fade 0.95, which puts it at x = 11.3.
float FromRoad(Vec2 place) {
    return std::abs(place.x + 2 - 14 * std::sin(place.y / 45) * SmoothStep(10, 80, std::abs(place.y)));
}

// Both terms fade in with distance, so the height is exactly 0 within 30 m of the middle along x
// and 37.5 m along y. AddFarm relies on this when it sets things at y = 0.
float GroundHeight(Vec2 place) {
    const float distance = glm::length(place * Vec2(1, 0.8f));
    // Crests lie where the noise crosses zero. Squaring sharpens them: far out, noise 0 adds 135 m
    // and noise 0.5 only a quarter of that, about 34 m.
    const float ridges = 1 - std::abs(FractalNoise(place / 230.0f, 4, 1));
    const float hills = 9 * FractalNoise(place / 90.0f, 3, 2) + 5;
    return hills * SmoothStep(30, 120, distance) + 135 * ridges * ridges * SmoothStep(130, 480, distance);
}

std::shared_ptr<const TerrainData> BuildGround() {
    constexpr int Samples = 257;
    constexpr int MaskSize = 768;
    // 257 samples bound 256 cells, so a cell is 1024 / 256 = 4 m wide and the last sample falls on
    // the far edge.
    constexpr float CellSize = 2 * HalfWidth / (Samples - 1);
    std::vector<float> heights;
    for (int index = 0; index < Samples * Samples; ++index) {
        heights.push_back(GroundHeight(Vec2(index % Samples, index / Samples) * CellSize - HalfWidth));
    }
    const auto grid = std::make_shared<HeightGrid>(Samples, Samples, CellSize, std::move(heights));
    Image mask(MaskSize, MaskSize);
    for (int index = 0; index < MaskSize * MaskSize; ++index) {
        // Samples the middle of each pixel. The height grid counts from its corner, hence local;
        // road and noise count from the middle of the map, hence place.
        const Vec2 local = (Vec2(index % MaskSize, index / MaskSize) + 0.5f) * (2 * HalfWidth / MaskSize);
        const Vec2 place = local - HalfWidth;
        // The edges are in falling order, so rock grows with the slope: none up to about 26
        // degrees (y = 0.9), nothing else from about 39 (y = 0.78).
        const float rock = SmoothStep(0.9f, 0.78f, grid->NormalAt(local.x, local.y).y);
        const float road =
            std::max(SmoothStep(3.4f, 1.2f, FromRoad(place)), SmoothStep(8, 3, glm::distance(place, {5, 12}))) *
            (1 - rock);
        const float dry = SmoothStep(-0.25f, 0.55f, Noise(place / 34.0f, 3));
        // Since road was scaled by 1 - rock, green cannot fall below 0 and the four weights add up
        // to 1: rock 0.5 in the middle of the road leaves road 0.5 and green 0. Their order in the
        // pixel is that of the layers below.
        const float green = 1 - rock - road;
        mask.pixels[index] = Color32::From({green * (1 - dry), green * dry, road, rock});
    }
    return std::make_shared<TerrainData>(
        TerrainData{.heights = grid,
                    .mask = Texture::FromImage("Mask", std::move(mask), {.repeats = false}),
                    .layers = {{{GroundTexture(GroundKind::Grass, Color::Hex(0x69783F)), 3, Color::Hex(0x93A456)},
                                {GroundTexture(GroundKind::Grass, Color::Hex(0x82834A)), 2.2f, Color::Hex(0xB3AB6A)},
                                {GroundTexture(GroundKind::Soil, Color::Hex(0x9A8464))},
                                {GroundTexture(GroundKind::Rock, Color::Hex(0x7A746A))}}}});
}

Shape Window() {
    // Material 1 is the second in the list that AddFarm gives the house, the glass.
    Shape window = Box({0.9f, 1.1f, 0.1f}).UseMaterial(1);
    window.Add(Box({0.06f, 1.1f, 0.16f}).Add(Box({0.9f, 0.06f, 0.15f})).Paint(Color::Hex(0xD8D2C2)));
    window.Add(Box({1.2f, 0.1f, 0.3f}, 0.02f)
                   .Move({0, -0.6f, 0})
                   .Add(Box({1.3f, 0.14f, 0.18f}).Move({0, 0.62f, 0}))
                   .Paint(Timber));
    return window.Add(Box({0.42f, 1.1f, 0.14f}, 0.02f).Paint(Color::Hex(0x4E6B66)).Move({0.68f, 0, 0}).Mirror());
}

MeshRef HouseMesh() {
    Shape house =
        Extrude({{-3, 0}, {3, 0}, {3, 3}, {0, 5.1f}, {-3, 3}}, Along::X, 9).Subdivide(1.2f).Paint(Color::Hex(0xD5C6A8));
    house.Add(
        BoxBetween({-4.6f, -0.3f, -3.1f}, {4.6f, 0.55f, 3.1f}, 0.05f).Subdivide(2.5f).Paint(Stone).Speckle(0.05f));
    house.Add(BoxBetween({2, 4, 0.3f}, {2.8f, 6.2f, 1.1f}, 0.04f)
                  .Add(Box({1, 0.15f, 1}, 0.03f).Move({2.4f, 6.1f, 0.7f}))
                  .Paint(Stone));
    // One tile at the ridge becomes 12 columns, centred from -4.62 to 4.62, and 8 rows, then is
    // mirrored onto the other slope. A row drops 0.32 over 0.455, which matches the 35 degrees of
    // the gable. That is a step of 0.56 m, shorter than the 0.62 m tile, so the rows overlap.
    Shape tiles = Box({0.84f, 0.09f, 0.62f}).Rotate({28, 0, 0}).Move({-4.62f, 5.14f, 0.26f});
    house.Add(tiles.Repeat(12, {0.84f, 0, 0})
                  .Repeat(8, {0, -0.32f, 0.455f})
                  .Mirror(Along::Z)
                  .Paint(Color::Hex(0x8E5644))
                  .Speckle(0.08f));
    house.Add(Rod({-5.05f, 5.27f, 0}, {5.05f, 5.27f, 0}, 0.13f, 6).Paint(Color::Hex(0x83473A)));
    house.Add(
        Box({0.23f, 2.1f, 0.22f}).Move({-0.44f, 1.25f, -3.02f}).Repeat(5, {0.23f, 0, 0}).Paint(Timber).Speckle(0.1f));
    house.Add(Box({1.8f, 0.4f, 1.1f}, 0.05f).Move({0, 0, -3.5f}).Paint(Stone));
    house.Add(Window().Move({2.7f, 1.75f, -3}).Mirror())
        .Add(Window().Rotate({0, 90, 0}).Move({4.5f, 1.75f, 0}).Mirror());
    return house.BakeOcclusion({.reach = 1, .strength = 0.45f, .ground = true}).ToSharedMesh();
}

void AddFarm(Entity& root) {
    const MaterialRef plaster = Material("Plaster").SetFloat(MaterialProperty::Grain, 0.3f).Share();
    const MaterialRef glass = Material("Glass")
                                  .SetColor(MaterialProperty::BaseColor, Color::Hex(0x2A3138))
                                  .SetColor(MaterialProperty::EmissionColor, Color::Hex(0x8C5F22))
                                  .SetFloat(MaterialProperty::Gloss, 1)
                                  .SetFloat(MaterialProperty::Heat, 0.7f)
                                  .Share();
    Entity& farm = root.AddChild("Farm");
    Entity& house = farm.AddChild("House").SetPosition(House).SetEulerAngles({0, 24, 0});
    house.Add<MeshRenderer>(HouseMesh(), std::vector{plaster, glass});
    house.AddChild("Lamp")
        .SetLocalPosition({0, 2.4f, -4.2f})
        .Add<Light>(Light::Kind::Point, Color::Hex(0xFFC27A), 2, 8);
    // Sits on the chimney top of HouseMesh, so the two must move together. Four puffs a second
    // that last 4 to 5 s keep about 16 to 20 in the air.
    house.AddChild("Chimney")
        .SetLocalPose({2.4f, 6.2f, 0.7f}, Euler(-90, 0, 0))
        .Add<ParticleSystem>(
            ParticleSettings{.rate = 4,
                             .coneAngle = 12,
                             .lifetime{4, 5},
                             .speed{1, 1.4f},
                             .size{0.7f, 1},
                             .spin{-20, 20},
                             .color = Color::Hex(0xD0CEC8),
                             .acceleration{0.3f, 0, 0.1f},
                             .sizeOverLife{{0, 0.7f}, {1, 3.6f}},
                             .colorOverLife{{{0, Colors::White.WithAlpha(0.7f)}, {1, Colors::White.WithAlpha(0)}}}});

    Shape fence = Box({0.13f, 1.25f, 0.13f}, 0.02f).Move({0, 0.55f, 0});
    // The rails span the 2.4 m between posts, so each panel reaches the next one.
    fence.Add(Beam({0, 0.45f, 0}, {0, 0.42f, 2.4f}, {0.04f, 0.12f}).Repeat(2, {0, 0.45f, 0}));
    const MeshRef fenceMesh = fence.Paint(Color::Hex(0x86735A)).Speckle(0.06f).ToSharedMesh();
    for (int post = 0; post < 13; ++post) {
        farm.AddChild("Fence")
            .SetPosition({-5.6f, 0, -5 + 2.4f * static_cast<float>(post)})
            .Add<MeshRenderer>(fenceMesh, plaster);
    }
    Shape logs = Rod({0, 0.07f, 0.1f}, {0, 0.3f, 0.02f}, 0.05f, 5)
                     .Add(Rod({0, 0.05f, 0.5f}, {0, 0.35f, 0}, 0.06f, 5))
                     .RepeatAround(5);
    // Paint colours what the shape holds so far, so the logs are painted before the stones join
    // them.
    logs.Paint(Timber.Shaded(0.6f))
        .Add(FacetedBall({0.17f, 0.13f, 0.15f}, 0).Move({0.68f, 0.04f, 0}).RepeatAround(11).Paint(Stone).Speckle(0.1f));
    farm.AddChild("Fire pit").SetPosition({3.4f, 0, 4}).Add<MeshRenderer>(logs.ToSharedMesh(), plaster);
}

void AddFire(Entity& root) {
    // Shares its x and z with the fire pit in AddFarm. The turn points local z upwards, so the
    // glow, 0.5 along z, hangs above the flames.
    Entity& fire = root.AddChild("Fire").SetPose({3.4f, 0.35f, 4}, Euler(-90, 0, 0));
    fire.Add<ParticleSystem>(ParticleSettings{
        .rate = 22,
        .radius = 0.18f,
        .coneAngle = 10,
        .lifetime{0.5f, 0.8f},
        .speed{0.7f, 1.2f},
        .size{0.55f, 0.8f},
        .rotation{-15, 15},
        .sizeOverLife{{0, 0.7f}, {0.3f, 1}, {1, 0.35f}},
        .colorOverLife{{{0, Color::Hex(0xFFE9A0)}, {0.35f, Color::Hex(0xFF9A26, 0.9f)}, {1, Color::Hex(0xC8360E, 0)}}},
        .look{Sprite::Flame, SpriteLighting::Glowing}});
    fire.Add<ParticleSystem>(ParticleSettings{.rate = 10,
                                              .radius = 0.2f,
                                              .coneAngle = 22,
                                              .lifetime{0.8f, 1.5f},
                                              .speed{1.2f, 2.2f},
                                              .size{0.025f},
                                              .color = Color::Hex(0xFFB04A),
                                              .look{Sprite::Streak, SpriteLighting::Additive},
                                              .facing = ParticleFacing::Velocity});
    fire.AddChild("Glow").SetLocalPosition({0, 0, 0.5f}).Add<Light>(Light::Kind::Point, Color::Hex(0xFF9F4A), 3.5f, 7);
}

// Whatever the number of tiers, the skirts start at 1.6 m and end at 10 m, so the simpler meshes
// for far trees keep the same height. The trunk has two sides fewer than the skirts, so sides must
// be at least 5.
MeshRef Pine(int tiers, int sides) {
    Shape pine = Cone({0, -0.5f, 0}, {0, 2.5f, 0}, 0.26f, 0.16f, sides - 2).Paint(Timber);
    for (int tier = 0; tier < tiers; ++tier) {
        const float share = static_cast<float>(tier) / static_cast<float>(tiers);
        const float base = 1.6f + 7 * share;
        // Each skirt reaches 2 m into the next: of six, the first spans 1.6 to 4.77 m and the
        // second starts at 2.77 m. Without the cap the last would end at 10.6 m.
        const float top = std::min(base + 2 + 7.0f / static_cast<float>(tiers), 10.0f);
        Shape skirt = Lathe({{2.4f - 1.9f * share, base}, {0, top}}, sides)
                          .Flat()
                          .Roughen(0.3f, 0.8f, tier)
                          .Rotate({0, 250 * share, 0});
        pine.Add(skirt
                     .PaintCorners([&](const Shape::Spot& spot) {
                         // Darkens from hem to tip, less so on higher tiers: of six, the tip of
                         // tier 0 gets the full dark green and that of tier 3 half of it.
                         return Lerp(Color::Hex(0x486640), Color::Hex(0x2C4530),
                                     InverseLerp(base, top, spot.position.y) - share);
                     })
                     .Speckle(0.06f));
    }
    return pine.ToSharedMesh();
}

MeshRef Oak(int detail) {
    Shape oak = Cone({0, -0.5f, 0}, {0.1f, 3, 0}, 0.34f, 0.2f, 6).Paint(Timber);
    // The first three numbers place a ball of leaves and w is its radius.
    for (const Vec4& crown : {Vec4(0, 6, 0, 2.2f), Vec4(1.9f, 4.6f, 0.5f, 1.7f), Vec4(-1.6f, 4.5f, 1, 1.6f),
                              Vec4(-0.3f, 4.4f, -1.7f, 1.7f)}) {
        oak.Add(Cone({0.1f, 2.4f, 0}, Vec3(crown), 0.17f, 0.08f, 4).Paint(Timber));
        oak.Add(FacetedBall(Vec3(1, 0.8f, 1) * crown.w, detail)
                    .Move(Vec3(crown))
                    .Roughen(0.35f, 1)
                    .Paint(Color::Hex(0x64803F))
                    .Speckle(0.07f));
    }
    return oak.BakeOcclusion({.reach = 1.5f, .strength = 0.4f}).ToSharedMesh();
}

void AddWoods(Entity& root, const Terrain& terrain) {
    const MaterialRef leaves = Material("Leaves").SetFloat(MaterialProperty::Sway, 0.12f).Share();
    std::map<InstancedRenderer*, std::vector<MeshCopy>> copies;
    auto& pines = root.AddChild("Pines").Add<InstancedRenderer>(Pine(6, 9), leaves);
    pines.distantMeshes = {{Pine(3, 6), 60}, {Pine(1, 5), 160}};
    auto& oaks = root.AddChild("Oaks").Add<InstancedRenderer>(Oak(1), leaves);
    oaks.distantMeshes = {{Oak(0), 60}};
    auto& rocks = root.AddChild("Rocks").Add<InstancedRenderer>(
        FacetedBall({0.7f, 0.45f, 0.55f}, 0).Roughen(0.2f, 0.5f).Paint(Stone).ToSharedMesh());
    rocks.drawDistance = 120;
    // The fixed seed makes the woods repeatable. An extra draw shifts those after it, so it
    // changes the plants that follow.
    Random random(7);
    const auto plant = [&](InstancedRenderer& kind, Vec3 place) {
        place.y = terrain.HeightAt(place);
        const Quat turn = Euler(0, random.Float(0, 360), 0);
        const float size = random.Float(0.75f, 1.3f);
        copies[&kind].push_back(
            {Compose(place, turn, Vec3(size)), {random.Float(0.85f, 1.15f), random.Float(0.92f, 1.05f), 0.95f}});
    };
    // These are set by hand and skip the checks of the loop below: the rock stands just 2.9 m from
    // the middle of the road.
    plant(oaks, {-10, 0, 14});
    plant(oaks, {18, 0, 22});
    plant(pines, {7, 0, 29});
    plant(rocks, {-4.9f, 0, 1});
    for (int attempt = 0; attempt < 6000; ++attempt) {
        const Vec2 spot = random.InsideCircle() * random.Float(60, 400);
        const Vec3 place(spot.x, 0, spot.y);
        if (terrain.LayerAt(place).grass <= 0 || FromRoad(spot) < 6 || glm::distance(place, House) < 12 ||
            glm::length(spot) < 16) {
            continue;
        }
        // Pines grow in groves where the noise is high, and thin out towards the farm: half of the
        // tries there succeed at 70 m, all from 140 m. A failed try falls through to the next
        // branch, where 7% plant something, an oak in a quarter of the cases and otherwise a rock.
        if (Noise(spot / 60.0f, 5) > 0.2f && glm::length(spot) > 40 &&
            random.Chance(InverseLerp(0, 140, glm::length(spot)))) {
            plant(pines, place);
        } else if (random.Chance(0.07f)) {
            plant(random.Chance(0.25f) ? oaks : rocks, place);
        }
    }
    // Runs once all plants are known, because ClusterCopies takes the whole list of a kind
    // together with the bounds of its mesh.
    for (const auto& [kind, places] : copies) {
        kind->ShareCopies(ClusterCopies(places, kind->mesh->ComputeBounds()));
    }
}

}  // namespace

Landscape BuildLandscape() {
    Entity& root = CreateEntity("Landscape");
    // The shift by half a width puts the middle of the grid at the origin. It must come before
    // AddWoods, which asks the terrain for heights at world places.
    Terrain& terrain = root.AddChild("Ground").SetPosition({-HalfWidth, 0, -HalfWidth}).Add<Terrain>(BuildGround());
    AddFarm(root);
    AddFire(root);
    AddWoods(root, terrain);
    return {root.AddChild("Sky").Add<Sky>(), terrain};
}

}  // namespace Testing
