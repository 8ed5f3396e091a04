#include <algorithm>

#include "content/models/weapons/gun_designs.h"
#include "engine/core/log.h"

namespace Content::Gun {
namespace {

constexpr float IronSightHeight = 3.2f;  ///< above the rear sight's foot
constexpr float IronSightRelief = 12;    ///< from the eye to the rear sight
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
    {"scope2x", 4, 7, 2.3f, 2.3f, 2.8f, 9.5f},
    {"scope4x", 4, 16, 1.9f, 2, 3, 17},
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

/// A figure across the line of sight that shows only from behind.
Shape Mark(const Outline& outline, float z) {
    Shape mark = Polygon(Section(outline, Along::Z, {0, 0, z})).Paint(ReticleRed);
    return SignedArea(outline) > 0 ? mark.TurnInsideOut() : mark;
}

/// A closed band about the z axis that can be seen through.
Shape Hoop(const Outline& outside, float wall, float back, float front) {
    const Outline inside = Inset(outside, wall);
    const auto at = [](const Outline& outline, float z) { return Section(outline, Along::Z, {0, 0, z}); };
    return Loft({at(inside, back), at(outside, back), at(outside, front), at(inside, front), at(inside, back)},
                Ends::Open);
}

Shape IronSights(const Design& design) {
    constexpr float Aperture = 1;
    const float line = design.rearSight.y + IronSightHeight;
    const Vec2 rear = design.rearSight;
    const Vec2 front = design.frontSight;
    Shape sights = Hoop(EllipseOutline(Vec2(Aperture), 20), 0.11f, -0.1f, 0.1f).Move({0, line, rear.x}).Paint(Black);
    // A slim leaf on a hinge, which hides little of what is below the target.
    const Outline leaf = Symmetric({{0.5f, rear.y}, {0.42f, rear.y + 1.2f}, {0.2f, line - Aperture + 0.06f}});
    sights.Add(Extrude(leaf, Along::Z, 0.4f).Move({0, 0, rear.x}).Paint(Black));
    sights.Add(Block({rear.x - 1, rear.y}, {rear.x + 1.4f, rear.y + 0.55f}, 1.9f, Steel, 0.22f));
    sights.Add(Rod({-0.7f, rear.y + 0.7f, rear.x}, {0.9f, rear.y + 0.7f, rear.x}, 0.24f, 6).Paint(Black));
    sights.Add(Slab({{front.x - 1.5f, front.y},
                     {front.x + 1.2f, front.y},
                     {front.x + 0.6f, line - 1.3f},
                     {front.x - 0.4f, line - 1.3f}},
                    1.4f, Steel, 0));
    sights.Add(Block({front.x - 0.15f, line - 1.3f}, {front.x + 0.15f, line}, 0.36f, Black));
    sights.Add(Block({front.x - 0.2f, line - 0.55f}, {front.x, line}, 0.44f, Plain(0xFFA125)));
    const Outline ear{{0.4f, -1.4f}, {0.8f, -1.4f}, {1.25f, -0.5f}, {1.2f, 0.4f}, {1, 0.4f}, {0.95f, -0.5f}};
    return sights.Add(Extrude(ear, Along::Z, 0.8f).Move({0, line, front.x}).Paint(Steel).Mirror());
}

Fitting Holographic(const Optic& optic) {
    Shape sight = Hoop(RectangleOutline({4.6f, 3.9f}, 0.8f), 0.32f, -1, 2.5f).Paint(OpticBody);
    sight.Add(Block({-4, -optic.height}, {4, -1.9f}, 3.6f, OpticBody, 0.4f));
    sight.Add(Rod({-2.3f, -2.7f, 2.4f}, {2.6f, -2.7f, 2.4f}, 0.8f, 6).Paint(Steel));
    Shape reticle = Hoop(EllipseOutline(Vec2(0.5f), 16), 0.06f, 1, 1.01f).Paint(ReticleRed);
    return {sight, reticle.Add(Mark(EllipseOutline(Vec2(0.08f), 6), 1))};
}

Fitting Telescope(const Optic& optic) {
    constexpr float Wall = 0.18f;
    const int sides = optic.length < 20 ? 24 : 12;  // the long ones are never looked through
    const float end = optic.length / 2;
    const float narrowest = optic.tubeRadius - Wall;
    // The profile runs forward along the outside and back along the inside, so the tube can be looked through.
    const std::vector<Vec2> profile{{optic.eyeRadius - Wall, -end},  {optic.eyeRadius, -end},
                                    {optic.eyeRadius, -end * 0.62f}, {optic.tubeRadius, -end * 0.45f},
                                    {optic.tubeRadius, end * 0.3f},  {optic.bellRadius, end * 0.62f},
                                    {optic.bellRadius, end},         {optic.bellRadius - Wall, end},
                                    {narrowest, end * 0.3f},         {optic.eyeRadius - Wall, -end}};
    std::vector<Path> sections;
    for (const Vec2& step : profile) {
        sections.push_back(Section(EllipseOutline(Vec2(step.x), sides), Along::Z, {0, 0, step.y}));
    }
    Shape scope = Loft(sections, Ends::Open).Smooth(30).PaintFaces([](const Shape::Spot& spot) {
        return glm::dot(Vec2(spot.position), Vec2(spot.normal)) < -0.5f ? Hole : OpticBody;
    });
    // The coated front lens shows only from outside.
    scope.Add(Polygon(Section(EllipseOutline(Vec2(optic.bellRadius - Wall), sides), Along::Z, {0, 0, end - 0.4f}))
                  .Paint(Plain(0x2C566B)));
    const Shape turret = Rod({0, narrowest + 0.1f, 0}, {0, optic.tubeRadius + 1.2f, 0}, 1, 8).Paint(Steel);
    scope.Add(turret).Add(Shape(turret).Rotate(Vec3(0, 0, -90)));
    scope.Add(
        Block({end * 0.16f, -optic.height}, {end * 0.16f + 1.8f, -narrowest - 0.1f}, 2.4f, Steel).Mirror(Along::Z));

    // Sized to look alike through every power.
    const float unit = optic.name == "scope2x" ? 0.11f : 0.065f;
    Shape reticle =
        Mark(Placed({{0, 0}, {1.5f, -2}, {0.9f, -2}, {0, -0.8f}, {-0.9f, -2}, {-1.5f, -2}}, {0, 0}, Vec2(unit)), 0);
    const Shape hair =
        Mark({{4 * unit, -0.1f * unit}, {narrowest, -0.3f * unit}, {narrowest, 0.3f * unit}, {4 * unit, 0.1f * unit}},
             0)
            .Paint(Hole);
    return {scope, reticle.Add(Shape(hair).Mirror()).Add(Shape(hair).Rotate(Vec3(0, 0, -90)))};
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
        return {sight.body.Move(axis), sight.reticle.Move(axis)};
    }
    if (shape == "ironSights") {
        return {IronSights(design)};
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
    return design.rearSight + Vec2(-IronSightRelief, IronSightHeight);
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
