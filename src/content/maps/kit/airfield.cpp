/*
 * Builds the hangar, the light plane and the windsock of an airfield as props. Shapes are sorted
 * into Far, Middle and similar groups for drawing, while Collide separately receives the shapes
 * that are solid. Where a part is both seen and solid, one shape serves both calls, so that the
 * collider follows what is drawn.
 */
#include "content/maps/kit/airfield.h"

#include "content/maps/kit/clutter.h"
#include "content/maps/kit/structure.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {

Prop Hangar(Color sheets) {
    constexpr int Segments = 8;
    constexpr Vec2 Radii{8.5f, 6.8f};
    constexpr float HalfDepth = 7;
    constexpr float GateHalfWidth = 2.2f;
    constexpr float GateHeight = 4;
    // Walks the half ellipse from +x over the top to -x. Only the two ends, steps 0 and 8, are
    // lowered by 0.4 m, which sinks the foot of the roof into the ground. The inset moves a point
    // inward, so the strips below are 0.2 m thick.
    const auto onArc = [&](int step, float inset) {
        const float angle = Radians(180) * static_cast<float>(step) / Segments;
        return Vec2(std::cos(angle), std::sin(angle)) * (Radii - inset) - Vec2(0, step % Segments ? 0 : 0.4f);
    };
    Prop hangar;
    for (int step = 0; step < Segments; ++step) {
        const Outline strip{onArc(step, 0), onArc(step + 1, 0), onArc(step + 1, 0.2f), onArc(step, 0.2f)};
        const Shape sheet = Extrude(strip, Along::Z, 2 * HalfDepth);
        hangar.Far(Shape(sheet).PaintFaces([&](const Shape::Spot& spot) {
            // A face whose normal points back toward the hangar's long axis is on the inside. The
            // end faces have no share in x and y, give 0 and count as outside.
            const bool isInside = glm::dot(Vec2(spot.normal), Vec2(spot.position)) < 0;
            return isInside ? Lerp(sheets, Paints::Chalk, 0.35f) : sheets.Shaded(step % 2 ? 0.96f : 1.03f);
        }));
        hangar.Collide(sheet, Surface::Metal);
        // The frames that carry the metal sheets of the roof. They show inside the hangar.
        hangar.Middle(Bar({onArc(step, 0.3f), -6.8f}, {onArc(step + 1, 0.3f), -6.8f}, 0.2f, Paints::Rust)
                          .Repeat(4, {0, 0, 4.53f}));
    }
    Outline wing{{GateHalfWidth, -0.4f}};
    for (int step = 0; step < Segments / 2; ++step) {
        wing.push_back(onArc(step, 0.1f));
    }
    // The wall's upper edge at the side of the gate, 6.8 * 0.955 = 6.49 m high. The piece above
    // the gate uses the same point, so the three pieces join.
    wing.emplace_back(GateHalfWidth, Radii.y * 0.955f);
    const auto backWall = [&](const Outline& outline) {
        const Shape wall =
            Extrude(outline, Along::Z, 0.16f).Paint(sheets.Shaded(0.88f)).Move({0, 0, -HalfDepth + 0.1f});
        hangar.Far(wall).Collide(wall, Surface::Metal);
    };
    // Two wings and a piece above the gate leave an opening 4.4 m wide and 4 m high. The pieces
    // are also the colliders, so the opening can be passed.
    backWall(wing);
    backWall(Placed(wing, {}, {-1, 1}));
    backWall({{-GateHalfWidth, GateHeight},
              {GateHalfWidth, GateHeight},
              {GateHalfWidth, Radii.y * 0.955f},
              {0, Radii.y - 0.1f},
              {-GateHalfWidth, Radii.y * 0.955f}});
    hangar.Middle(Mat({-8, -6.9f}, {8, 6.9f}, 0.05f, Paints::Concrete.Shaded(0.78f)));
    hangar.Add(Shelves(5), {7.2f, 0, -3}, -90)
        .Collide({6.86f, 0, -3.77f}, {7.2f, 1.8f, -2.23f}, Surface::Wood)
        .Add(Drums(Paints::Blue), {-6.9f, 0, -5})
        .Add(Lockers(), {-5.4f, 0, -6.8f});
    return hangar.Emit(Source::Kind::Lamp, {0, 4.4f, 1});
}

