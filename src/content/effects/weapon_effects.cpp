/*
 * Builds the effects of firing: muzzle flashes, tracers, back blast, ejected casings, cannon
 * blasts and rocket exhaust. Flashes, tracers and casings are attached to an existing entity and
 * do not play on enable, while the cannon effects are templates that destroy themselves. AddTracer
 * and AddLaunchFlash hang their parts below the entity of a flash, so the flash has to exist
 * first. One size factor scales the fire at the muzzle, which lets the same code serve a
 * rifle-sized flash and the launcher.
 */
#include <algorithm>

#include <fmt/format.h>

#include "content/effects/effects.h"
#include "content/effects/layers.h"
#include "engine/core/cache.h"
#include "engine/mesh/primitives.h"
#include "engine/render/marks.h"
#include "engine/render/material.h"
#include "engine/scene/entity.h"
#include "game/match/combat/bullet_strike.h"

namespace Content {
namespace {

using namespace Layers;
using Kestrum::Morvask2::Item::BulletType;

constexpr Color HotCore = Color::Hex(0xFFF0C8);
constexpr Color Flame = Color::Hex(0xFFB43C);
constexpr Color GunSmoke = Color::Hex(0xD8D4CC);
// Shared by star, jet and core, so that the fire at the muzzle goes out all at once.
constexpr float FlashSeconds = 0.045f;
constexpr float LauncherLength = 1.2f;  ///< m

ParticleSystem& AddIdle(Entity& entity, ParticleSettings layer) {
    layer.playsOnEnable = false;
    return entity.Add<ParticleSystem>(std::move(layer));
}

/// Fire that stays at the muzzle and is also visible against a bright sky.
ParticleSettings BarrelFire(const Throw& thrown, Sprite sprite, Color color) {
    ParticleSettings layer = Glare(thrown, sprite, color);
    // Additive light adds little to a background that is already bright, hence the switch from
    // what Glare sets.
    layer.look.lighting = SpriteLighting::Glowing;
    layer.followsEmitter = true;
    return layer;
}

/// In millimetres.
struct Casing {
    float length;
    float radius;
    float neckRadius;
};

/// In the order of BulletType, without its last two types. The light cannons of vehicles eject the largest of these.
constexpr std::array<Casing, 6> Casings{{
    {19, 5, 4.8f},
    {28, 4, 3.2f},
    {45, 4.8f, 3.2f},
    {39, 5.7f, 4.3f},
    {51, 6, 4.4f},
    {99, 10.2f, 7.1f},
}};

/// An empty case with rim, groove, body, shoulder and open neck. It lies along z, with its middle at the origin.
MeshRef CasingMesh(BulletType cartridge) {
    // With six entries the index stops at 5, so types 6 and 7 both use the last casing. The cache
    // key contains the clamped index, so they share one mesh as well.
    const std::size_t kind = std::min(static_cast<std::size_t>(cartridge), Casings.size() - 1);
    return Cached<MeshData>(fmt::format("effects/casing {}", kind), [kind] {
        constexpr Color Brass = Color::Hex(0xD9A441);
        constexpr Color Soot = Color::Hex(0x2A2118);
        const auto& [length, radius, neck] = Casings[kind];
        // Points are (radius, height above the base) in millimetres. For the 45 mm casing the
        // groove lies at 2.6 with radius 3.84, the shoulder begins at 32.4 and the neck at 36.9.
        const std::vector<Vec2> profile{{radius, 0},
                                        {radius * 0.8f, 2.6f},
                                        {radius * 0.95f, length * 0.72f},
                                        {neck, length * 0.82f},
                                        {neck, length}};
        // The order matters: painting reads heights from the base, so it has to come before Move
        // centres the case. Rotate then lays the y axis along z, and Scale turns millimetres into
        // metres, so a 45 mm case ends up 0.045 m long.
        return Lathe(profile, 6)
            .Smooth(65)
            .PaintFaces([=](const Shape::Spot& spot) {
                const bool isGroove = spot.position.y > 0.5f && spot.position.y < 3;
                return spot.normal.y > 0.9f ? Soot : Brass.Shaded(isGroove ? 0.45f : 1);
            })
            .Move({0, -length / 2, 0})
            .Rotate(Vec3(90, 0, 0))
            .Scale(0.001f)
            .ToMesh();
    });
}

}  // namespace

ParticleSystem& AddMuzzleFlash(Entity& muzzle, float size) {
    Entity& flash = muzzle.AddChild("MuzzleFlash").SetLocalPosition({0, 0, 0.08f * size});
    // A size of 1 gives a star of 0.26 to 0.38 m; the launcher's 2.2 gives 0.57 to 0.84 m.
    ParticleSystem& star = AddIdle(
        flash, BarrelFire({.size{0.26f * size, 0.38f * size}, .lifetime{FlashSeconds}}, Sprite::Flash, Colors::White));
    AddLight(star, 1.0f, 3 * size, 0.02f);

    ParticleSettings jet =
        BarrelFire({2, 3, {2.5f * size, 4 * size}, {0.1f * size}, {FlashSeconds}}, Sprite::Bolt, Colors::White);
    jet.facing = ParticleFacing::Velocity;
    jet.stretch = 0.1f;
    AddIdle(flash.AddChild("Jet").SetLocalPosition({0, 0, 0.12f * size}), jet);

    ParticleSettings core = Glare({.size{0.24f * size}, .lifetime{FlashSeconds}}, Sprite::Glow, HotCore);
    core.followsEmitter = true;
    AddIdle(flash, core);
    AddIdle(flash, Puffs({1, 10, {1.5f, 2.5f}, {0.3f * size, 0.45f * size}, {0.35f, 0.5f}}, GunSmoke, 0.18f));
    return star;
}

void AddTracer(ParticleSystem& muzzleFlash, float scatter) {
    constexpr float Length = 3;   // m
    constexpr float Speed = 170;  // m/s: slow enough for the eye to follow
    ParticleSettings streak = Glare({1, scatter, {Speed}, {0.2f}, {0.2f}}, Sprite::Bolt, Colors::White);
    streak.look.lighting = SpriteLighting::Glowing;
    streak.facing = ParticleFacing::Velocity;
    // Stretch acts as a time: 3 m / 170 m/s is about 0.018 s, and at full speed that gives back
    // the 3 m streak.
    streak.stretch = Length / Speed;
    // In pixels. A streak that is visible at 100 m would otherwise look like a beam near the camera.
    streak.widest = 5;
    // Half a length ahead, 1.5 m, so that a streak centred on its particle does not reach back
    // behind the flash.
    Entity& start = muzzleFlash.GetEntity().AddChild("Tracer").SetLocalPosition({0, 0, Length / 2});
    AddIdle(start, streak).secondsToImpact = [](Vec3 place, Vec3 velocity) {
        return Kestrum::Morvask2::TracerSeconds(place, velocity, Length);
    };
}

ParticleSystem& AddLaunchFlash(Entity& muzzle) {
    ParticleSystem& flash = AddMuzzleFlash(muzzle, 2.2f);
    // The half turn makes the rear layers fire backwards. The offset counts from the flash entity,
    // which already sits 0.08 × 2.2 = 0.176 m ahead of the muzzle, so the blast starts about 1.02
    // m behind the muzzle.
    Entity& rear = flash.GetEntity().AddChild("Back blast").SetLocalPose({0, 0, -LauncherLength}, Euler(0, 180, 0));
    AddIdle(rear, BarrelFire({3, 12, {4, 12}, {0.6f, 1}, {0.1f}}, Sprite::Flash, HotCore));
    AddIdle(rear, Puffs({7, 22, {4, 16}, {1.4f, 2.4f}, {1.4f, 2.4f}}, GunSmoke, 0.65f));
    return flash;
}

Template CannonBlast() {
    return {"Cannon blast", [](Entity& root) {
                // Longer than the cloud, whose puffs live at most 2 s, so no layer is cut off.
                constexpr float Seconds = 4;
                const auto add = [&root](const ParticleSettings& layer) -> ParticleSystem& {
                    return root.Add<ParticleSystem>(layer);
                };
                // The cloud is thin and moves forward, so that the gunner soon sees his target again.
                ParticleSettings cloud = Puffs({12, 13, {8, 34}, {2, 3.8f}, {0.8f, 2}}, GunSmoke, 0.55f);
                cloud.acceleration = {0.5f, 0.9f, 0};
                add(cloud);
                add(Puffs({7, 80, {5, 10}, {1.5f, 2.6f}, {0.4f, 0.9f}}, GunSmoke, 0.4f));

                // The flames turn to smoke before they fade.
                ParticleSettings fire = Puffs({18, 20, {8, 44}, {1, 2.1f}, {0.12f, 0.4f}}, Colors::White);
                fire.otherColor = Color::Hex(0xFFD9A8);
                // Replaces the plain fade from Puffs. In a flame that lives 0.4 s, the brown key
                // comes at about 0.17 s and the dark grey one at 0.24 s.
                fire.colorOverLife = {{{0, HotCore},
                                       {0.13f, Color::Hex(0xFFD070)},
                                       {0.27f, Color::Hex(0xF4983A)},
                                       {0.42f, Color::Hex(0xA85A2C, 0.9f)},
                                       {0.6f, Color::Hex(0x54443A, 0.65f)},
                                       {1, Color::Hex(0x3A3430, 0)}}};
                fire.look.lighting = SpriteLighting::Glowing;
                add(fire);
                ParticleSettings core = Puffs({10, 15, {10, 40}, {1.2f, 2.2f}, {0.1f, 0.28f}}, Flame);
                core.look.lighting = SpriteLighting::Additive;
                add(core);
                ParticleSettings jet =
                    BarrelFire({6, 18, {22, 42}, {0.5f, 0.9f}, {0.08f, 0.14f}}, Sprite::Streak, Flame);
                jet.facing = ParticleFacing::Velocity;
                jet.stretch = 0.06f;
                add(jet);
                add(BarrelFire({.size{2.2f, 2.8f}, .lifetime{0.07f}}, Sprite::Flash, Colors::White));

                add(Chips({9, 24, {10, 26}, {0.08f, 0.18f}, {0.6f, 1.1f}}, Color::Hex(0x453A30)));
                add(Sparks({14, 16, {20, 48}, {0.05f, 0.1f}, {0.25f, 0.7f}}));
                ParticleSystem& flash = add(Glare({.size{3.6f}, .lifetime{0.12f}}, Sprite::Glow, HotCore));
                AddLight(flash, 7, 20, 0.3f);
                root.DestroyAfter(Seconds);
            }};
}

Template CannonDust() {
    return {"Cannon dust", [](Entity& root) {
                constexpr float Seconds = 4;
                // The dust rises all round the hull.
                ParticleSettings skirt = Puffs({28, 70, {2, 7}, {2.4f, 4}, {1, 2.2f}}, Color::Hex(0xB8A484), 0.9f);
                skirt.box = {9, 9, 0.2f};
                skirt.acceleration = {0.4f, 0.5f, 0};
                skirt.clearance = 0;
                skirt.groundHaze = 0.4f;
                root.Add<ParticleSystem>(skirt);
                root.DestroyAfter(Seconds);
            }};
}

ParticleSystem& AddCasings(Entity& ejectionPort, BulletType cartridge) {
    ParticleSettings casings = Chips({0, 9, {3.2f, 4.2f}, {0.8f}, {0.65f}}, Colors::White);
    // Chips adds a darker second colour, which would tint the casings; the mesh already carries
    // its own paint.
    casings.otherColor.reset();
    casings.mesh = CasingMesh(cartridge);
    casings.material = Cached<Material>(
        "effects/brass", [] { return Material("Brass").SetFloat(MaterialProperty::Gloss, 0.7f).Share(); });
    return AddIdle(ejectionPort.AddChild("Casings"), casings);
}

Entity& AddRocketFlame(Entity& rocket) {
    Entity& nozzle = rocket.AddChild("Flame").SetLocalPose({0, 0, -0.4f}, Euler(0, 180, 0));
    // At 60 a second and 0.08 s each, about five flames are alive at a time and merge into a
    // steady jet.
    nozzle.Add<ParticleSystem>(Steady(BarrelFire({0, 4, {5, 9}, {0.35f, 0.6f}, {0.08f}}, Sprite::Flash, Flame), 60));
    return nozzle;
}

Entity& AddRocketSmoke(Entity& rocket) {
    Entity& nozzle = rocket.AddChild("Smoke").SetLocalPosition({0, 0, -0.5f});
    ParticleSettings puffs = Steady(Puffs({0, 180, {0.3f, 1}, {1.8f, 2.6f}, {1.4f, 2.4f}}, GunSmoke, 0.6f), 0);
    // Emission depends on the distance flown: 10 m give 12 puffs at any speed, so the smoke of a
    // fast rocket is no thinner. The rate per second is 0 for that reason.
    puffs.ratePerMetre = 1.2f;
    puffs.acceleration = {0.6f, 0.8f, 0};
    nozzle.Add<ParticleSystem>(puffs);

    Trail& ribbon = nozzle.Add<Trail>();
    ribbon.lifetime = 1.4f;
    ribbon.width = 1;
    // The ribbon widens with age: 0.25 m when new, 0.7 m after 0.42 s and 1 m at the end of its
    // 1.4 s.
    ribbon.widthOverLife = {{0, 0.25f}, {0.3f, 0.7f}, {1, 1}};
    ribbon.colorOverLife = {{{0, GunSmoke.WithAlpha(0.8f)}, {1, GunSmoke.WithAlpha(0)}}};
    return nozzle;
}

}  // namespace Content
