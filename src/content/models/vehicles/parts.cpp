/*
 * Builds the shapes of vehicle parts, such as plates, windowed walls, doors, lamps, seats and
 * steering gear. Some functions return a Shape for the caller to place; others write into a
 * Blueprint, which keeps body, furnishings, glass, lamp glows and crew places apart. Many flat
 * pieces pass through Facing, which settles which way they look, and Lift separates stacked
 * layers. Shape operations work in place and chain, so their order matters: paint covers what has
 * been added so far, and Mirror works about the vehicle's middle, x = 0.
 */
#include "content/models/vehicles/parts.h"

namespace Content::Vehicles {
namespace {

// The table is indexed by the value of the enum, so its order must stay that of Lamp: head, brake,
// signal.
Color LensColor(Lamp lamp) {
    constexpr std::array Lenses{Plain(0xC4C8C2), Plain(0x84201B), Plain(0xB8691E)};
    return Lenses[static_cast<int>(lamp)];
}

/// A lens that glows at its centre and spills a little light around it.
Shape Glow(Vec3 center, Vec2 radii, float axis) {
    constexpr int Sides = 10;
    constexpr float Spill = 2.1f;  // radius of the glow, in radii of the lens
    Shape glow;
    const std::uint32_t middle = glow.AddPoint(center);
    for (const float size : {1.0f, Spill}) {
        for (const Vec2& corner : EllipseOutline(radii * size, Sides)) {
            glow.AddPoint(center + Vec3(corner, 0));
        }
    }
    // Point 0 is the centre, 1 to 10 are the lens's edge and 11 to 20 the outer edge of the spill.
    // The modulo closes the ring: side 9 joins point 10 to point 1.
    for (std::uint32_t side = 0; side < Sides; ++side) {
        const std::uint32_t a = 1 + side;
        const std::uint32_t b = 1 + (side + 1) % Sides;
        glow.AddTriangle(middle, a, b);
        glow.AddQuad(a, a + Sides, b + Sides, b);
    }
    glow.PaintCorners([&](const Shape::Spot& spot) {
        const Vec2 away = Vec2(spot.position - center) / radii;
        const float distance = glm::length(away);
        // Distances are in radii of the lens, so the three sets of points lie at about 0, 1 and
        // 2.1. The limits 0.5 and 1.5 fall between them and give alphas of 1, 0.55 and 0.
        return Colors::White.WithAlpha(distance < 0.5f ? 1 : (distance < 1.5f ? 0.55f : 0));
    });
    return Facing(glow, {0, 0, axis});
}

/// A rectangle around `center`, for a picture. It stands upright and faces `outward`.
Shape Patch(Vec3 center, Vec2 size, Vec3 outward) {
    outward = glm::normalize(outward);
    // For a patch that lies almost level, the upward axis would be nearly parallel to `outward`.
    // Their cross product would shrink toward zero and could not be normalized, so the forward
    // axis takes its place.
    const Vec3 top = std::abs(outward.y) > 0.99f ? Axis::Forward : Axis::Up;
    const Vec3 right = glm::normalize(glm::cross(top, -outward));
    const Vec3 up = glm::cross(-outward, right);
    const auto corner = [&](float x, float y) {
        return center + outward * Lift + right * (x * size.x / 2) + up * (y * size.y / 2);
    };
    const Shape patch = Polygon({corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)}).MapUv([&](Vec3 at) {
        const Vec3 away = at - center;
        // The picture's v runs downward: the upper left corner gets (0, 0) and the lower right one
        // (1, 1). The offset by Lift is at right angles to both axes and does not affect them.
        return Vec2(0.5f + glm::dot(away, right) / size.x, 0.5f - glm::dot(away, up) / size.y);
    });
    return Facing(patch, outward);
}

}  // namespace

// Only the first face is tested, and it decides for the whole shape. The shape must therefore have
// at least one face, and all its faces should look the same way.
Shape Facing(Shape flat, Vec3 direction) {
    return glm::dot(flat.Normal(flat.faces.front()), direction) < 0 ? flat.TurnInsideOut() : flat;
}

