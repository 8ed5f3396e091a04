/*
 * Builds the inner surfaces of rectangular rooms as coloured faces and works out how much daylight
 * reaches them. Walls, floor and ceiling are first cut into grids, because shade and light are
 * stored at the corners of faces and blend in between. Each wall is made in its own axes, with x
 * along it and +z outward, and then turned into place with the pose from SidesOf. RoomLight
 * collects a gap for each door and window and writes the daylight into the vertex alpha, so it
 * must run after things stand at their final places in the room. Lining and Ceiling return their
 * shapes without this light, while Ties and InRoom apply it themselves.
 */
#include "content/maps/kit/interior.h"

#include "engine/mesh/primitives.h"
#include "engine/render/stock_textures.h"

namespace Content::Maps {
namespace {

constexpr float CornerWidth = 0.45f;  ///< Walls and floor are darker within this distance of a corner (m).

/// The positions of parallel lines that divide a wall. The upright and the level lines together form painted
/// rectangles.
class Lines {
public:
    // Sorts the places because Add finds its insertion point by binary search and Fill walks from
    // each place to the next.
    explicit Lines(std::vector<float> places) : places(std::move(places)) { std::ranges::sort(this->places); }

    /// Adds a line, unless there is another within `clearance`.
    void Add(float place, float clearance) {
        // The comparison is strict, so a clearance of 0 adds the line even on top of an equal one.
        // Fill later merges such duplicates.
        if (std::ranges::none_of(places, [&](float other) { return std::abs(other - place) < clearance; })) {
            places.insert(std::ranges::upper_bound(places, place), place);
        }
    }

    // Splits each gap into equal parts no longer than `longest`: a gap of 7 m with 2.8 gives
    // ceil(2.5) = 3 parts of 2.33 m. Existing lines stay where they are. Two equal places give 0
    // parts, so the second vanishes. There must be at least one place.
    void Fill(float longest) {
        std::vector<float> filled{places.front()};
        for (std::size_t index = 1; index < places.size(); ++index) {
            const float from = places[index - 1];
            const float parts = std::ceil((places[index] - from) / longest);
            for (float part = 1; part <= parts; ++part) {
                filled.push_back(Lerp(from, places[index], part / parts));
            }
        }
        places = std::move(filled);
    }

