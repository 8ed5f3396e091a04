/*
 * Builds the parts a vehicle rolls on, as shapes, bones and wheel places in a Blueprint. Wheels
 * are lathed about the y axis, laid on their side with the outer face toward +x, and mirrored for
 * the left side by a scale of -1 in x. For tracks, TrackLoop finds the outline of the belt, Links
 * gives it thickness and texture, and AddTracks sets the gears and road wheels inside it. The
 * links must exist before the road wheels are added, because each wheel then ties the links below
 * it to a bone on the ground.
 */
#include "content/models/vehicles/parts.h"

namespace Content::Vehicles {
namespace {

/// Turns a shape from the y axis onto the x axis, with its top toward +x.
Shape OnItsSide(Shape turned) {
    // (0, 1, 0) becomes (1, 0, 0), and (1, 0, 0) becomes (0, -1, 0). This is a pure rotation, not
    // a mirroring, so the faces keep their winding.
    return turned.Deform([](Vec3 at) { return Vec3(at.y, -at.x, at.z); });
}

constexpr float TrackThickness = 0.07f;  // m

/// The convex hull of some points. It starts at the rearmost point, and runs forward along the lower side.
Outline Hull(Outline points) {
    // The order by x, then y, lets one sweep build the lower side and a second sweep over the
    // reversed points build the upper side. The points must not be empty, as each sweep ends with
    // a pop_back.
    std::ranges::sort(points, {}, [](Vec2 point) { return std::pair(point.x, point.y); });
    Outline hull;
    for (const int pass : {0, 1}) {
        // A sweep may drop its own points only. Without this mark, the upper side could eat into
        // the finished lower side.
        const std::size_t start = hull.size();
        for (const Vec2& point : points) {
            // The cross product is also 0 for points on a straight line and for duplicates, so
            // those are dropped too. It needs two points in the hull, which the loop's first
            // condition ensures.
            const auto turnsRight = [&] {
                const Vec2 last = hull[hull.size() - 1] - hull[hull.size() - 2];
                const Vec2 next = point - hull.back();
                return last.x * next.y - last.y * next.x <= 0;
            };
            while (hull.size() >= start + 2 && turnsRight()) {
                hull.pop_back();
            }
            hull.push_back(point);
        }
        // The last point of a sweep is the first one of the other sweep, and would otherwise
        // appear twice.
        hull.pop_back();
        if (pass == 0) {
            std::ranges::reverse(points);
        }
    }
    return hull;
}

/// The outer face of a track around its wheels, seen from the side: (z, y).
Outline TrackLoop(const TrackStyle& style) {
    constexpr int ArcPoints = 10;
    constexpr int UpperPieces = 4;
    Outline around;
    for (const Vec2& gear : {style.idler, style.sprocket}) {
        // The links lie around the gear, so their outer face is one thickness further out than the
        // gear's radius.
        std::ranges::copy(Placed(EllipseOutline(Vec2(style.gearRadius + TrackThickness), ArcPoints), gear),
                          std::back_inserter(around));
    }
    // The outermost wheels are enough here: Hull would drop those between them, since they lie on
    // the same line.
    for (const float z : {style.wheels.front(), style.wheels.back()}) {
        around.emplace_back(z, 0);
    }
    const Outline hull = Hull(around);
    Outline loop;
    for (std::size_t i = 0; i < hull.size(); ++i) {
        // The comparison with exactly 0 works because Hull copies the points unchanged, and the
        // wheels' points were made with a literal 0.
        const Vec2& from = hull[i];
        const Vec2& to = hull[(i + 1) % hull.size()];
        loop.push_back(from);
        if (from.y == 0 && to.y == 0) {
            // Gives the wheels between the ends their own points, so that AddTracks can move the
            // links below each of them. The hull runs forward here, so the wheels must be listed
            // front first, and there must be at least two. With six wheels, this adds numbers 4,
            // 3, 2 and 1.
            for (std::size_t wheel = style.wheels.size() - 2; wheel > 0; --wheel) {
                loop.emplace_back(style.wheels[wheel], 0);
            }
        } else if (from.x - to.x > 2) {
            // A long edge that runs backward is the upper run between the gears. Its ends stay in
            // place, and the three new points hang down by 0.71, 1 and 0.71 times the sag.
            for (int piece = 1; piece < UpperPieces; ++piece) {
                const float share = static_cast<float>(piece) / UpperPieces;
                loop.push_back(glm::mix(from, to, share) - Vec2(0, style.sag * std::sin(share * Pi)));
            }
        }
    }
    return loop;
}

/// The links along a loop. The texture's upper three quarters are the tread, the rest is the edge.
Shape Links(const Outline& loop, float inner, float outer) {
    constexpr float TreadEnd = 0.75f;
    const std::size_t count = loop.size();
    // Holds one entry more than the loop has points. The last is the whole length, which the
    // closing piece needs as its end.
    std::vector<float> lengths{0};
    for (std::size_t i = 0; i < count; ++i) {
        lengths.push_back(lengths.back() + glm::distance(loop[i], loop[(i + 1) % count]));
    }
    // A whole number of repeats makes the texture meet itself where the loop closes. A loop of
    // 78.4 pitches gets 78 slightly stretched repeats.
    const float repeats = std::round(lengths.back() / LinkPitch);
    Shape links;
    for (std::size_t i = 0; i < count; ++i) {
        // The direction at a point is taken from its two neighbours, which shares the bend between
        // both pieces. Adding count before subtracting 1 keeps the unsigned index from wrapping
        // below 0.
        const Vec2 along = glm::normalize(loop[(i + 1) % count] - loop[(i + count - 1) % count]);
        // A quarter turn to the left points into the loop, because the hull runs counterclockwise.
        // On the ground, (1, 0) gives (0, 1), which is up.
        const Vec2 inward = Vec2(-along.y, along.x) * TrackThickness;
        // Four points per place on the loop: two on the outer face, then two on the face toward
        // the wheels. The quads below rely on this order.
        for (const Vec3& corner : {Vec3(inner, loop[i].y, loop[i].x), Vec3(outer, loop[i].y, loop[i].x),
                                   Vec3(outer, loop[i].y + inward.y, loop[i].x + inward.x),
                                   Vec3(inner, loop[i].y + inward.y, loop[i].x + inward.x)}) {
            links.AddPoint(corner);
        }
    }
    for (std::uint32_t i = 0; i < count; ++i) {
        const std::uint32_t here = 4 * i;
        const std::uint32_t next = 4 * ((i + 1) % static_cast<std::uint32_t>(count));
        for (std::uint32_t side = 0; side < 4; ++side) {
            const std::uint32_t other = (side + 1) % 4;
            links.AddQuad(here + side, here + other, next + other, next + side);
            // Sides 0 and 2 are the outer and the inner face, and both show the tread. Sides 1 and
            // 3 join them along the belt's edges.
            const bool isEdge = side % 2 == 1;
            const float low = isEdge ? TreadEnd : 0;
            const float high = isEdge ? 1 : TreadEnd;
            const float from = lengths[i] / lengths.back() * repeats;
            const float to = lengths[i + 1] / lengths.back() * repeats;
            // The order matches the corners given to AddQuad: two at this place, then two at the
            // next, in reverse.
            const std::array uvs{Vec2(from, low), Vec2(from, high), Vec2(to, high), Vec2(to, low)};
            for (int corner = 0; corner < 4; ++corner) {
                links.faces.back().corners[corner].uv = uvs[corner];
            }
        }
    }
    return links;
}

/// A road wheel with a rubber rim, a dished disc and a hub.
Shape RoadWheel(float radius, float width) {
    const float half = width / 2;
    // The profile runs from the rim inward as pairs of radius and height. The hub's height of 1.1
    // times half the width lets it stand out beyond the rim.
    Shape wheel = OnItsSide(Lathe({{radius, -half},
                                   {radius, half},
                                   {radius * 0.8f, half},
                                   {radius * 0.34f, half * 0.62f},
                                   {radius * 0.26f, half * 1.1f}},
                                  10));
    // Nobody sees the side that faces the hull.
    wheel.RemoveFaces([](const Shape::Spot& spot) { return spot.normal.x < -0.9f; });
    return wheel.PaintFaces([&](const Shape::Spot& spot) {
        // Colours go by the distance from the axle. With a radius of 0.36 m, rubber begins at 0.30
        // m, and the darker disc at 0.14 m.
        const float away = glm::length(Vec2(spot.position.y, spot.position.z));
        return away > radius * 0.84f ? Rubber : Patterned.Shaded(away > radius * 0.4f ? 0.72f : 0.95f);
    });
}

Shape Gear(float radius, float width, bool isToothed) {
    if (!isToothed) {
        return RoadWheel(radius, width);
    }
    // The teeth reach slightly into the links. With a radius of 0.29 m they end at 0.307 m, while
    // the links lie between about 0.29 and 0.36 m.
    Shape gear = Extrude(StarOutline(9, radius * 1.06f, radius * 0.86f), Along::X, width * 0.9f).Paint(Iron);
    return gear.Add(OnItsSide(Cone({0, width * 0.4f, 0}, {0, width * 0.6f, 0}, radius * 0.55f, radius * 0.4f, 8)));
}

}  // namespace

// Makes a tyred wheel with its outer side toward +x. The profile goes over the tread, down to the
// rim and across the dished disc to the hub. The style's rim is a share of the radius.
Shape Wheel(const WheelStyle& style) {
    const float radius = style.radius;
    const float half = style.width / 2;
    const float rim = radius * style.rim;
    Shape wheel = OnItsSide(Lathe({{radius * 0.9f, -half},
                                   {radius, -half * 0.62f},
                                   {radius, half * 0.62f},
                                   {radius * 0.9f, half},
                                   {rim, half * 0.92f},
                                   {rim * 0.86f, half * 0.3f},
                                   {rim * 0.42f, half * 0.5f},
                                   {rim * 0.34f, half * 0.95f}},
                                  style.sides));
    wheel.PaintFaces([&](const Shape::Spot& spot) {
        const float away = glm::length(Vec2(spot.position.y, spot.position.z));
        if (away > radius * 0.93f) {
            // Counts the angle in sides of the wheel, so that neighbouring tread blocks get
            // different shades. The pattern closes only with an even number of sides.
            const float angle =
                std::atan2(spot.position.y, spot.position.z) / (2 * Pi) * static_cast<float>(style.sides);
            return Rubber.Shaded(static_cast<int>(std::floor(angle + 0.5f)) % 2 == 0 ? 0.78f : 1.05f);
        }
        if (away > rim * 0.93f || spot.position.x < -half * 0.5f) {
            return Rubber;
        }
        return Patterned.Shaded(away > rim * 0.7f ? 0.5f : 0.8f);
    });
    if (style.nuts > 0) {
        // The nuts are flat and must lie in front of the disc. At 0.6 of the rim, the disc's
        // profile is at about 0.42 of half the width, and the nuts are at 0.52.
        wheel.Add(Polygon(Section(RectangleOutline(Vec2(rim * 0.14f)), Along::X, {half * 0.52f, rim * 0.6f, 0}))
                      .Paint(Steel)
                      .RepeatAround(style.nuts, Along::X));
    }
    return wheel;
}

// Overwrites the caller's sides and nuts in its own copy of the style. The turn points the outer
// face backward.
Shape SpareWheel(WheelStyle style) {
    style.sides = 10;
    style.nuts = 0;
    return Wheel(style).Rotate({0, 90, 0});
}

void AddAxle(Blueprint& vehicle, const AxleStyle& axle) {
    const float radius = axle.wheel.radius;
    const Shape wheel = Wheel(axle.wheel);
    constexpr int DistantSides = 6;
    for (const float side : {-1.0f, 1.0f}) {
        // The centre is one radius above the ground, so the tyre touches y = 0.
        const Vec3 center(side * axle.track, radius, axle.z);
        const int bone = vehicle.AddBone(center);
        Shape distant = OnItsSide(Cylinder(radius, axle.wheel.width, DistantSides)).Paint(Rubber);
        distant.RemoveFaces([](const Shape::Spot& spot) { return spot.normal.x < -0.9f; });
        // Bones and places of wheels are added in pairs, left before right, so the same index
        // means the same wheel in both lists. AddTracks keeps to this too.
        vehicle.wheelBones.push_back(bone);
        vehicle.places.wheels.push_back({center, radius, axle.wheel.width, axle.steers});
        vehicle.Add(Shape(wheel).Scale({side, 1, 1}).Move(center), bone);
        vehicle.AddDistant(distant.Scale({side, 1, 1}).Move(center), bone);
    }
    // The beam is not tied to a wheel's bone, so it does not turn with the wheels.
    vehicle.Add(Beam({-axle.track, radius, axle.z}, {axle.track, radius, axle.z}, Vec2(radius * 0.28f)).Paint(Shade));
}

// Adds both tracks, index 0 on the left and 1 on the right. The style's wheels must be listed
// front first, with at least two of them.
void AddTracks(Blueprint& vehicle, const TrackStyle& style) {
    const float wheelWidth = style.width * 0.72f;
    const Shape wheel = RoadWheel(style.wheelRadius, wheelWidth);
    const Outline loop = TrackLoop(style);
    vehicle.tracks.resize(2);
    for (const int index : {0, 1}) {
        const float side = index == 0 ? -1 : 1;
        Track& track = vehicle.tracks[index];
        track.links = Links(loop, style.middle - style.width / 2, style.middle + style.width / 2).Scale({side, 1, 1});
        // All links follow the hull at first. The loop over the road wheels below rebinds those on
        // the ground, so it has to come later.
        track.links.Bind(HullBone);
        track.distant = Extrude({{style.wheels.back(), 0},
                                 {style.wheels.front(), 0},
                                 {style.idler.x + 0.3f, style.idler.y},
                                 {style.idler.x, style.idler.y + 0.3f},
                                 {style.sprocket.x, style.sprocket.y + 0.3f},
                                 {style.sprocket.x - 0.3f, style.sprocket.y}},
                                Along::X, style.width)
                            .Move({side * style.middle, 0, 0})
                            .Paint(Rubber);
        for (const auto& [gear, isToothed] : {std::pair(style.idler, false), std::pair(style.sprocket, true)}) {
            const Vec3 center(side * style.middle, gear.y, gear.x);
            track.gearBones.push_back(vehicle.AddBone(center));
            vehicle.Add(Gear(style.gearRadius, wheelWidth, isToothed).Scale({side, 1, 1}).Move(center),
                        track.gearBones.back());
        }
    }
    for (const float z : style.wheels) {
        for (const int index : {0, 1}) {
            const float side = index == 0 ? -1 : 1;
            // The road wheels roll on the inner face of the links, one thickness above the ground.
            // A radius of 0.36 m puts the centre at 0.43 m.
            const Vec3 center(side * style.middle, style.wheelRadius + TrackThickness, z);
            vehicle.wheelBones.push_back(vehicle.AddBone(center));
            vehicle.places.wheels.push_back({center, style.wheelRadius + TrackThickness, style.width});
            vehicle.Add(Shape(wheel).Scale({side, 1, 1}).Move(center), vehicle.wheelBones.back());

            Track& track = vehicle.tracks[index];
            track.groundBones.push_back(vehicle.AddBone({center.x, 0, z}));
            for (Shape::Point& point : track.links.points) {
                // Finds the links' points below this wheel. Between the end wheels, the two faces
                // are at heights 0 and 0.07 m, both under the limit of 0.105 m, which keeps the
                // upper run out.
                if (point.position.y < TrackThickness * 1.5f && std::abs(point.position.z - z) < 0.01f) {
                    point.skin = BoneBlend::Of(track.groundBones.back());
                }
            }
        }
    }
}

}  // namespace Content::Vehicles