// ---- Sheet metal

Shape SidePlates(const Outline& side, float inner, float outer, float bevel) {
    // The plate is extruded about x = 0 and then moved to the midpoint. From 0.8 to 0.9, it is 0.1
    // thick and centred at 0.85.
    return Extrude(side, Along::X, outer - inner, bevel).Move({(inner + outer) / 2, 0, 0}).Mirror();
}

Shape Slab(const Outline& side, float width, float bevel) {
    return Extrude(side, Along::X, width, bevel);
}

// Walks round the circle from its rear foot over the top to its front foot. With the centre at
// 0.4, the foot at 0.2 and a radius of 0.4, `drop` is 0.5 and `start` 30 degrees, so the angle
// falls from 210 to -30. `segments` must be at least 1, because it is a divisor.
Outline Arch(Vec2 center, float radius, float foot, int segments) {
    // A foot beyond the circle's reach would take asin out of its domain, and the clamp prevents
    // that.
    const float drop = Clamp((center.y - foot) / radius, -1, 1);
    const float start = Degrees(std::asin(drop));  // degrees below the level of the wheel's centre
    Outline arch;
    for (int i = 0; i <= segments; ++i) {
        const float angle = Radians(180 + start - (180 + 2 * start) * static_cast<float>(i) / segments);
        arch.emplace_back(center + radius * Vec2(std::cos(angle), std::sin(angle)));
    }
    // Sets both ends exactly at the foot, even after rounding or clamping, so that they join the
    // level edge without a step.
    arch.front().y = arch.back().y = foot;
    return arch;
}

// Each arch runs forward, so the wheels must come from rear to front, or the edge would double
// back on itself. Two axles give 14 points: tail, two arches of 6 points, and nose.
Outline Underside(float tail, float nose, float sill, const std::vector<Vec2>& wheels, float archRadius) {
    Outline edge{{tail, sill}};
    for (const Vec2& wheel : wheels) {
        std::ranges::copy(Arch(wheel, archRadius, sill), std::back_inserter(edge));
    }
    edge.emplace_back(nose, sill);
    return edge;
}

Shape ArchLining(Vec2 center, float radius, float foot, float inner, float outer) {
    const Outline arch = Arch(center, radius, foot, 4);
    std::vector<Path> rows(2);
    for (const Vec2& corner : arch) {
        // Outline points are (z, y), so their x becomes the z of the vehicle.
        rows[0].emplace_back(inner, corner.y, corner.x);
        rows[1].emplace_back(outer, corner.y, corner.x);
    }
    // The sheet spans the two rows, and the polygon closes the arch at its inner end.
    Shape lining = Sheet(rows).Add(Facing(Polygon(rows[0]), Axis::Right));
    return lining.TwoSided().Flat().Paint(Shade).Mirror();
}

// Blends along the foot and the top by `u`, then between the two by `v`, so a wall that narrows
// upward works too. Corner 3 comes before corner 2 because the top must also run from left to
// right.
Vec3 Wall::At(float u, float v) const {
    return glm::mix(glm::mix(corners[0], corners[1], u), glm::mix(corners[3], corners[2], u), v);
}

