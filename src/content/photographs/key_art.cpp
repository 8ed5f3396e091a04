/*
 * Makes the two layers of the title picture: a sky painted point by point, and a scene of models
 * photographed on a clear background. PaintSky shades the whole sky with SkyAt and draws two
 * helicopters on top. BuildLand adds the lights, joins the ridge and the ranges of hills into one
 * mesh and places the squad on the ridge. The layers share an aspect and a haze colour, so a
 * change to either affects both.
 */
#include <cmath>

#include "content/clips/carry.h"
#include "content/models/soldier/soldier_model.h"
#include "content/models/weapons/weapon_model.h"
#include "content/photographs/title_art.h"
#include "engine/core/cache.h"
#include "engine/mesh/noise.h"
#include "engine/mesh/painter.h"
#include "engine/mesh/primitives.h"
#include "engine/render/light.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/photograph.h"
#include "engine/render/texture.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/items/weapon_visual_manager.h"
#include "rules/catalogue.h"

namespace Content {
namespace {

using Kestrum::Morvask2::Item::NoExtra;

constexpr glm::ivec2 LandSize{1920, 1080};
constexpr glm::ivec2 SkySize{1280, 720};
// Both sizes above must keep this ratio. Points in the picture run from 0 to 1 on both axes, so a
// horizontal distance is multiplied by it to be measured in picture heights.
constexpr float Aspect = 16.0f / 9;
constexpr Color Haze = Color::Hex(0xD9803F);

// ---- The sky

Color SkyAt(Vec2 point) {
    constexpr Vec2 Sun{0.63f, 0.45f};
    constexpr float SunRadius = 0.105f;  ///< relative to the picture's height
    const float fromSun = glm::length((point - Sun) * Vec2(Aspect, 1));

    Color color = Lerp(Color::Hex(0x121B2B), Color::Hex(0x5C4150), SmoothStep(-0.1f, 0.45f, point.y));
    color = Lerp(color, Haze, SmoothStep(0.25f, 0.72f, point.y));
    color = Lerp(color, Color::Hex(0xFFB04A), std::exp(-fromSun * 3.4f));
    // The edges run from high to low, so the result is 1 inside the disc and falls to 0 within
    // 0.004 outside it.
    color = Lerp(color, Color::Hex(0xFFF0C4), SmoothStep(SunRadius + 0.004f, SunRadius, fromSun));

    // The noise changes about seven times faster down the picture than across it (17 against 2.4),
    // which draws it out into flat streaks. The added x term tilts them up to the right by 2.2 /
    // 17, or 0.13.
    const float streaks = FractalNoise(Vec2(point.x * 2.4f, point.y * 17 + point.x * 2.2f), 4, 7);
    const Color cloud = Lerp(Color::Hex(0x34303F), Color::Hex(0xF59A4C), std::exp(-fromSun * 2));
    return Lerp(color, cloud, SmoothStep(0.08f, 0.5f, streaks) * 0.7f);
}

/// Draws a gunship from the side, which flies to the right with its nose down. `width` is relative to the sky's width.
void AddHelicopter(Image& sky, Vec2 center, float width, Color color) {
    constexpr float Dip = 0.13f;     // rise over run
    const std::vector<Outline> parts{// hull and tail
                                     {{0.46f, 0.04f},
                                      {0.38f, -0.01f},
                                      {0.3f, -0.06f},
                                      {0.2f, -0.09f},
                                      {-0.02f, -0.09f},
                                      {-0.1f, -0.03f},
                                      {-0.42f, 0},
                                      {-0.49f, -0.13f},
                                      {-0.53f, -0.13f},
                                      {-0.49f, 0.035f},
                                      {-0.12f, 0.05f},
                                      {0, 0.09f},
                                      {0.38f, 0.09f}},
                                     // mast, rotor, gun and wheel
                                     {{0.09f, -0.15f}, {0.12f, -0.15f}, {0.13f, -0.08f}, {0.08f, -0.08f}},
                                     {{-0.36f, -0.155f}, {0.105f, -0.145f}, {0.57f, -0.155f}, {0.105f, -0.125f}},
                                     {{0.3f, 0.08f}, {0.34f, 0.1f}, {0.46f, 0.105f}, {0.3f, 0.12f}},
                                     {{0.14f, 0.08f}, {0.17f, 0.08f}, {0.15f, 0.14f}, {0.11f, 0.14f}}};
    for (Outline part : parts) {
        for (Vec2& point : part) {
            // This shear is close to a small rotation. y points down, so the nose at x = 0.46
            // drops by 0.06 and the tail rises.
            point = Vec2(point.x - point.y * Dip, point.y + point.x * Dip);
        }
        // The height is scaled by the aspect as well, since 0 to 1 spans fewer pixels down than
        // across. At width 0.085 a unit is 109 pixels both ways.
        Painter(sky).Use(color).Polygon(Placed(part, center, {width, width * Aspect}));
    }
}

Image PaintSky() {
    Image image(SkySize.x, SkySize.y);
    Painter(image).Shade(SkyAt);
    AddHelicopter(image, {0.625f, 0.2f}, 0.085f, Color::Hex(0x33262E));
    AddHelicopter(image, {0.535f, 0.145f}, 0.05f, Color::Hex(0x352C38));
    return image;
}

// ---- The land. The camera looks along +z from behind the origin, where the squad stands.

/// Builds faceted ground over a rectangle of (x, z), with its points shifted off the grid.
Shape Land(Vec2 low, Vec2 high, float cell, const std::function<float(Vec2)>& heightAt) {
    const glm::ivec2 cells((high - low) / cell);
    std::vector<Path> rows(cells.x + 1);
    for (int column = 0; column <= cells.x; ++column) {
        for (int row = 0; row <= cells.y; ++row) {
            const Vec2 shift(HashToUnit(column, row, 0), HashToUnit(column, row, 1));
            // A shift of less than one cell keeps neighbours in order, so the facets don't fold
            // over. The height is taken at the shifted place, so that it fits the point.
            const Vec2 place = low + (Vec2(column, row) + shift * 0.7f) * cell;
            rows[column].emplace_back(place.x, heightAt(place), place.y);
        }
    }
    return Sheet(rows).Flat();
}

/// Builds a range of hills across the view, `distance` away. Its crest reaches about `height`.
Shape Range(float distance, float height, std::uint32_t seed) {
    const float depth = distance * 0.3f;
    const float floor = -distance * 0.2f;
    return Land({-distance, distance - depth}, {distance, distance + depth}, distance / 34,
                [=](Vec2 place) {
                    // 1 along the middle line of the range and 0 at its near and far edges, where
                    // the ground sinks to `floor`.
                    const float crest = 1 - std::abs(place.y - distance) / depth;
                    // The absolute value turns each zero crossing of the noise into a sharp crest.
                    // At distance 130 this adds up to 0.45 * 130 * 0.11, or 6.4, to the height.
                    const float peaks = 0.45f - std::abs(FractalNoise(place / (distance * 0.3f), 3, seed));
                    return Lerp(floor, height, crest) + peaks * distance * 0.11f;
                })
        .Paint(Color::Hex(0x3B3540))
        .Speckle(0.16f, seed);
}

Shape Ridge() {
    constexpr Vec2 Top{1.9f, 0.6f};
    Shape ridge = Land({-6, -4}, {7, 7}, 0.42f, [=](Vec2 place) {
        // 0 on an oval around Top, about 1.9 to each side and 2.1 in depth, and growing outside
        // it. All three soldiers stand on the oval at height 0. One placed farther out would
        // float, as the ground there falls by 0.2 per unit of `beyond`.
        const float beyond = std::max(0.0f, glm::length((place - Top) * Vec2(0.8f, 0.7f)) - 1.5f);
        return Noise(place * 1.7f, 3) * (0.03f + 0.07f * std::min(beyond, 1.0f)) - beyond * 0.2f - 0.02f;
    });
    struct Rock {
        Vec3 place;
        float radius;
    };
    std::uint32_t seed = 0;
    for (const Rock& rock :
         {Rock{{3.7f, 0, 2.4f}, 0.75f}, Rock{{2.75f, -0.05f, -0.7f}, 0.3f}, Rock{{-0.5f, -0.15f, 0.8f}, 0.28f},
          Rock{{-1, -0.22f, 0.5f}, 0.16f}, Rock{{0.4f, -0.04f, -0.5f}, 0.11f}}) {
        ridge.Add(FacetedBall(Vec3(1.2f, 0.8f, 1) * rock.radius)
                      .Roughen(rock.radius * 0.25f, rock.radius, ++seed)
                      .Move(rock.place));
    }
    return ridge.Paint(Color::Hex(0x4A4038)).Speckle(0.14f);
}

// ---- The squad

struct Outfit {
    // The lists in BuildLand fill these item ids by position, so the order of the fields matters.
    // `extra` may be NoExtra.
    int helmet;
    int vest;
    int backpack;
    int extra;
    int suit;
};

void AddSoldier(Entity& parent, Vec3 place, float yaw, const Poser& body, const Outfit& outfit, int face, int weapon) {
    Entity& soldier = parent.AddChild("Soldier").SetLocalPose(place, Euler(0, yaw, 0));
    const SoldierModel model = BuildSoldier(soldier);
    model.visualManager->SetCharacterProperties(face);
    model.visualManager->SetAllSoldierItem(outfit.helmet, outfit.vest, outfit.backpack, outfit.extra, outfit.suit);
    for (int bone = 0; bone < BoneCount; ++bone) {
        const Pose& pose = body.Done()[bone];
        model.figure.bones[bone]->SetLocalPose(pose.position, pose.rotation);
    }
    BuildWeapon(model.figure[Bone::WeaponGrip].AddChild("Weapon"), weapon).visualManager->SetDefaultItems();
}

void AddLights(Entity& root) {
    Ambience& ambience = root.Add<Ambience>();
    ambience.above = Color::Hex(0x868EAB);
    ambience.below = Color::Hex(0x4A3C38);
    // The fog takes a shade of the sky's haze, so the far hills fade towards the other layer.
    // Density times distance is 0.14 at the nearest range and 1.54 at the farthest.
    ambience.fogColor = Haze.Shaded(0.86f);
    ambience.fogDensity = 0.0011f;

    Entity& sun = root.AddChild("Sun").SetLocalEulerAngles({14, 112, 0});
    sun.Add<Light>(Light::Kind::Directional, Color::Hex(0xFFB873), 2.3f);
    root.AddChild("Fill")
        .SetLocalPosition({3.6f, 2, -2.4f})
        .Add<Light>(Light::Kind::Point, Color::Hex(0x8FB4FF), 1.1f, 9);
}

void BuildLand(Entity& root) {
    AddLights(root);
    Shape land = Ridge();
    land.Add(Range(130, -13, 1)).Add(Range(330, -18, 2)).Add(Range(700, -8, 5)).Add(Range(1400, 25, 4));
    root.AddChild("Land").Add<MeshRenderer>(land.ToSharedMesh());

    AddSoldier(root, {1.2f, 0, -0.2f}, 205, Standing(Carry::LowReady).Look(14), {18, 25, 30, 36, 7}, 0, 0);
    AddSoldier(root, {2.2f, 0, 1.3f}, 195, Standing(Carry::Port), {15, 27, 33, 35, 4}, 2, 4);
    AddSoldier(root, {0.6f, 0, 1.5f}, 255, Kneeling(Carry::Shouldered), {13, 22, 34, NoExtra, 11}, 3, 6);
}

}  // namespace

TextureRef KeyArtSky() {
    return Cached<Texture>("title/sky",
                           [] { return Texture::Lazy("Title sky", SkySize, PaintSky, {.repeats = false}); });
}

TextureRef KeyArtLand() {
    // The squad stands 5 to 6.7 in front of the camera, beyond the near plane and around the
    // shadow focus. The clear background lets the sky layer show above the hills.
    const PhotoSetup setup{
        .size = LandSize,
        .lens = {.fieldOfView = 30, .nearPlane = 1, .background = Colors::Clear, .shadowRadius = 6, .shadowFocus = 6},
        .camera = Pose{{0, 0.8f, -5.2f}, Euler(-2.5f, 0, 0)}};
    return Cached<Texture>("title/land", [&] { return Photograph({"Title land", BuildLand}, setup); });
}

}  // namespace Content