Prop LightPlane(Color paint) {
    constexpr float WingHeight = 2.05f;
    const auto ring = [](float z, Vec2 radii, float height) {
        return Section(OvalOutline(radii, 8, 0.5f), Along::Z, {0, height, z});
    };
    const Shape fuselage =
        Loft({ring(2.9f, {0.3f, 0.3f}, 1.25f), ring(2.3f, {0.46f, 0.45f}, 1.3f), ring(1, {0.52f, 0.7f}, 1.45f),
              ring(-0.6f, {0.5f, 0.68f}, 1.45f), ring(-4, {0.12f, 0.2f}, 1.5f)})
            .PaintFaces([&](const Shape::Spot& spot) {
                // Glass is tested first, because its faces are also above 1.35 m and would
                // otherwise turn out chalk. The nose points to +z, so the panes end behind the
                // engine's part of the fuselage at z = 2.
                const bool isGlass = spot.position.y > 1.55f && spot.position.z > -0.7f && spot.position.z < 2;
                return isGlass ? Paints::Glass : (spot.position.y > 1.35f ? Paints::Chalk : paint);
            });
    Prop plane;
    plane.Far(fuselage).Collide(fuselage, Surface::Metal);
    const Shape wing = Box({10, 0.16f, 1.45f}, 0.05f).Paint(paint).Move({0, WingHeight, 0.6f});
    plane.Far(wing).Collide(wing, Surface::Metal);
    // The wing's top is at 2.05 + 0.08 = 2.13 m. The marking lies 5 mm above it, so that the two
    // surfaces do not flicker.
    plane.Middle(Mat({3.9f, -0.1f}, {5, 1.3f}, WingHeight + 0.085f, Paints::Chalk).Mirror());
    plane.Middle(Bar({0.45f, 1, 0.8f}, {2.7f, WingHeight, 0.7f}, 0.07f, Paints::Chalk).Mirror());
    plane.Far(Box({3, 0.08f, 0.8f}).Paint(paint).Move({0, 1.55f, -3.8f}));
    plane.Far(Extrude({{-4.3f, 1.5f}, {-4.3f, 2.8f}, {-3.8f, 2.8f}, {-3.1f, 1.6f}}, Along::X, 0.08f).Paint(paint));
    // The axle is as high as the wheel's radius, 0.27 m, so the wheel touches the ground at y = 0.
    const Shape wheel = Rod({0.95f, 0.27f, 1.4f}, {1.12f, 0.27f, 1.4f}, 0.27f, 8).Paint(Paints::Soot);
    plane.Middle(Shape(wheel).Add(Bar({0.4f, 0.95f, 1.2f}, {1, 0.3f, 1.4f}, 0.08f, Paints::Chalk)).Mirror());
    plane.Middle(Box({0.14f, 1.9f, 0.05f}).Rotate({0, 0, 35}).Paint(Paints::Soot).Move({0, 1.25f, 3.02f}));
    plane.Middle(Cone({0, 1.25f, 2.9f}, {0, 1.25f, 3.25f}, 0.18f, 0.02f, 6).Paint(Paints::Red));
    return plane.Middle(Bar({0, 0.15f, -3.9f}, {0, 1.4f, -3.8f}, 0.07f, Paints::Iron));
}

Prop Windsock() {
    constexpr float Height = 6;
    Prop sock;
    sock.Middle(Cone({0, -0.3f, 0}, {0, Height, 0}, 0.08f, 0.05f, 5).Paint(Paints::Chalk));
    // The sleeve is painted while it still stands upright, because its bands of 0.6 m are counted
    // along y. A face at 0.9 m gives 1 and becomes chalk.
    const Shape sleeve =
        Lathe({{0.38f, 0}, {0.33f, 0.6f}, {0.28f, 1.2f}, {0.23f, 1.8f}, {0.17f, 2.4f}}, 7)
            .Flat()
            .PaintFaces([](const Shape::Spot& spot) {
                return static_cast<int>(spot.position.y / 0.6f) % 2 ? Paints::Chalk : Color::Hex(0xD8662E);
            });
    // Turning by 104 degrees lays the sleeve toward +x and 14 degrees below level, so its end
    // hangs about 0.58 m lower than its mouth.
    return sock.Far(Shape(sleeve).Rotate({0, 0, -104}).Move({0.1f, Height - 0.1f, 0}));
}

}  // namespace Content::Maps