// Fills the wall around its windows with plates, then adds the reveals, the panes and the outer
// rim. Windows must not overlap in u, since each plate between them starts where the previous
// window ended. A wall without windows becomes a single plate from the last addPlate call.
void AddWall(Blueprint& vehicle, const Wall& wall, Color paint, bool mirrored) {
    const Vec3 outward =
        glm::normalize(glm::cross(wall.corners[2] - wall.corners[0], wall.corners[1] - wall.corners[0]));
    const Vec3 depth = -outward * wall.thickness;
    Shape frame;
    Shape panes;
    // Corners must run anticlockwise as seen from the side that is to show. That is why the inner
    // face below lists them in reverse, and why the rim swaps `from` and `to` compared with the
    // reveals.
    const auto addQuad = [](Shape& shape, const std::array<Vec3, 4>& corners, Color color) {
        Shape quad;
        for (const Vec3& corner : corners) {
            quad.AddPoint(corner);
        }
        quad.AddQuad(3, 2, 1, 0);
        shape.Add(quad.Paint(color));
    };
    const auto addPlate = [&](Vec2 low, Vec2 high) {
        // Drops empty or inverted plates, such as the one beside a window that starts right at the
        // wall's edge.
        if (high.x - low.x < 0.001f || high.y - low.y < 0.001f) {
            return;
        }
        const std::array corners{wall.At(low.x, low.y), wall.At(high.x, low.y), wall.At(high.x, high.y),
                                 wall.At(low.x, high.y)};
        addQuad(frame, corners, paint);
        addQuad(frame, {corners[3] + depth, corners[2] + depth, corners[1] + depth, corners[0] + depth}, Lining);
    };

    // Between several windows, the plates reach from the foot to the top of the wall. Around a single window, the
    // plates below and above it span the whole wall. Otherwise the shade of things below the window would spread up
    // beside it.
    const bool runsAcross = wall.windows.size() == 1;
    // A single window from (0.1, 0.2) to (0.9, 0.85) gets full-width plates below 0.2 and above
    // 0.85, and side plates that reach only from 0.2 to 0.85.
    const float foot = runsAcross ? wall.windows[0].min.y : 0;
    const float head = runsAcross ? wall.windows[0].max.y : 1;
    float reached = 0;
    for (const Rect& window : wall.windows) {
        const float left = runsAcross ? 0 : window.min.x;
        const float right = runsAcross ? 1 : window.max.x;
        addPlate({reached, foot}, {window.min.x, head});
        addPlate({left, 0}, {right, window.min.y});
        addPlate({left, window.max.y}, {right, 1});
        reached = window.max.x;

        const std::array corners{wall.At(window.min.x, window.min.y), wall.At(window.max.x, window.min.y),
                                 wall.At(window.max.x, window.max.y), wall.At(window.min.x, window.max.y)};
        for (int i = 0; i < 4; ++i) {
            const Vec3& from = corners[i];
            const Vec3& to = corners[(i + 1) % 4];
            addQuad(frame, {from, to, to + depth, from + depth}, Iron);
        }
        std::array pane = corners;
        for (Vec3& corner : pane) {
            // Sets the glass back from the outer face by 0.4 of the thickness, which is 2 cm in a
            // wall of 5 cm.
            corner += depth * 0.4f;
        }
        addQuad(panes, pane, Colors::White);
    }
    addPlate({reached, foot}, {1, head});
    for (int i = 0; i < 4; ++i) {
        const Vec3 from = wall.corners[i];
        const Vec3 to = wall.corners[(i + 1) % 4];
        addQuad(frame, {to, from, from + depth, to + depth}, paint);
    }
    vehicle.Add(mirrored ? frame.Mirror() : frame).Glaze(mirrored ? panes.Mirror() : panes);
}

