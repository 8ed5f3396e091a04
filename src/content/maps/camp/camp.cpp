/*
 * Builds an evening outpost as a tree of entities below a given parent. BuildCamp is the entry
 * point: it creates the root, sky and ground, hands the shape builders to AddShape, which defers
 * their meshes, and ends with plants and lights. The builders take no arguments and rely on shared
 * position constants, so the brazier or the lantern moves together with its light and glow when a
 * constant changes. Terrain and plants both take their heights from GroundHeight, which keeps the
 * plants on the ground.
 */
#include "content/maps/camp/camp.h"

#include "content/maps/camp/camp_props.h"
#include "content/maps/kit/plants.h"
#include "content/models/deferred_mesh.h"
#include "engine/core/cache.h"
#include "engine/mesh/noise.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/particles.h"
#include "engine/render/sky.h"
#include "engine/render/terrain.h"
#include "engine/render/texture.h"
#include "engine/scene/scene.h"

namespace Content {
namespace {

using namespace Camp;

constexpr float Hour = 18.85f;
constexpr Vec3 GroundCorner{-48, 0, -32};
constexpr float GroundSize = 112;  ///< m
constexpr Vec3 LanternAt{-1.62f, 0.8f, 1.9f};
constexpr Vec3 BrazierAt{1.6f, 0, 3.4f};
constexpr Vec3 TentAt{-5.7f, 0, 10.5f};
constexpr Vec3 FlagAt{-3.7f, 0, 15};
constexpr float FlagHeight = 5.1f;
constexpr float DeckHeight = 0.07f;

constexpr Color Olive = Color::Hex(0x566040);
constexpr Color Sand = Color::Hex(0x9C8A62);
constexpr Color Firelight = Color::Hex(0xFF9F4A);

/// The ground's height: level in the camp and falling away behind it. A spur on the right carries the tower.
float GroundHeight(Vec2 place) {
    // The level part ends at z = 17 in the middle, at 34 on the right and at 31 on the left. At
    // the tower's x of 6.3 the edge lies at about 33.4, so the tower at z = 31 still stands on the
    // spur.
    const float edge = 17 + 17 * SmoothStep(1, 7, place.x) + 14 * SmoothStep(-4, -12, place.x);
    const float beyond = std::max(place.y - edge + 2 * Noise(place / 6.0f, 1), 0.0f);
    const float bumps = 0.35f * Noise(place / 5.0f, 2) * SmoothStep(14, 26, glm::length(place));
    // The second factor eases into the slope: 4 m past the edge the ground has dropped 1.1 m, and
    // 8 m past it 4.4 m.
    return bumps - 0.55f * beyond * SmoothStep(0, 8, beyond);
}

TerrainData Ground() {
    // 113 samples have 112 gaps between them, so the grid spacing is exactly 1 m.
    constexpr int Samples = 113;
    constexpr int MaskSize = 300;
    const Vec2 corner(GroundCorner.x, GroundCorner.z);
    std::vector<float> heights;
    for (int index = 0; index < Samples * Samples; ++index) {
        heights.push_back(GroundHeight(corner + Vec2(index % Samples, index / Samples) * (GroundSize / (Samples - 1))));
    }
    Image mask(MaskSize, MaskSize);
    for (int index = 0; index < MaskSize * MaskSize; ++index) {
        const Vec2 place = corner + Vec2(index % MaskSize, index / MaskSize) * (GroundSize / MaskSize);
        // Scaling z by 0.62 stretches the bare yard into an ellipse. Before the noise, the grass
        // starts 1.7 m from the centre along x but 2.7 m along z.
        const float fromYard = glm::length((place - Vec2(0, 0.5f)) * Vec2(1, 0.62f));
        const float grass = SmoothStep(1.7f, 3.4f, fromYard + 1.6f * Noise(place / 1.3f, 3));
        const float gravel = SmoothStep(0, 0.6f, Noise(place / 1.7f, 4));
        // The channels follow the order of the layers below, and the weights add up to 1: grass
        // 0.5 and gravel 0.4 give 0.5, 0.3 and 0.2, with nothing for rock.
        mask.pixels[index] = Color32::From({grass, (1 - grass) * (1 - gravel), (1 - grass) * gravel, 0});
    }
    return {.heights = std::make_shared<HeightGrid>(Samples, Samples, GroundSize / (Samples - 1), std::move(heights)),
            .mask = Texture::FromImage("Camp ground", std::move(mask), {.repeats = false}),
            .layers = {{{GroundTexture(GroundKind::Grass, Color::Hex(0x77714A)), 3, Color::Hex(0xB5A765), 0.24f},
                        {GroundTexture(GroundKind::Soil, Color::Hex(0x8B7A60))},
                        {GroundTexture(GroundKind::Gravel, Color::Hex(0x877E70))},
                        {GroundTexture(GroundKind::Rock, Color::Hex(0x7A746A))}}},
            .patternSize = 2.5f};
}

/// One chain of mountains across the view, `distance` m away.
Shape Range(float distance, float height, std::uint32_t seed) {
    constexpr int Columns = 96;
    constexpr int Rows = 13;
    constexpr float ValleyFloor = -70;
    std::vector<Path> rows(Rows);
    for (int row = 0; row < Rows; ++row) {
        for (int column = 0; column < Columns; ++column) {
            const Vec2 jitter(HashToUnit(column, row, 0, seed), HashToUnit(column, row, 1, seed));
            const Vec2 share = (Vec2(column, row) + 0.7f * jitter) / Vec2(Columns, Rows - 1);
            const Vec2 place = Vec2(Lerp(1.1f, -1.1f, share.x), 0.72f + 0.36f * share.y) * distance;
            // The noise crosses zero along winding lines; there this value peaks at 1 and forms a
            // ridge.
            const float ridges = 1 - std::abs(FractalNoise(place / (distance * 0.3f), 4, seed));
            // The skyline dips behind the soldier, so that his head stands against the sky.
            const float saddle = Lerp(0.4f, 1, SmoothStep(0, 0.32f, std::abs(place.x) / distance));
            const float rise = std::sin(share.y * 2) * Lerp(0.35f, 1, ridges * ridges);
            rows[row].push_back({place.x, Lerp(ValleyFloor, height * saddle, rise), place.y});
        }
    }
    return Sheet(rows).Flat().PaintFaces([&](const Shape::Spot& spot) {
        const float altitude = spot.position.y + 40 * Noise(spot.position / 60.0f);
        const Color rock = Lerp(Color::Hex(0x3E4A42), Color::Hex(0x77706E), SmoothStep(-20, 50, altitude));
        // The nearer ranges are at most 8 and 78 m high, so even 40 m of noise leaves them free of
        // snow.
        return altitude > 150 ? Color::Hex(0xE9E6E6) : rock;
    });
}

Shape Mountains() {
    // Height grows faster than distance, so that the farther chains look over the nearer ones: 8 /
    // 380 is 0.02, 78 / 850 is 0.09 and 290 / 1700 is 0.17.
    return Range(380, 8, 5).Add(Range(850, 78, 12)).Add(Range(1700, 290, 3));
}

// Turns the shape before moving it; the other way round it would swing about the camp's origin.
Shape Placed(Shape shape, Vec3 position, float yaw = 0) {
    return shape.Rotate({0, yaw, 0}).Move(position);
}

Shape Stores() {
    Shape stores = Placed(AmmunitionCase({1.15f, 0.42f, 0.6f}, Olive), {-1.95f, 0, 2}, -14);
    // This case rests on the 0.42 m high one below and ends at 0.80 m, where the radio and the
    // lantern stand.
    stores.Add(Placed(AmmunitionCase({0.98f, 0.37f, 0.5f}, Olive.Shaded(1.12f)), {-1.98f, 0.43f, 2.02f}, -6));
    stores.Add(Placed(AmmunitionCase({0.7f, 0.32f, 0.42f}, Sand), {-1.42f, 0, 1.2f}, 18));
    stores.Add(Placed(AmmunitionCase({0.85f, 0.62f, 0.7f}, Sand.Shaded(0.85f)), {-3.15f, 0, 2.5f}, -25));
    stores.Add(Placed(FieldRadio(), {-2.15f, 0.81f, 2}, -22)).Add(Placed(Lantern(), LanternAt));
    stores.Add(Placed(FuelCan(Color::Hex(0x7E4234)), {2.3f, 0, 2.3f}, 25))
        .Add(Placed(FuelCan(Olive), {2.62f, 0, 2.45f}, 48));
    stores.Add(Placed(Drum(Color::Hex(0x45403C)), BrazierAt));
    stores.Add(Placed(Drum(Color::Hex(0x44606E)), {3.55f, 0, 3.7f})).Add(Placed(Drum(Olive), {4.1f, 0, 4.1f}, 90));
    stores.Add(SandbagWall({-3.3f, 4.6f}, {0.4f, 6}, 5)).Add(SandbagWall({1.3f, 6.6f}, {6.6f, 5.2f}, 6));
    stores.Add(Placed(Deck(0.56f, DeckHeight), {}, 24));
    // Comes after the last prop, so that all of them take part in the occlusion.
    return stores.BakeOcclusion({.reach = 0.3f, .strength = 0.55f, .ground = true});
}

Shape Buildings() {
    Shape buildings = Placed(Tent(), TentAt, -24);
    buildings.Add(Placed(Watchtower(), {6.3f, -0.3f, 31}, 24)).Add(Placed(RadioMast(), {-17, -0.3f, 29}));
    buildings.Add(Placed(FlagPole(FlagHeight), FlagAt));
    buildings.Add(Placed(Hedgehog(), {2.3f, 0, 14})).Add(Placed(Hedgehog(), {4.6f, 0, 16}, 40));
    return buildings;
}

/// A swallow-tailed pennant with a chevron. The u coordinate says how freely each point waves.
Shape Flag() {
    constexpr Vec2 Size{1.3f, 0.8f};
    constexpr int Columns = 10;
    Shape flag;
    for (int column = 0; column < Columns; ++column) {
        // Shifting the points away from the middle by up to 0.25 m gives the bands their chevron
        // shape and the end its swallow tail. Index 0 is exempt, which keeps the edge at the pole
        // straight.
        const auto point = [&](int index, float fromMiddle) {
            const float share = static_cast<float>(index) / Columns;
            return Vec3(Size.x * share + (index > 0 ? 0.25f * fromMiddle : 0), fromMiddle * Size.y / 2, 0);
        };
        Shape band = Polygon({point(column, 0), point(column + 1, 0), point(column + 1, 1), point(column, 1)});
        flag.Add(band.Paint(column == 3 || column == 4 ? Color::Hex(0xF0E6D2) : Color::Hex(0x2F5A86)));
    }
    // The bands cover the upper half, and Mirror completes the flag. MapUv has to precede Deform,
    // because it reads the flat shape. Deform puts the top of the pole edge at the origin and lets
    // the free end sag, by 0.12 m at x = 1.3.
    return flag.Mirror(Along::Y).MapUv([&](Vec3 point) { return Vec2(point.x / Size.x, 0); }).Deform([&](Vec3 point) {
        return point + Vec3(0, -Size.y / 2 - 0.07f * point.x * point.x, 0.06f * std::sin(5 * point.x));
    });
}

MeshRenderer& AddShape(Entity& root, const std::string& name, Shape (*build)(), Material lit) {
    const MaterialRef glow = Material("Lamp glass", Shading::Unlit).Share();
    auto& renderer = root.AddChild(name).Add<MeshRenderer>(nullptr, std::vector{lit.Share(), glow});
    DeferMesh(renderer, "camp/" + name, {}, build);
    return renderer;
}

void AddPlants(Entity& root) {
    // The fixed seed repeats the layout on each run. The scatter calls share this generator, so
    // changing a count or the order also moves the plants that come after.
    Random random(11);
    const auto scatter = [&](const Maps::Species& species, int count, Vec2 from, Vec2 to, float scale, Color tint) {
        std::vector<MeshCopy> copies;
        for (int copy = 0; copy < count; ++copy) {
            const Vec2 place(random.Float(from.x, to.x), random.Float(from.y, to.y));
            const Quat turn = Euler(0, random.Float(0, 360), 0);
            const float size = scale * random.Float(0.7f, 1.2f);
            copies.push_back({Compose({place.x, GroundHeight(place) - 0.02f, place.y}, turn, Vec3(size)), tint});
        }
        Maps::AddGrowth(root, species, ClusterCopies(copies, species.mesh->ComputeBounds(), root.WorldMatrix()));
    };
    const Color stone = Color::Hex(0xC9BBA8);
    scatter(Maps::Pine(), 9, {-26, 24}, {-11, 42}, 0.75f, Colors::White);
    scatter(Maps::Pine(), 12, {11, 22}, {30, 46}, 0.75f, Colors::White);
    // These stand far down the slope: at x = 0 and z = 48 the ground is about 17 m below the camp.
    scatter(Maps::Pine(), 16, {-10, 36}, {10, 60}, 0.8f, Colors::White);
    scatter(Maps::Boulder(), 8, {-3, 15}, {14, 22}, 0.6f, stone);
    scatter(Maps::Bush(), 9, {3, 10}, {16, 24}, 0.7f, Colors::White);
    scatter(Maps::Stones(), 26, {-4, -1}, {4, 5}, 0.16f, stone);
}

void AddGlow(Entity& root, Vec3 position, Color color, float size) {
    // About five sprites overlap, each rising to an alpha of 0.2 and fading again. Their sum stays
    // near 0.5, so the glow holds steady instead of blinking.
    root.AddChild("Glow").SetLocalPosition(position).Add<ParticleSystem>(ParticleSettings{
        .rate = 5,
        .lifetime{1},
        .size{size * 0.85f, size},
        .color = color,
        .colorOverLife{{{0, Colors::Clear}, {0.5f, Colors::White.WithAlpha(0.2f)}, {1, Colors::Clear}}},
        .look{Sprite::Glow, SpriteLighting::Additive}});
}

void AddLights(Entity& root) {
    const auto shine = [&](Vec3 position, Color color, float intensity, float range) {
        root.AddChild("Light").SetLocalPosition(position).Add<Light>(Light::Kind::Point, color, intensity, range);
    };
    // This light fills the side of the soldier that the low sun leaves dark.
    shine({1.1f, 1.9f, -1.4f}, Color::Hex(0xD6E2FF), 2.4f, 3.8f);
    shine(LanternAt + Vec3(0.05f, 0.25f, -0.2f), Color::Hex(0xFFD9A0), 1.6f, 2.4f);
    shine(BrazierAt + Vec3(0, 1.3f, -0.3f), Firelight, 2.6f, 4.5f);
    shine(TentAt + Vec3(0.4f, 1.3f, -0.8f), Firelight, 2, 4);
    AddGlow(root, LanternAt + Vec3(0, 0.13f, -0.1f), Color::Hex(0xFFC880), 0.6f);
    AddGlow(root, BrazierAt + Vec3(0, 1.05f, -0.3f), Firelight, 1.3f);

    // Turned by -90 degrees about x, so that the particles, which fly along z, rise from the mouth
    // of the drum.
    Entity& fire = root.AddChild("Fire").SetLocalPose(BrazierAt + Vec3(0, 0.98f, 0), Euler(-90, 0, 0));
    fire.Add<ParticleSystem>(ParticleSettings{
        .rate = 26,
        .radius = 0.14f,
        .coneAngle = 8,
        .lifetime{0.4f, 0.7f},
        .speed{0.5f, 0.9f},
        .size{0.3f, 0.46f},
        .rotation{-12, 12},
        .sizeOverLife{{0, 0.8f}, {0.25f, 1}, {1, 0.3f}},
        .colorOverLife{{{0, Colors::White}, {0.55f, Color::Hex(0xFFD0A0, 0.85f)}, {1, Color::Hex(0xE06030, 0)}}},
        .look{Sprite::Flame, SpriteLighting::Glowing}});
    fire.Add<ParticleSystem>(ParticleSettings{.rate = 7,
                                              .radius = 0.15f,
                                              .coneAngle = 20,
                                              .lifetime{1.2f, 2.2f},
                                              .speed{0.6f, 1.2f},
                                              .size{0.02f},
                                              .color = Color::Hex(0xFFB04A),
                                              .acceleration{0.3f, 0, 0},
                                              .look{Sprite::Streak, SpriteLighting::Additive},
                                              .facing = ParticleFacing::Velocity});
}

}  // namespace

void BuildCamp(Entity& parent) {
    // Lowered by the height of the deck, so that its top is level with the parent. The position
    // has to be set before AddPlants, which reads the root's world matrix.
    Entity& root = parent.AddChild("Outpost").SetLocalPosition({0, -DeckHeight, 0});
    Sky& sky = root.AddChild("Sky").Add<Sky>(Hour);
    sky.fogDensity = 0.001f;
    sky.atmosphere.contrast = 1.7f;
    root.Add<PostEffect>("Evening", Grading{.saturation = 1.05f, .contrast = 1.05f, .vignette = 0.45f});

    // The terrain starts at the same corner from which Ground samples, which puts each height at
    // the place it was computed for.
    root.AddChild("Ground").SetLocalPosition(GroundCorner).Add<Terrain>(Cached<TerrainData>("camp/ground", Ground));
    const Material worn =
        Material("Camp").SetFloat(MaterialProperty::Grain, 0.25f).SetFloat(MaterialProperty::GrainSize, 1.5f);
    AddShape(root, "Stores", Stores, worn);
    AddShape(root, "Buildings", Buildings, worn);
    AddShape(root, "Mountains", Mountains, Material("Mountains")).shadows = Shadows::Off;
    // The flag is not part of Buildings, so that the wave applies to it alone. Its origin is the
    // top of the pole edge, which this places 5 m up, just below the tip of the 5.1 m pole.
    AddShape(root, "Flag", Flag, Material("Flag").SetFloat(MaterialProperty::Wave, 0.16f).SetTwoSided())
        .GetEntity()
        .SetLocalPosition(FlagAt + Vec3(0, FlagHeight - 0.1f, 0));
    AddPlants(root);
    AddLights(root);
}

}  // namespace Content