    std::vector<float> places;
};

/// The height up to which the lower part of the walls is painted: to the sills, if these have the usual height.
float DadoOf(const std::vector<Opening>& openings) {
    constexpr float Usual = 0.98f;  // m
    for (const Opening& opening : openings) {
        // The first sill strictly between 0.98 and 1.25 m decides, so a sill at 1.1 lifts the
        // paint to 1.1. Doors, low windows and high windows leave the usual height.
        if (opening.bottom > Usual && opening.bottom < 1.25f) {
            return opening.bottom;
        }
    }
    return Usual;
}

/// The worn edge of the paint on the lower wall, and a switch beside the door.
Shape Wear(const RoomSide& side, float end, float dado, Color paint, Color plaster) {
    constexpr float Pitch = 2.1f;  // m
    const int seed = SeedOf(side.length + end);
    // Tells whether a thing that reaches `reach` m to both sides of x stays within the wall and
    // beside all openings. Height plays no part, so the wall below a window counts as taken too.
    const auto isClear = [&](float x, float reach) {
        return std::abs(x) + reach < end &&
               std::ranges::none_of(
                   side.openings,
                   [&](const Opening& opening) { return std::abs(x - opening.at) < opening.width / 2 + reach; });
    };
    Shape wear;
    int index = 0;
    for (float x = Pitch / 2 - end; x < end; x += Pitch, ++index) {
        const float at = x + Vary(seed, index, -0.8f, 0.8f);
        const float width = Vary(index, seed, 0.08f, 0.26f);
        if (isClear(at, width)) {
            // The patch starts 0.04 m below the paint's edge, behind the moulding from Boards,
            // which covers the wall from 0.05 m below that edge and lies further into the room.
            // Only the ragged lower part shows.
            const float top = dado - 0.04f;
            const float drop = Vary(seed, index + 60, 0.03f, 0.08f);
            wear.Add(Panel({{at - width, top, 0},
                            {at + width, top, 0},
                            {at + width * 0.5f, top - drop, 0},
                            {at - width * 0.7f, top - drop * 0.6f, 0}},
                           Axis::Forward, Lerp(paint, plaster, 0.4f).Shaded(0.86f)));
        }
    }
    for (const Opening& opening : side.openings) {
        const float x = opening.at + opening.width / 2 + 0.32f;
        // Only an opening that starts at exactly 0 is a door. The switch is left out where another
        // opening or the end of the wall is too near.
        if (opening.bottom == 0 && isClear(x, 0.1f)) {
            wear.Add(Plate({x - 0.04f, 1.32f}, {x + 0.04f, 1.41f}, PaintLift, Color::Hex(0x5A5346)));
        }
    }
    return wear.PaintFaces([](const Shape::Spot& spot) { return spot.color.WithAlpha(Sheltered); });
}

/// A skirting board between the doors, and a moulding along the upper edge of the lower wall's paint.
Shape Boards(const RoomSide& side, float end, float dado, Color paint) {
    constexpr float Shortest = 0.3f;  // m
    const Color skirting = paint.Shaded(0.5f).WithAlpha(Sheltered);
    const Color moulding = paint.Shaded(0.62f).WithAlpha(Sheltered);
    Shape boards;
    const auto add = [&](float left, float right) {
        if (right - left > Shortest) {
            boards.Add(Plate({left, FloorHeight}, {right, FloorHeight + 0.11f}, 0, skirting))
                .Add(Plate({left, dado - 0.05f}, {right, dado + 0.006f}, 0, moulding));
        }
    };
    // Walks along the wall from opening to opening, so the openings must be listed from left to
    // right. `reached` is the right edge of the last one that broke the boards.
    float reached = -end;
    for (const Opening& opening : side.openings) {
        // Any opening that starts below the paint's edge interrupts both boards. A window whose
        // sill set the dado does not: with both at 1.1, 1.1 < 1.09 fails and the boards run on
        // beneath it.
        if (opening.bottom < dado - 0.01f) {
            add(reached, opening.at - opening.width / 2);
            reached = opening.at + opening.width / 2;
        }
    }
    add(reached, end);
    return boards;
}

/// The brightness of a place on the wall. Edges are dim, and hands and boots have marked the foot and the doorways.
float ShadeAt(Vec3 place, const RoomSide& side, float end, float top) {
    // The factors multiply, so a wall's end at y = 0 gets 0.76 * 0.66 = 0.5 of its colour if the
    // ceiling is over 0.5 m away. Full brightness returns 0.45 m from the end, 0.95 m above the
    // ground and 0.5 m below the top.
    float shade = Lerp(0.76f, 1, SmoothStep(0, CornerWidth, end - std::abs(place.x)));
    shade *= Lerp(0.66f, 1, SmoothStep(0, 0.95f, place.y)) * Lerp(0.8f, 1, SmoothStep(0, 0.5f, top - place.y));
    for (const Opening& opening : side.openings) {
        // Matches corners on the upright edges of an opening. This works because PaintedWall puts
        // a column line exactly there; the tolerance only absorbs rounding.
        const bool isBeside = std::abs(std::abs(place.x - opening.at) - opening.width / 2) < 0.01f;
        shade *= opening.bottom == 0 && isBeside && place.y < opening.top - 0.01f ? 0.88f : 1;
    }
    return shade;
}

/// The paint on a wall's inner face, which looks along -z in the wall's own axes.
Shape PaintedWall(const Room& room, const RoomSide& side) {
    const float plank = side.length < 7 ? 0.55f : 1.1f;  // width (m); long walls get wider planks, to save triangles
    const Finish& finish = room.finish;
    // Side lengths are measured outside, so the inner face ends one wall thickness earlier at both
    // ends.
    const float end = side.length / 2 - finish.thickness;
    const float top = finish.ceiling.value_or(room.height);
    const float dado = DadoOf(side.openings);
    const bool isPlanked = finish.surface == Surface::Wood;
    std::vector<float> edges{-end, end};
    std::vector<float> levels{FloorHeight, top};
    // Every opening gets grid lines along its edges, so that each cell lies either wholly inside
    // or wholly outside it. Levels are limited to the span from floor to ceiling, or the paint
    // would reach beyond the wall.
    for (const Opening& opening : side.openings) {
        edges.insert(edges.end(), {opening.at - opening.width / 2, opening.at + opening.width / 2});
        levels.insert(levels.end(), {std::max(opening.bottom, FloorHeight), std::min(opening.top, top)});
    }
    Lines columns(edges);
    Lines rows(levels);
    for (const float corner : {CornerWidth - end, end - CornerWidth}) {
        columns.Add(corner, 0.2f);
    }
    if (isPlanked) {
        // Plank joints lie at multiples of the plank width from the wall's middle. With end = 2.8
        // and planks of 0.55, the joint at -2.75 is too near the wall's end and the one at -2.2
        // too near the corner line at -2.35, so the first one added is -1.65.
        for (float x = std::ceil(-end / plank) * plank; x < end; x += plank) {
            columns.Add(x, 0.16f);
        }
    }
    // Fill comes after all columns are added, so that it divides only the gaps that remain. The
    // limit grows with walls over 16.8 m: one of 24 m gets parts of up to 4 m.
    columns.Fill(std::max(2.8f, side.length / 6));
    if (finish.dado) {
        // The small clearance lets a sill at the same height serve as this line instead of leaving
        // a sliver between the two.
        rows.Add(dado, 0.01f);
    }
    rows.Add(top - 0.5f, 0.3f);
    rows.Fill(3.4f);

    const Color plaster = IndoorsOf(finish);
    Shape paint;
    for (std::size_t column = 1; column < columns.places.size(); ++column) {
        const float left = columns.places[column - 1];
        const float right = columns.places[column];
        const float tone = isPlanked ? Vary(SeedOf(side.length), static_cast<int>(column), 0.84f, 1.06f) : 1;
        for (std::size_t row = 1; row < rows.places.size(); ++row) {
            const float low = rows.places[row - 1];
            const float high = rows.places[row];
            const Vec2 middle((left + right) / 2, (low + high) / 2);
            // Testing the middle of the cell is enough, since no cell straddles the edge of an
            // opening.
            const bool isOpen = std::ranges::any_of(side.openings, [&](const Opening& opening) {
                return std::abs(middle.x - opening.at) < opening.width / 2 && middle.y > opening.bottom &&
                       middle.y < opening.top;
            });
            if (high - low < 0.01f || right - left < 0.01f || isOpen) {
                continue;
            }
            const Color color = (finish.dado && middle.y < dado ? *finish.dado : plaster).Shaded(tone);
            paint.Add(Plate({left, low}, {right, high}, 0, color));
        }
    }
    // Shading needs the wall's own x and y, so it happens before Lining turns the wall. Wear and
    // boards are added later and keep their own colours.
    paint.PaintCorners([&](const Shape::Spot& spot) {
        return spot.color.Shaded(ShadeAt(spot.position, side, end, top)).WithAlpha(Sheltered);
    });
    if (!isPlanked) {
        paint.MapUv([&](Vec3 point) {
            return PatternUv(Pattern::Masonry, {point.x + side.pose.position.x + side.pose.position.z, point.y});
        });
    }
    if (finish.dado) {
        // Wear lies half a PaintLift above the paint and the boards a whole one, so that the
        // layers do not flicker against each other.
        paint.Add(Wear(side, end, dado, *finish.dado, plaster).Move({0, 0, PaintLift / 2}))
            .Add(Boards(side, end, dado, *finish.dado).Move({0, 0, PaintLift}));
    }
    // Up to here a larger z is nearer to the viewer. The mirroring turns that into -z, which puts
    // the paint just inside the wall's inner face, with the layers above it further into the room.
    return paint.Move({0, 0, finish.thickness + PaintLift}).Scale({1, 1, -1});
}

/// A level surface around the origin, divided at `xs` and `zs`, with dark borders.
Shape Level(Vec2 half, float height, const std::vector<float>& xs, const std::vector<float>& zs, Color color) {
    Shape level;
    for (std::size_t row = 1; row < zs.size(); ++row) {
        for (std::size_t column = 1; column < xs.size(); ++column) {
            level.Add(Mat({xs[column - 1], zs[row - 1]}, {xs[column], zs[row]}, height, color));
        }
    }
    // The borders only look narrow if `xs` and `zs` have lines CornerWidth from the ends, as those
    // from Divided do. In a corner both factors apply: 0.7 * 0.7 = 0.49.
    return level.PaintCorners([&](const Shape::Spot& spot) {
        const Vec2 toWall = half - glm::abs(Vec2(spot.position.x, spot.position.z));
        const float shade =
            Lerp(0.7f, 1, SmoothStep(0, CornerWidth, toWall.x)) * Lerp(0.7f, 1, SmoothStep(0, CornerWidth, toWall.y));
        return spot.color.Shaded(shade).WithAlpha(Sheltered);
    });
}

Shape Floor(const Room& room) {
    constexpr float BoardsPerPattern = 1.4f;  // shrinks the pattern, because floorboards are narrower than other boards
    const Finish& finish = room.finish;
    const Vec2 half = room.size / 2.0f - finish.thickness;
    // Cells grow with the room's width to limit their number: a half width of 12 m gives cells of
    // up to 4 m, in both directions.
    const float cell = std::max(2.6f, half.x / 3);
    Shape floor = Level(half, FloorHeight + PaintLift, Divided(-half.x, half.x, cell), Divided(-half.y, half.y, cell),
                        FloorOf(finish));
    if (finish.hasBoards) {
        // Swapping x and z turns the pattern by a quarter.
        floor.MapUv([](Vec3 point) { return PatternUv(Pattern::Boards, Vec2(point.z, point.x) * BoardsPerPattern); });
    }
    return floor;
}

}  // namespace

Color IndoorsOf(const Finish& finish) {
    // A colour given by the finish is used as it is, apart from its alpha. Otherwise the outer
    // wall's colour is moved 85% of the way to a warm white.
    return finish.inside.value_or(Lerp(finish.wall, Color::Hex(0xFFE6C0), 0.85f)).WithAlpha(Sheltered);
}

Color FloorOf(const Finish& finish) {
    return finish.floor.value_or(Lerp(finish.plinth, Color::Hex(0xDCB488), 0.6f)).WithAlpha(Sheltered);
}

// Each pose stands on the ground at the middle of the wall's outer face, with its +z pointing out
// of the room. The sides refer to the openings inside `room`, so they must not outlive it.
std::array<RoomSide, 4> SidesOf(const Room& room) {
    const Vec2 half = room.size / 2.0f;
    return {{{room.size.x, room.front, {{0, 0, half.y}, Euler(0, 0, 0)}},
             {room.size.y, room.right, {{half.x, 0, 0}, Euler(0, 90, 0)}},
             {room.size.x, room.back, {{0, 0, -half.y}, Euler(0, 180, 0)}},
             {room.size.y, room.left, {{-half.x, 0, 0}, Euler(0, 270, 0)}}}};
}

std::vector<float> Divided(float from, float to, float longest) {
    Lines lines({from, to});
    // Shorter stretches get no border lines, since little or nothing would remain between them.
    // Divided(-3, 3, 2.6) gives -3, -2.55, 0, 2.55, 3: the middle 5.1 m are halved, the ends stay
    // 0.45 m wide.
    if (to - from > 3 * CornerWidth) {
        lines.Add(from + CornerWidth, 0);
        lines.Add(to - CornerWidth, 0);
    }
    lines.Fill(longest);
    return lines.places;
}

RoomLight::RoomLight(const Room& room) : scattered(0.08f + room.skylight) {
    for (const RoomSide& side : SidesOf(room)) {
        for (const Opening& opening : side.openings) {
            const float inner = -room.finish.thickness;
            const float height = opening.top - opening.bottom;
            // The light enters at the wall's inner face. Its foot lies further into the room the
            // higher the sill is: 0.7 m from the wall for a sill at 1 m, but 0.2 m for a door.
            gaps.push_back({side.pose.Point({opening.at, opening.bottom + height / 2, inner}),
                            side.pose.rotation * Axis::Forward, opening.width * height,
                            side.pose.Point({opening.at, FloorHeight, inner - 0.2f - opening.bottom / 2})});
        }
    }
}

float RoomLight::ShareAt(Vec3 place, Vec3 normal) const {
    constexpr float Strength = 1.2f;
    constexpr float Pool = 0.4f;  // additional light on the floor below a window
    constexpr float PoolReach = 2.1f;
    float share = scattered;
    for (const Gap& gap : gaps) {
        const Vec3 toGap = gap.center - place;
        // The small addition prevents a division by zero for a place at the gap's very centre.
        const float rangeSquared = glm::dot(toGap, toGap) + 0.01f;
        const Vec3 way = toGap / std::sqrt(rangeSquared);
        // Surfaces turned somewhat away still get light, until the cosine falls to -0.25. The
        // lower limit of `slant` does the same for places in the plane of the gap's own wall.
        const float facing = std::max(0.8f * glm::dot(way, normal) + 0.2f, 0.0f);
        const float slant = std::max(glm::dot(way, gap.outward), 0.06f);
        share += Strength * std::min(gap.area, 3.0f) * facing * slant / (rangeSquared + 1);
        if (normal.y > 0.5f) {
            // The limits are given in reverse, so the pool is full within 0.2 m of the foot and
            // gone at 2.1 m. Table tops and other faces that look up get it too.
            share += Pool * SmoothStep(PoolReach, 0.2f, glm::distance(gap.foot, place));
        }
    }
    // The upper limit keeps the result within the range that ApplyTo accepts as indoors, so light
    // can be applied again. The old alpha does not enter the sum.
    return std::clamp(share, 0.08f, MostSheltered);
}

// Points must be in the room's axes, with the origin on the ground at its centre, as the gaps are.
Shape& RoomLight::ApplyTo(Shape& shape) const {
    for (Shape::Face& face : shape.faces) {
        const Vec3 normal = shape.Normal(face);
        for (Shape::Corner& corner : face.Corners()) {
            if (corner.color.a <= MostSheltered) {
                Vec3 place = shape.points[corner.point].position;
                // A plain wall consists of faces of many heights. All get the same light, so that no seams show.
                place.y = face.material >= RoomWall ? 1.5f : place.y;
                corner.color.a = ShareAt(place, normal);
            }
        }
    }
    return shape;
}

Prop& RoomLight::ApplyTo(Prop& prop) const {
    for (const Range range : OpaqueRanges) {
        ApplyTo(prop.At(range));
    }
    return prop;
}

Shape Lining(const Room& room) {
    Shape lining = Floor(room);
    for (const RoomSide& side : SidesOf(room)) {
        lining.Add(PaintedWall(room, side).Apply(Compose(side.pose.position, side.pose.rotation)));
    }
    return lining;
}

Prop Ties(const Room& room, float thickness, Color color) {
    constexpr float Spacing = 2.5f;  // m
    const Vec2 half = room.size / 2.0f - room.finish.thickness;
    // A half width of 4.8 m gives 2 * 2 = 4 gaps of 2.4 m, with beams at -2.4, 0 and 2.4. The
    // narrowest room still gets one beam, in the middle.
    const int gaps = 2 * std::max(RoundToInt(half.x / Spacing), 1);  // even, so that the middle beam can carry the lamp
    const float pitch = 2 * half.x / static_cast<float>(gaps);
    Shape ties = Bar({pitch - half.x, room.height, -half.y}, {pitch - half.x, room.height, half.y}, thickness,
                     color.WithAlpha(Sheltered))
                     .Repeat(gaps - 1, {pitch, 0, 0});
    // Keeps cameras from rising between the beams, which would fill their view.
    const Vec3 corner(half.x, thickness / 2, half.y);
    const Vec3 middle = Axis::Up * room.height;
    return Prop().Detail(RoomLight(room).ApplyTo(ties)).BlockCameras(middle - corner, middle + corner);
}

Prop InRoom(const Room& room, Prop things) {
    constexpr float Large = 0.22f;  // m²
    things.Shelter();
    // Takes the faces out of both ranges, so that Show below does not add them a second time.
    const Shape all = std::exchange(things.At(Range::Near), {}).Add(std::exchange(things.At(Range::Detail), {}));
    const auto isLarge = [&](const Shape::Face& face) {
        const auto corner = [&](int index) { return all.points[face.corners[index].point].position; };
        const Vec3 across = corner(2) - corner(0);
        // Half the cross product of the diagonals is the area of a flat quad; for a triangle two
        // of its sides serve. A face of 0.5 by 0.5 m counts as large, one of 0.4 by 0.5 m does
        // not.
        const Vec3 other = face.cornerCount == 4 ? corner(3) - corner(1) : corner(1) - corner(0);
        return glm::length(glm::cross(across, other)) / 2 > Large;
    };
    for (const Range range : {Range::Near, Range::Detail}) {
        Shape part = all;
        // Only faces are removed. The points all stay, because the faces refer to them by index.
        std::erase_if(part.faces, [&](const Shape::Face& face) { return isLarge(face) != (range == Range::Near); });
        things.Show(range, part);
    }
    return RoomLight(room).ApplyTo(things);
}

Prop& AddContactShades(Prop& things, float floor) {
    constexpr float Reach = 0.25f;  // m
    constexpr float Lowest = 0.3f;  // height of the lowest things that get a shade (m)
    for (const Solid& solid : things.solids) {
        const PlacedShape& placed = solid.placed;
        const Bounds bounds = placed.WorldBounds();
        // Skips things that hang or start more than 0.15 m above the floor, such as a shelf on a
        // wall, and flat ones that end below 0.3 m.
        if (bounds.min.y > floor + Lowest / 2 || bounds.max.y < floor + Lowest) {
            continue;
        }
        // The shade of an upright thing follows its own sides. A shade along the room's axes would stick out around a
        // turned thing.
        const bool isUpright = (placed.rotation * Axis::Up).y > 0.999f;
        const Pose pose = isUpright ? Pose{placed.position, placed.rotation} : Pose{};
        const Bounds foot = isUpright ? placed.shape.LocalBounds() : bounds;
        // The level is relative to the pose: for a thing whose position is 0.5 m above a floor at
        // 0 it is -0.48, which the pose brings back to 0.02.
        const float level = floor + FootShadeLift - pose.position.y;
        // The shade also covers the floor below the thing, whose visible part is often smaller than its collider.
        const Rect inner{XZ(foot.min), XZ(foot.max)};
        Shape shade = SoftMat(inner, {inner.min - Reach, inner.max + Reach}, level, FootShade);
        things.Show(Range::Stain, shade.Apply(Compose(pose.position, pose.rotation)));
    }
    return things;
}

Shape Ceiling(const Room& room, float height) {
    const Vec2 half = room.size / 2.0f - room.finish.thickness;
    // Built upside down below the ground and then turned over about x, so that it faces down. For
    // a height of 3 m it goes from -3 + PaintLift to 3 - PaintLift, just under the surface at that
    // height.
    Shape ceiling =
        Level(half, -height + PaintLift, Divided(-half.x, half.x, 3.2f), Divided(-half.y, half.y, 3.2f), CeilingColor);
    return ceiling.Rotate({180, 0, 0});
}

}  // namespace Content::Maps