// Belt and roof corners are shared by adjoining walls, so their edges meet whatever the lean and
// rake. With the default style, the half width shrinks from 0.9 to 0.82, and the roof runs from z
// = -1.96 to 0.42.
void AddCabin(Blueprint& vehicle, const CabinStyle& cabin) {
    const float wide = cabin.halfWidth;
    const float narrow = wide - cabin.lean;
    const float roofBack = cabin.back + cabin.backRake;
    const float roofFront = cabin.front - cabin.frontRake;
    const auto belt = [&](float side, float z) { return Vec3(side * wide, cabin.belt, z); };
    const auto roof = [&](float side, float z) { return Vec3(side * narrow, cabin.roof, z); };
    const auto wall = [&](const std::array<Vec3, 4>& corners, const std::vector<Rect>& windows) {
        return Wall{.corners = corners, .windows = windows, .thickness = cabin.thickness};
    };
    AddWall(vehicle,
            wall({belt(1, cabin.back), belt(1, cabin.front), roof(1, roofFront), roof(1, roofBack)}, cabin.sides),
            Patterned, true);
    // As seen from outside, this wall starts on the vehicle's right. Windows with a small u are
    // thus on the right of the windscreen, but on the left of the rear wall.
    AddWall(vehicle, wall({belt(1, cabin.front), belt(-1, cabin.front), roof(-1, roofFront), roof(1, roofFront)},
                          cabin.windscreen));
    AddWall(vehicle,
            wall({belt(-1, cabin.back), belt(1, cabin.back), roof(1, roofBack), roof(-1, roofBack)}, cabin.rear));

    // Pillars and a waist rail close the corners between the walls.
    const float post = cabin.thickness + 0.035f;
    // Half a post inward and half a post along z keep each post inside its corner, with its outer
    // faces about flush with the walls.
    const Vec3 inward(-post / 2, 0, 0);
    const Vec3 ahead(0, 0, post / 2);
    const Vec3 drop(0, 0.03f, 0);
    vehicle.Add(
        Beam(belt(1, cabin.front) + inward - ahead - drop, roof(1, roofFront) + inward - ahead, Vec2(post))
            .Add(Beam(belt(1, cabin.back) + inward + ahead - drop, roof(1, roofBack) + inward + ahead, Vec2(post)))
            .Add(BoxBetween({wide - post - 0.02f, cabin.belt - 0.05f, cabin.back + 0.03f},
                            {wide + 0.012f, cabin.belt + 0.02f, cabin.front - 0.01f}))
            .Mirror());
    const Outline crown = Symmetric({{narrow + 0.025f, cabin.roof - 0.02f},
                                     {narrow + 0.025f, cabin.roof + 0.03f},
                                     {narrow - 0.13f, cabin.roof + 0.1f}});
    // With the default style, the roof is 2.46 m long and centred at z = -0.75. It overhangs the
    // rear wall by 2 cm and the windscreen by 6 cm.
    vehicle.Add(
        Extrude(crown, Along::Z, roofFront - roofBack + 0.08f, 0.02f).Move({0, 0, (roofFront + roofBack) / 2 + 0.02f}));
}

// Each tile is a shallow box without a bottom, laid in the side's (u, v) through Wall::At. The gap
// must be small against a cell, because the bevel narrows the top further: the top is a cell less
// 3.6 insets wide.
Shape Tiles(const std::array<Vec3, 4>& corners, int columns, int rows, float thickness, float gap) {
    const Wall side{.corners = corners};
    const Vec3 outward = glm::normalize(glm::cross(corners[2] - corners[0], corners[1] - corners[0])) * thickness;
    const Vec2 cell = 1.0f / Vec2(columns, rows);
    // Half the gap on each side of a tile, turned from metres into shares of the lower and left
    // edges. A gap of 0.03 on a side 3 m long gives 0.005, so in 4 columns the first tile spans u
    // from 0.005 to 0.245.
    const Vec2 inset = gap / 2 / Vec2(glm::distance(corners[0], corners[1]), glm::distance(corners[0], corners[3]));
    Shape tiles;
    for (int tile = 0; tile < columns * rows; ++tile) {
        const Vec2 low = Vec2(tile % columns, tile / columns) * cell + inset;
        const Vec2 high = low + cell - 2.0f * inset;
        const Vec2 bevel = inset * 0.8f;
        const auto first = static_cast<std::uint32_t>(tiles.points.size());
        // Adds the four corners at the foot first and then the four raised ones, so the top is
        // `first` + 4 to + 7. The quads below rely on this order.
        for (const float height : {0.0f, 1.0f}) {
            const Vec2 from = low + bevel * height;
            const Vec2 to = high - bevel * height;
            for (const Vec2& corner : {from, Vec2(to.x, from.y), to, Vec2(from.x, to.y)}) {
                tiles.AddPoint(side.At(corner.x, corner.y) + outward * height);
            }
        }
        tiles.AddQuad(first + 7, first + 6, first + 5, first + 4);
        for (std::uint32_t i = 0; i < 4; ++i) {
            const std::uint32_t next = (i + 1) % 4;
            tiles.AddQuad(first + i, first + 4 + i, first + 4 + next, first + next);
        }
    }
    return tiles;
}

