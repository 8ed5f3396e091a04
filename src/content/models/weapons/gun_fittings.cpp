#include <algorithm>
#include <cmath>

#include "content/models/weapons/gun_designs.h"
#include "engine/core/log.h"

namespace Content::Gun {
namespace {

struct SightLine {
    float height;  ///< above the rear sight's foot
    float relief;  ///< from the eye to the rear sight
};

constexpr SightLine LineOver(IronSights sights) {
    return sights == IronSights::Notch ? SightLine{2.4f, 28} : SightLine{2.9f, 12};
}

constexpr float Clearance = 0.02f;  ///< between the inside of a sight and its EyeShadow
constexpr Color Amber = Plain(0xFFA125);
constexpr Color ReticleRed = Plain(0xFF3A24);
constexpr Color OpticBody = Plain(0x383A3F);

struct Optic {
    std::string_view name;
    float height;  ///< of its axis above the rail
    float length;
    float eyeRadius;
    float tubeRadius;
    float bellRadius;
    float relief;  ///< from the eye to its rear end
};

constexpr std::array<Optic, 5> Optics{{
    {"holographic", 3.7f, 8, 0, 0, 0, 13},
    {"scope2x", 4, 7, 2.16f, 2.9f, 3.68f, 9.5f},
    {"scope4x", 4, 16, 1.98f, 2.8f, 3.68f, 17},
    {"scope6x", 4, 27, 2.2f, 1.6f, 2.9f, 8},
    {"scope8x", 4.4f, 34, 2.4f, 1.8f, 3.5f, 7},
}};

const Optic* FindOptic(std::string_view shape) {
    const auto optic = std::ranges::find(Optics, shape, &Optic::name);
    return optic == Optics.end() ? nullptr : &*optic;
}

Vec3 InWeapon(Vec2 side) {
    return {0, side.y, side.x};
}

/// A flat mark across the line of sight that shows only from behind.
Shape Mark(const Outline& outline, float z) {
    Shape mark = Polygon(Section(outline, Along::Z, {0, 0, z})).Paint(ReticleRed);
    return SignedArea(outline) > 0 ? mark.TurnInsideOut() : mark;
}

/// A closed band around the z axis, open in the middle.
Shape Hoop(const Outline& outside, float wall, float back, float front) {
    const Outline inside = Inset(outside, wall);
    const auto at = [](const Outline& outline, float z) { return Section(outline, Along::Z, {0, 0, z}); };
    return Loft({at(inside, back), at(outside, back), at(outside, front), at(inside, front), at(inside, back)},
                Ends::Open);
}

/// A ring between two wings, on a base that is clamped to the rail. The ring stands high, to leave the view beside the
/// target free.
Shape PeepSight(Vec2 foot, float line) {
    constexpr float RingRadius = 1.2f;
    constexpr float WingAt = 1.2f;
    Shape ring = Hoop(EllipseOutline(Vec2(RingRadius), 28), 0.17f, -0.3f, 0.3f).Smooth(30);
    ring.PaintFaces(
        [](const Shape::Spot& spot) { return glm::dot(Vec2(spot.position), Vec2(spot.normal)) < 0 ? Hole : Black; });
    Shape sight = ring.Move({0, line, foot.x});

    const Outline neck = Symmetric({{0.85f, foot.y + 0.5f}, {0.75f, foot.y + 0.9f}, {0.4f, line - RingRadius + 0.1f}});
    sight.Add(Extrude(neck, Along::Z, 0.6f, 0.1f).Move({0, 0, foot.x}).Paint(Black));
    // The drum that adjusts the sight's height, and the knob that moves it sideways.
    sight.Add(Rod({0, foot.y + 1.05f, foot.x - 0.55f}, {0, foot.y + 1.05f, foot.x}, 0.34f, 10).Paint(Steel));
    sight.Add(Block({foot.x - 0.6f, foot.y + 1}, {foot.x - 0.5f, foot.y + 1.1f}, 0.5f, Hole));
    const Outline wing{{foot.x - 0.8f, foot.y + 0.4f},
                       {foot.x + 1.2f, foot.y + 0.4f},
                       {foot.x + 0.6f, line - 1},
                       {foot.x - 0.1f, line - 1}};
    sight.Add(Slab(wing, 0.24f, Black, 0.06f).Move({WingAt, 0, 0}).Mirror());
    sight.Add(Block({foot.x - 1.1f, foot.y}, {foot.x + 1.5f, foot.y + 0.55f}, 2.6f, Black, 0.16f));
    return sight.Add(Rod({-1.55f, foot.y + 0.25f, foot.x}, {1.55f, foot.y + 0.25f, foot.x}, 0.3f, 8).Paint(Steel));
}

/// A leaf with a notch between two white dots, on a ramp.
Shape NotchSight(Vec2 foot, float line) {
    const float top = line - 0.2f;  // The man aimed at shows above it.
    const Outline leaf =
        Symmetric({{0.5f, top - 0.9f}, {0.5f, top}, {1.5f, top}, {1.5f, top - 0.9f}, {1.2f, foot.y + 0.4f}});
    Shape sight = Extrude(leaf, Along::Z, 0.4f).Move({0, 0, foot.x}).Paint(Black);
    const Outline dot = Placed(EllipseOutline(Vec2(0.17f), 8), {1, top - 0.45f});
    sight.Add(Extrude(dot, Along::Z, 0.1f).Move({0, 0, foot.x - 0.2f}).Paint(Plain(0xD9DCDF)).Mirror());
    return sight.Add(Slab({{foot.x - 4, foot.y - 0.2f}, {foot.x + 4, foot.y - 0.2f}, {foot.x + 0.6f, foot.y + 1.2f}},
                          2.6f, Steel, 0.2f));
}

/// A thin post with a bright tip between two ears, `eyeDistance` from the eye. It is low enough for a man at 80 m to
/// show above and beside it.
Shape PostSight(Vec2 foot, float line, float eyeDistance) {
    const float scale = std::min(eyeDistance / 50, 1.0f);  // a nearer post is smaller, so as not to look thicker
    const float tip = line - 0.26f * scale;
    const float base = line - 2;
    const float width = 0.18f * scale;
    Shape sight = Slab({{foot.x - 1.9f, foot.y}, {foot.x + 1.4f, foot.y}, {foot.x + 0.7f, base}, {foot.x - 0.6f, base}},
                       1.6f, Black, 0.25f);
    sight.Add(Block({foot.x - 0.2f, base - 0.1f}, {foot.x + 0.2f, tip}, width, Black));
    sight.Add(Block({foot.x - 0.25f, tip - 0.3f * scale}, {foot.x, tip}, width, Amber));
    const Outline ear{{0.3f, -2.2f}, {0.9f, -2.2f}, {1.5f, -1}, {1.45f, 0.3f}, {1.2f, 0.3f}, {1.15f, -0.9f}};
    return sight.Add(
        Extrude(Placed(ear, {0, line}, {scale, 1}), Along::Z, 0.9f).Move({0, 0, foot.x}).Paint(Black).Mirror());
}

Shape IronSightsOf(const Design& design) {
    const SightLine over = LineOver(design.ironSights);
    const float line = design.rearSight.y + over.height;
    Shape sights = (design.ironSights == IronSights::Notch ? NotchSight : PeepSight)(design.rearSight, line);
    return sights.Add(PostSight(design.frontSight, line, design.frontSight.x - design.rearSight.x + over.relief));
}

/// The inside of a sight as the aiming eye sees it: unlit, and black toward the edge of the picture. `inside` has the
/// sight's cross-sections, from the front to the eye.
Shape EyeShadow(const std::vector<Path>& inside) {
    constexpr float Fade = 3;
    const float eyeEnd = inside.back().front().z;
    return Loft(inside, Ends::Open).TurnInsideOut().PaintCorners([=](const Shape::Spot& spot) {
        return Lerp(Plain(0x1C1E22), Plain(0x030304), Clamp01((spot.position.z - eyeEnd) / Fade));
    });
}

Fitting Holographic(const Optic& optic) {
    const float foot = -optic.height;
    constexpr float Wall = 0.3f;
    constexpr Vec2 Depth{-1.3f, 2.6f};
    const Outline window = Rounded(RectangleOutline({4.8f, 4}), 1, 3);
    Shape sight = Hoop(window, Wall, Depth.x, Depth.y).Smooth(35).PaintFaces([](const Shape::Spot& spot) {
        return glm::dot(Vec2(spot.position), Vec2(spot.normal)) < -0.3f ? Hole : OpticBody;
    });
    // The battery box with its buttons, the clamp on the rail, and the adjusting screws.
    sight.Add(Slab({{-4.2f, foot + 0.7f}, {4, foot + 0.7f}, {4, -1.9f}, {-3.2f, -1.9f}, {-4.2f, -2.3f}}, 3.3f,
                   OpticBody, 0.2f));
    sight.Add(
        Block({-4.35f, foot + 1}, {-4.1f, foot + 1.45f}, 0.8f, Plain(0x55585D), 0.1f).Move({0.75f, 0, 0}).Mirror());
    sight.Add(Block({-3.6f, foot}, {3.6f, foot + 0.8f}, 2.9f, Steel, 0.2f));
    sight.Add(Rod({1.2f, foot + 0.45f, 0.4f}, {2.3f, foot + 0.45f, 0.4f}, 0.55f, 8).Paint(Black));
    sight.Add(Rod({1.6f, -2.6f, 1.6f}, {2.1f, -2.6f, 1.6f}, 0.5f, 8).Paint(Bright));
    const Outline inside = Inset(window, Wall + Clearance);
    Shape reticle = EyeShadow({Section(inside, Along::Z, {0, 0, Depth.y}), Section(inside, Along::Z, {0, 0, Depth.x})});
    reticle.Add(Hoop(EllipseOutline(Vec2(0.5f), 24), 0.05f, 1, 1.01f).Paint(ReticleRed));
    reticle.Add(Mark(RectangleOutline({0.05f, 0.2f}), 1).Repeat(2, {0, 1, 0}).Move({0, -0.5f, 0}));
    reticle.Add(Mark(RectangleOutline({0.2f, 0.05f}), 1).Repeat(2, {1, 0, 0}).Move({-0.5f, 0, 0}));
    return {sight, reticle.Add(Mark(EllipseOutline(Vec2(0.07f), 8), 1))};
}

/// An upright drum whose rim is cut into teeth.
Shape Knurled(Vec2 fromTo, float radius, int teeth, Color color) {
    return Rod({0, fromTo.x, 0}, {0, fromTo.y, 0}, radius, 2 * teeth).PaintFaces([=](const Shape::Spot& spot) {
        const float turn = std::atan2(spot.position.z, spot.position.x) / (2 * Pi) + 1;
        const bool isGap = std::abs(spot.normal.y) < 0.5f && static_cast<int>(turn * 2 * static_cast<float>(teeth)) % 2;
        return color.Shaded(isGap ? 0.45f : 1);
    });
}

/// What the aiming eye sees of a tube: its dark inside, and the broad rim around the lens. `inside` has the tube's
/// cross-sections, as for EyeShadow, and one more for the rim's outer edge.
Shape Eyepiece(const std::vector<Path>& inside, Vec2 rim) {
    const float eyeEnd = inside.back().front().z;
    return Loft(inside, Ends::Open).TurnInsideOut().PaintCorners([=](const Shape::Spot& spot) {
        const float outward = InverseLerp(rim.x, rim.y, glm::length(Vec2(spot.position)));
        return Lerp(Plain(0x030304), Plain(0x24272B), spot.position.z < eyeEnd + Clearance ? outward : 0);
    });
}

Fitting Telescope(const Optic& optic) {
    const bool isLookedThrough = optic.length < 20;
    const float wall = isLookedThrough ? 0.12f : 0.18f;
    const float rim = isLookedThrough ? 0.36f : wall;  ///< width of the ring around the lens, at the eye
    const int sides = isLookedThrough ? 40 : 12;
    const float end = optic.length / 2;
    // If the player looks through the tube itself, it widens as his view does. So he sees only its eyepiece around the
    // lens.
    const auto within = [&](float z) { return Lerp(optic.eyeRadius, optic.bellRadius, (z + end) / optic.length); };
    const float tube = isLookedThrough ? within(0) : optic.tubeRadius;
    const float narrowest = tube - wall;
    const float waist = isLookedThrough ? 0 : end * 0.3f;
    // The profile runs forward along the outside and back along the inside, so the tube can be looked through.
    std::vector<Vec2> profile{{optic.eyeRadius - rim, -end}, {optic.eyeRadius, -end}};
    if (!isLookedThrough) {
        profile.insert(
            profile.end(),
            {{optic.eyeRadius, -end * 0.62f}, {tube, -end * 0.45f}, {tube, waist}, {optic.bellRadius, end * 0.62f}});
    }
    profile.insert(
        profile.end(),
        {{optic.bellRadius, end}, {optic.bellRadius - wall, end}, {narrowest, waist}, {optic.eyeRadius - rim, -end}});
    std::vector<Path> sections;
    for (const Vec2& step : profile) {
        sections.push_back(Section(EllipseOutline(Vec2(step.x), sides), Along::Z, {0, 0, step.y}));
    }
    Shape scope = Loft(sections, Ends::Open).Smooth(30).PaintFaces([](const Shape::Spot& spot) {
        return glm::dot(Vec2(spot.position), Vec2(spot.normal)) < -0.5f ? Hole : OpticBody;
    });
    // The coated front lens shows only from outside.
    scope.Add(Polygon(Section(EllipseOutline(Vec2(optic.bellRadius - wall), sides), Along::Z, {0, 0, end - 0.4f}))
                  .Paint(Plain(0x2C566B)));
    const auto drum = [&](float size) {
        const float rim = tube + 0.5f * size;
        return Rod({0, narrowest + 0.1f, 0}, {0, rim, 0}, 1.05f * size, 8)
            .Paint(OpticBody)
            .Add(Knurled({rim, rim + 0.8f * size}, 0.85f * size, isLookedThrough ? 10 : 4, Steel));
    };
    // The drum at the side is smaller on a tube that is looked through, because it stands in the player's view.
    scope.Add(drum(1)).Add(drum(isLookedThrough ? 0.45f : 1).Rotate(Vec3(0, 0, -90)));
    scope.Add(
        Block({end * 0.16f, -optic.height}, {end * 0.16f + 1.8f, -narrowest - 0.1f}, 2.4f, Steel).Mirror(Along::Z));

    // The reticle is sized to look the same at every magnification.
    const float unit = optic.name == "scope2x" ? 0.07f : 0.065f;
    Shape reticle =
        Mark(Placed({{0, 0}, {1.5f, -2}, {0.9f, -2}, {0, -0.8f}, {-0.9f, -2}, {-1.5f, -2}}, {0, 0}, Vec2(unit)), 0);
    const Shape hair =
        Mark({{4 * unit, -0.1f * unit}, {narrowest, -0.3f * unit}, {narrowest, 0.3f * unit}, {4 * unit, 0.1f * unit}},
             0)
            .Paint(Hole);
    reticle.Add(Shape(hair).Mirror()).Add(Shape(hair).Rotate(Vec3(0, 0, -90)));
    if (isLookedThrough) {
        constexpr int RimSides = 72;  ///< many, because the rim is as high as the screen
        std::vector<Path> inside;
        for (const Vec2& step : std::span(profile).last(3)) {
            inside.push_back(Section(EllipseOutline(Vec2(step.x - Clearance), RimSides), Along::Z, {0, 0, step.y}));
        }
        const Vec2 edges(optic.eyeRadius - rim - Clearance, optic.eyeRadius);
        inside.push_back(Section(EllipseOutline(Vec2(edges.y), RimSides), Along::Z, {0, 0, -end - Clearance}));
        reticle.Add(Eyepiece(inside, edges));
        // The opening is a little larger than the lens. The rim hides its edge.
        return {scope, reticle, Mark(EllipseOutline(Vec2((edges.x + edges.y) / 2), sides), -end)};
    }
    return {scope, reticle};
}

Shape VerticalGrip() {
    return Lathe({{1.3f, -9}, {1.7f, -8.6f}, {1.5f, -5}, {1.7f, -2.5f}, {1.3f, -1}}, 8)
        .Paint(Black)
        .Add(Block({-2.2f, -1.2f}, {2.2f, 0.3f}, 3, Steel));
}

Shape AngledGrip() {
    return Slab({{-6, 0.3f}, {6, 0.3f}, {6.4f, -2.4f}, {5.2f, -2.4f}, {4.4f, -1.2f}, {-3.6f, -4.6f}, {-5, -4.2f}}, 3,
                Black, 0.6f);
}

Shape Compensator(float length) {
    Shape brake = Block({-4.2f, -1.6f}, {length, 1.6f}, 3.4f, Plain(0x6B6E73), 0.7f).Add(Mouth(length, 0.7f, 0));
    return brake.Add(Slots({-1.6f, 0}, {0.9f, 1.6f}, 3, 1.8f, 3.4f));
}

Shape Silencer(float length) {
    Shape can = Turned({{1.4f, -4.6f}, {2.1f, -3.4f}, {2.1f, length - 0.6f}, {1.6f, length}}, OpticBody, 0, 10);
    return can.Add(Turned({{2.3f, 0}, {2.3f, length - 4}}, Plain(0x655A46), 0, 10)).Add(Mouth(length, 0.6f, 0));
}

}  // namespace

Fitting FittingOf(const Design& design, std::string_view shape) {
    if (const Optic* optic = FindOptic(shape)) {
        Fitting sight = optic->tubeRadius > 0 ? Telescope(*optic) : Holographic(*optic);
        const Vec3 axis = InWeapon(design.scopeSeat + Vec2(0, optic->height));
        return {sight.body.Move(axis), sight.reticle.Move(axis), sight.opening.Move(axis)};
    }
    if (shape == "ironSights") {
        return {IronSightsOf(design)};
    }
    if (shape == "verticalGrip" || shape == "angledGrip") {
        return {
            (shape == "verticalGrip" ? VerticalGrip() : AngledGrip()).Move({0, design.underside, design.handguard.x})};
    }
    if (shape == "compensator" || shape == "silencer") {
        return {(shape == "silencer" ? Silencer : Compensator)(LengthOf(shape)).Move(InWeapon(design.muzzle))};
    }
    Log::Error("There is no attachment of the shape \"{}\"", shape);
    return {};
}

Vec2 EyeBehind(const Design& design, std::string_view sightShape) {
    if (const Optic* optic = FindOptic(sightShape)) {
        return design.scopeSeat + Vec2(-optic->length / 2 - optic->relief, optic->height);
    }
    const SightLine line = LineOver(design.ironSights);
    return design.rearSight + Vec2(-line.relief, line.height);
}

Vec2 HandOn(const Design& design, std::string_view gripShape) {
    if (gripShape == "verticalGrip") {
        return {design.handguard.x, design.underside - 5};
    }
    return gripShape == "angledGrip" ? Vec2(design.handguard.x, design.underside - 1) : design.handguard;
}

float LengthOf(std::string_view muzzleShape) {
    if (muzzleShape == "silencer") {
        return 15;
    }
    return muzzleShape == "compensator" ? 3.5f : 0;
}

}  // namespace Content::Gun