// Draws one strip per pair of neighbouring points. A closed outline must repeat its first point at
// the end, and two equal points in a row would leave no direction to normalize. Fewer than two
// points draw nothing.
Shape Seams(const std::vector<Vec2>& points, float beside) {
    constexpr float Width = 0.016f;  // m
    Shape seams;
    for (std::size_t i = 1; i < points.size(); ++i) {
        const Vec2 along = glm::normalize(points[i] - points[i - 1]);
        const Vec2 across = Vec2(-along.y, along.x) * (Width / 2);
        const auto corner = [&](Vec2 at) { return Vec3(beside + Lift, at.y, at.x); };
        seams.Add(Facing(Polygon({corner(points[i - 1] - across), corner(points[i] - across),
                                  corner(points[i] + across), corner(points[i - 1] + across)}),
                         Axis::Right));
    }
    return seams.Paint(Shade).Mirror();
}

// All directions come from the corners, so the door may lean or lie on its side. `up` follows the
// hinged edge and `right` leads from it to the handle, whatever their direction in the vehicle.
Shape ClosedDoor(const std::array<Vec3, 4>& corners) {
    constexpr float Gap = 0.022f;  // m
    const Wall wall{.corners = corners};
    const Vec3 up = glm::normalize(corners[3] - corners[0]);
    const Vec3 right = glm::normalize(corners[1] - corners[0]);
    const Vec3 outward = glm::normalize(glm::cross(up, right));
    const Vec3 lift = outward * Lift;
    Shape gaps;
    for (int edge = 0; edge < 4; ++edge) {
        const Vec3 from = corners[edge] + lift;
        const Vec3 to = corners[(edge + 1) % 4] + lift;
        const Vec3 inward = glm::normalize(glm::cross(outward, to - from)) * Gap;
        gaps.Add(Facing(Polygon({from, to, to + inward, from + inward}), outward));
    }
    Shape fittings;
    for (const float height : {0.14f, 0.8f}) {
        const Vec3 hinge = wall.At(0, height);
        fittings.Add(Beam(hinge - right * 0.05f, hinge + right * 0.16f, {0.05f, 0.06f}));
    }
    const Vec3 handle = wall.At(1, 0.42f) - right * 0.09f + outward * 0.03f;
    // The gaps are painted before the fittings join them, because a later Paint would cover both.
    return gaps.Paint(Shade).Add(fittings.Add(Beam(handle - up * 0.1f, handle + up * 0.1f, Vec2(0.035f))).Paint(Iron));
}

// Draws the left leaf and mirrors it. The tailgate and the sign already span the middle, so they
// are added after Mirror, which would otherwise double them. With a half width of 0.9, the
// tailgate reaches 0.71 to either side.
Shape AmbulanceDoors(float halfWidth, Vec2 foot, Vec2 top, float sill) {
    constexpr float BesideLamps = 0.19f;  // m
    Shape doors = ClosedDoor(
        {Vec3(-halfWidth, foot.y, foot.x), {0, foot.y, foot.x}, {0, top.y, top.x}, {-halfWidth, top.y, top.x}});
    const float gate = halfWidth - BesideLamps;
    const float lid = foot.y - 0.04f;
    // Hinged at its foot.
    const Shape tailgate =
        ClosedDoor({Vec3(gate, sill, foot.x), {gate, lid, foot.x}, {-gate, lid, foot.x}, {-gate, sill, foot.x}});
    return doors.Mirror().Add(tailgate).Add(MedicSign({0, (sill + lid) / 2, foot.x}, 0.36f, -Axis::Forward));
}

Shape Vents(Vec3 first, Vec2 size, int count, Vec3 step, Along axis, float sign) {
    Vec3 direction(0);
    // Uses the enum as an index into the vector, so the values of Along must match the order x, y,
    // z.
    direction[static_cast<int>(axis)] = sign;
    return Facing(Polygon(Section(RectangleOutline(size), axis, first + direction * Lift)), direction)
        .Paint(Shade)
        .Repeat(count, step);
}

// ---- Lamps

void AddLamps(Blueprint& vehicle, Lamp lamp, Vec3 center, Vec2 size, float axis) {
    // `center` must be on the right side, because the unmirrored glow goes to the right signals.
    const Vec2 radii = size / 2.0f;
    const bool isRound = size.x == size.y;
    const auto disc = [&](Vec2 extent, float lift) {
        // The ellipse takes radii but the rectangle takes full sizes, hence the doubling.
        const Outline outline = isRound ? EllipseOutline(extent, 10) : RectangleOutline(extent * 2.0f);
        return Facing(Polygon(Section(outline, Along::Z, center + Vec3(0, 0, axis * lift))), {0, 0, axis});
    };
    // The dark rim, the lens and the glow stand 1, 2 and 3 times Lift off the plate, so that none
    // of them share a plane.
    vehicle.Add(disc(radii * 1.22f, Lift).Paint(Shade).Add(disc(radii, 2 * Lift).Paint(LensColor(lamp))).Mirror());

    const Shape glow = Glow(center + Vec3(0, 0, axis * 3 * Lift), radii, axis);
    if (lamp == Lamp::Signal) {
        vehicle.rightSignals.Add(glow);
        // Scaling by -1 gives only the twin, which keeps the two sides apart. Mirror, used for the
        // other lamps, keeps both in one shape.
        vehicle.leftSignals.Add(Shape(glow).Scale({-1, 1, 1}));
    } else {
        (lamp == Lamp::Head ? vehicle.headLamps : vehicle.brakeLamps).Add(Shape(glow).Mirror());
    }
}

// ---- Crew

void AddSeat(Blueprint& vehicle, SeatPlace seat) {
    Shape shape = BoxBetween({-0.24f, 0.16f, -0.2f}, {0.24f, 0.32f, 0.27f}, 0.04f).Paint(Leather);
    shape.Add(
        Box({0.46f, 0.62f, 0.1f}, 0.03f).Rotate({-10, 0, 0}).Move({0, 0.62f, -0.25f}).Paint(Leather.Shaded(0.92f)));
    shape.Add(BoxBetween({-0.2f, 0, -0.16f}, {0.2f, 0.16f, 0.2f}).Paint(Iron));
    // The parts are modelled around a seat at the origin with the floor at y = 0, and move to
    // their place together.
    shape.Apply(Compose(seat.pose.position, seat.pose.rotation));
    // A seat in the open shows from afar.
    if (seat.isEnclosed) {
        vehicle.Furnish(shape);
    } else {
        vehicle.Add(shape);
    }
    // Moves the seat away, so everything that reads `seat` has to come before this.
    vehicle.places.seats.push_back(std::move(seat));
}

void AddStretcher(Blueprint& vehicle, SeatPlace seat) {
    constexpr float Head = -0.95f;  // m from the hips
    constexpr float Feet = 1;
    Shape shape = BoxBetween({-0.26f, -0.14f, Head}, {0.26f, -0.1f, Feet}).Paint(Canvas);
    // The pole is mirrored while the stretcher is still at the origin. After Apply, its twin would
    // land on the other side of the vehicle instead of beside the canvas.
    shape.Add(Rod({0.28f, -0.12f, Head - 0.1f}, {0.28f, -0.12f, Feet + 0.1f}, 0.02f, 4).Paint(Steel).Mirror());
    vehicle.Furnish(shape.Apply(Compose(seat.pose.position, seat.pose.rotation)));
    vehicle.places.seats.push_back(std::move(seat));
}

void AddSteeringWheel(Blueprint& vehicle, const SeatPlace& seat, float radius) {
    constexpr float Lowest = 0.57f;  // height above the floor (m), clear of the thighs
    // The centre rises with the radius so that the lower rim stays clear. At a radius of 0.2, the
    // centre is 0.75 above the floor and the tilted rim reaches down to about 0.58.
    const Pose wheel = seat.pose * Pose{{0, Lowest + 0.9f * radius, 0.44f}, Euler(30, 0, 0)};
    Shape shape = Torus(radius, 0.014f, 24, 5).Rotate({90, 0, 0}).Paint(Grip);
    const Shape spoke = Beam({0, 0, 0.02f}, {radius, 0, 0}, {0.034f, 0.01f}).Paint(WornMetal);
    for (const float angle : {12.0f, 90.0f, 168.0f}) {
        shape.Add(Shape(spoke).Rotate({0, 0, -angle}));
    }
    shape.Add(Cone({0, 0, 0.03f}, {0, 0, -0.004f}, 0.062f, 0.05f, 12).Paint(Grip));
    // The wheel stays in its own space, with its pose in `controls.wheel`. The column is placed in
    // the vehicle's space and is not part of the turning shape.
    vehicle.steeringWheel = shape;
    vehicle.Furnish(Rod(wheel.position, wheel.Point({0, 0, 0.3f}), 0.03f, 5).Paint(Grip));

    ControlsPlace controls{.wheel = wheel};
    for (const int side : {0, 1}) {
        const float outward = side == 0 ? -1 : 1;
        // Hands are given relative to the wheel, and elbows in the vehicle's space. Index 0 is the
        // left side.
        controls.hands[side] = {{outward * radius, 0.03f, 0}, Quat()};
        controls.elbows[side] = seat.pose.Point({outward * 0.5f, 0.45f, 0});
    }
    vehicle.places.controls = controls;
}

void AddHandlebar(Blueprint& vehicle, const Pose& bar, float halfWidth) {
    Shape shape = Tube({{halfWidth, 0, -0.05f},
                        {halfWidth * 0.55f, 0, -0.05f},
                        {0.06f, 0, 0.02f},
                        {-0.06f, 0, 0.02f},
                        {-halfWidth * 0.55f, 0, -0.05f},
                        {-halfWidth, 0, -0.05f}},
                       0.016f, 4)
                      .Paint(Rubber);
    const Shape grip = Rod({halfWidth - 0.13f, 0, -0.05f}, {halfWidth + 0.01f, 0, -0.05f}, 0.022f, 6);
    const Shape brake = Rod({halfWidth - 0.16f, 0.01f, -0.05f}, {halfWidth - 0.03f, 0.06f, -0.05f}, 0.007f, 4);
    // Here the column belongs to the turning shape, unlike that of a steering wheel. Both
    // functions overwrite `steeringWheel` and `controls`, so a vehicle keeps only the last one
    // added.
    vehicle.steeringWheel = shape.Add(Shape(grip).Add(brake).Mirror().Paint(Shade))
                                .Add(Rod({0, 0, 0}, {0, 0, 0.4f}, 0.025f, 5).Paint(Shade));
    ControlsPlace controls{.wheel = bar};
    for (const int side : {0, 1}) {
        const float outward = side == 0 ? -1 : 1;
        // The hand sits at the middle of the grip, which reaches from 0.13 inside the end to 0.01
        // beyond it. The conjugate cancels the bar's own rotation, so the tilt of the steering
        // column does not twist the hands.
        controls.hands[side] = {{outward * (halfWidth - 0.06f), 0, -0.05f},
                                glm::conjugate(bar.rotation) * Euler(0, 0, -90 * outward)};
        controls.elbows[side] = bar.Point({}) + Vec3(outward * 0.6f, -0.1f, -0.4f);
    }
    vehicle.places.controls = controls;
}

// ---- Fittings

Shape JerryCan() {
    Shape can = Box({0.17f, 0.44f, 0.34f}, 0.03f);
    return can.Add(BoxBetween({-0.02f, 0.22f, -0.1f}, {0.02f, 0.27f, 0.08f}).Paint(Iron)).Move({0, 0.22f, 0});
}

Shape TowHook() {
    return BoxBetween({-0.03f, -0.05f, 0}, {0.03f, 0.05f, 0.1f}).Paint(Plain(0x8B2F22));
}

Shape Mirrors(Vec3 foot, Vec3 head, Vec2 size) {
    Shape mirror = Rod(foot, head, 0.012f, 4).Paint(Iron);
    mirror.Add(Box({size.x, size.y, 0.05f}).Move(head).Paint(Iron));
    // The housing is 0.05 deep, so its rear face is 0.025 behind `head`, and the glass stands Lift
    // behind that.
    mirror.Add(Facing(Polygon(Section(RectangleOutline(size * 0.86f), Along::Z, head - Vec3(0, 0, 0.025f + Lift))),
                      -Axis::Forward)
                   .Paint(Steel));
    return mirror.Mirror();
}

void AddMast(Blueprint& vehicle, Vec3 foot, float height) {
    // Set first, because the rod below ends there.
    vehicle.mastTop = foot + Vec3(0, height, 0);
    vehicle.mast = Cylinder(0.035f, 0.12f, 6).Move(foot + Vec3(0, 0.05f, 0));
    vehicle.mast.Add(Rod(foot, vehicle.mastTop, 0.012f, 4)).Paint(Iron);
}

Shape Roll(Vec3 from, Vec3 to, float radius, Color cloth) {
    Shape roll = Rod(from, to, radius, 7).Paint(cloth);
    for (const float share : {0.2f, 0.8f}) {
        const Vec3 middle = glm::mix(from, to, share);
        const Vec3 half = glm::normalize(to - from) * 0.025f;
        roll.Add(
            Rod(middle - half, middle + half, radius + 0.01f, 7)
                .RemoveFaces([&](const Shape::Spot& spot) { return std::abs(glm::dot(spot.normal, half)) > 0.02f; })
                .Paint(Leather));
    }
    return roll;
}

// Centred on the origin: at a length of 1, the handle runs from -0.5 to 0.2 and the blade from
// there to 0.5.
Shape Shovel(float length) {
    Shape shovel = Rod({0, 0, -length / 2}, {0, 0, length * 0.2f}, 0.018f, 5).Paint(Wood);
    return shovel.Add(Box({0.19f, 0.02f, length * 0.3f}, 0).Move({0, 0, length * 0.35f}).Paint(Steel));
}

Shape MedicSign(Vec3 center, float size, Vec3 outward) {
    outward = glm::normalize(outward);
    const auto board = [&](Vec2 extent, float lift) { return Patch(center + outward * lift, extent * size, outward); };
    constexpr Color White = Plain(0xD3D5CE);
    constexpr Color Green = Plain(0x2E6B45);
    // Patch adds a Lift of its own, so the white board stands one Lift off the plate and the cross
    // two. The bars of the cross share a plane, which does not show because they have the same
    // colour.
    return board({1, 1}, 0).Paint(White).Add(board({0.74f, 0.24f}, Lift).Add(board({0.24f, 0.74f}, Lift)).Paint(Green));
}

void AddFlagPatch(Blueprint& vehicle, Vec3 center, float height, Vec3 outward) {
    vehicle.flagPatches.Add(Patch(center, {height * 4 / 3, height}, outward));
}

void AddBadgePatch(Blueprint& vehicle, Vec3 center, float height, Vec3 outward) {
    // Square, unlike the flag, which is 0.4 wide at a height of 0.3.
    vehicle.badgePatches.Add(Patch(center, Vec2(height), outward));
}

}  // namespace Content::Vehicles
