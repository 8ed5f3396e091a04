#include "content/maps/kit/structure.h"

#include "content/maps/kit/interior.h"
#include "content/maps/kit/scenery.h"
#include "engine/mesh/primitives.h"
#include "engine/render/stock_textures.h"

namespace Content::Maps {
namespace {

constexpr float Foundation = 0.7f;  ///< depth of walls below the ground (m), so that none hangs in the air on a slope

constexpr float StepRise = 0.22f;  ///< m

constexpr float PlinthHeight = 0.5f;  ///< m

// Width of each of the two leaves that stand open beside a window or a door, as a share of the opening.
constexpr float ShutterWidth = 0.42f;
constexpr float DoorLeafWidth = 0.5f;

/// Bare bricks at a wall's +x end, from the plinth up, where the plaster has fallen off. From afar they are one plain
/// patch.
Prop BareCorner(const Finish& finish, int seed) {
    constexpr Vec2 Brick{0.3f, 0.11f};
    constexpr float Joint = 0.025f;
    constexpr std::array<Vec2, 4> Edge{{{1.15f, PlinthHeight + 0.02f}, {0.95f, 0.85f}, {0.52f, 1.12f}, {0.34f, 1.75f}}};
    const Color bricks = Lerp(finish.wall, Paints::Brick, 0.3f);
    Prop corner;
    int index = 0;
    int course = 0;
    float bottom = Edge[0].y;  // of the next course
    for (std::size_t level = 1; level < Edge.size(); ++level) {
        const Vec2& low = Edge[level - 1];
        const Vec2& high = Edge[level];
        corner.Trim(Panel({{-low.x, low.y, 0.016f}, {0, low.y, 0.016f}, {0, high.y, 0.016f}, {-high.x, high.y, 0.016f}},
                          Axis::Forward, bricks.Shaded(0.9f)));
        for (; bottom < high.y - Brick.y / 2; bottom += Brick.y + Joint, ++course) {
            const float width = Lerp(low.x, high.x, InverseLerp(low.y, high.y, bottom));
            for (float right = course % 2 ? 0.15f : 0; right < width - 0.1f; right += Brick.x + Joint) {
                corner.Near(Plate({-right - Brick.x, bottom}, {-right, bottom + Brick.y}, 0.024f,
                                  bricks.Shaded(Vary(seed, ++index, 0.74f, 0.92f))));
            }
        }
    }
    return corner;
}

/// Whether a wall has room for a BareCorner at its +x end. A door must be farther away than a window, because the
/// bricks reach farthest at their foot.
bool CanBareCorner(const RoomSide& side, const Finish& finish) {
    return std::ranges::none_of(side.openings, [&](const Opening& opening) {
        const bool isDoor = opening.bottom <= 0;
        const float beside = finish.shutters ? opening.width * (isDoor ? DoorLeafWidth : ShutterWidth) + 0.08f : 0.2f;
        const float room = side.length / 2 - (opening.at + opening.width / 2 + beside);
        return room <= (isDoor ? 1.2f : 0.6f);
    });
}

/// One bare corner for a house. The house's colours decide which.
Prop Wear(const Room& room) {
    const Finish& finish = room.finish;
    const Color paint = finish.shutters.value_or(finish.wall);
    const int seed = RoundToInt(97 * finish.wall.r + 211 * finish.wall.b + 83 * paint.r + 5 * room.size.x);
    std::vector<Pose> corners;
    for (const RoomSide& side : SidesOf(room)) {
        if (CanBareCorner(side, finish)) {
            corners.push_back({side.pose.Point({side.length / 2, 0, 0}), side.pose.rotation});
        }
    }
    return corners.empty() ? Prop() : Prop().Add(BareCorner(finish, seed), corners[seed % corners.size()]);
}

/// Adds one unbroken rectangle of a wall. `room` holds half the width of the room behind it, and the room's height (m).
void AddPiece(Prop& wall, Vec2 low, Vec2 high, const Finish& finish, Vec2 room) {
    constexpr float Protrusion = 0.035f;
    wall.Far(Plate(low, high, 0, finish.wall));
    // From afar, the inner face of the wall shows through windows. It is dark, because from outside a bright room would
    // look like a grey hole in the house. Near by, a brighter lining covers it.
    wall.Far(
        Plate(low, high, finish.thickness, IndoorsOf(finish).Shaded(0.68f)).UseMaterial(InnerWall).Scale({1, 1, -1}));
    // The lamplight ends exactly in the corners of the room: an overlap of two walls' light would be a row of bright
    // dots. The light fades upward, so that it does not end in dashes along the ceiling.
    const Vec2 lit(room.x - RoomShineLift, room.y);
    if (low.y < lit.y) {
        Shape light = Plate({std::max(low.x, -lit.x), low.y}, glm::min(high, lit), finish.thickness + RoomShineLift,
                            (IndoorsOf(finish) * RoomShine).Shaded(0.93f));
        light.PaintCorners([&](const Shape::Spot& spot) {
            const float aside = spot.position.x / lit.x;
            return spot.color.WithAlpha(RoomShine.a * (1 - spot.position.y / lit.y) * (3 - 2.4f * aside * aside));
        });
        wall.Show(Range::Pool, light.Scale({1, 1, -1}));
    }
    wall.Collide({low, -finish.thickness}, {high, 0}, finish.surface);
    if (low.y < 0) {
        // At a corner of the house, the plinth reaches out to the next wall's plinth, so that no paint shows between.
        const auto reach = [end = room.x + finish.thickness - 0.01f](float x) {
            return std::abs(x) > end ? x + std::copysign(Protrusion, x) : x;
        };
        const float left = reach(low.x);
        const float right = reach(high.x);
        wall.Trim(Plate({left, low.y}, {right, PlinthHeight}, Protrusion, finish.plinth).MapUv([](Vec3 point) {
            return PatternUv(Pattern::Masonry, {point.x, point.y});
        }));
        wall.Near(Panel({{left, PlinthHeight, Protrusion},
                         {right, PlinthHeight, Protrusion},
                         {high.x, PlinthHeight + Protrusion, 0},
                         {low.x, PlinthHeight + Protrusion, 0}},
                        Axis::Up, finish.plinth));
    }
    if (finish.ribSpacing > 0) {
        constexpr float Gap = 0.04f;  // m; without it the ribs would poke through the boards around openings
        for (float x = std::ceil(low.x / finish.ribSpacing) * finish.ribSpacing; x < high.x - 0.1f;
             x += finish.ribSpacing) {
            const Color shade = finish.wall.Shaded(Vary(RoundToInt(x * 10), 2, 0.78f, 0.93f));
            const float right = std::min(x + finish.ribSpacing * 0.3f, high.x);
            wall.Trim(Plate({x, low.y + Gap}, {right, high.y - Gap}, 0.02f, shade));
        }
    }
}

/// Adds the fixed upper part of a window. People at the window look and shoot below it.
void AddPanes(Prop& wall, const Opening& window, const Finish& finish) {
    constexpr float LowestPane = 1.74f;  // m
    const float low = std::max(window.bottom, LowestPane);
    if (window.top < low + 0.25f) {
        return;
    }
    const Vec2 corner(window.at - window.width / 2, low);
    const Vec2 opposite(window.at + window.width / 2, window.top);
    const float depth = -finish.thickness * 0.5f;
    wall.Near(InBoards(Bar({corner, depth}, {opposite.x, low, depth}, 0.07f, finish.frames)));
    const int count = std::max(RoundToInt(window.width / 0.45f), 2);
    constexpr float BarWidth = 0.05f;  // m
    const float pitch = (window.width - BarWidth) / static_cast<float>(count);
    // Short panes also have upright bars at their sides, or the level bar below them would seem to end in the air from
    // inside. On tall panes, bars at the sides would break up into dashes.
    const bool hasSides = window.top < low + 0.6f;
    // The bars stand out from the glass, which would otherwise flicker through them.
    wall.Near(Block({corner.x, low, depth - 0.02f}, {corner.x + BarWidth, window.top, depth + 0.02f}, finish.frames)
                  .RemoveFaces([](const Shape::Spot& spot) { return std::abs(spot.normal.z) < 0.9f; })
                  .Move({hasSides ? 0 : pitch, 0, 0})
                  .Repeat(hasSides ? count + 1 : count - 1, {pitch, 0, 0}));
    // The glass mirrors the sky toward one upper corner. The rest looks dark from outside.
    wall.Show(Range::Stain, Plate(corner, opposite, depth, {}).TwoSided().PaintCorners([&](const Shape::Spot& spot) {
        const bool isBright = spot.position.y > low + 0.01f && spot.position.x > window.at;
        if (spot.normal.z > 0) {
            return isBright ? Color::Hex(0x90AABC, 0.75f) : Color::Hex(0x2C3A44, 0.6f);
        }
        return Color::Hex(0xE2EEF6, isBright ? 0.7f : 0.2f);
    }));
}

/// Adds two leaves that stand open against the wall.
void AddOpenDoor(Prop& wall, const Opening& door, Color paint) {
    constexpr float Gap = 0.08f;  // m
    const float width = door.width * DoorLeafWidth - 0.04f;
    const Vec2 corner(door.width / 2 + Gap, FloorHeight + 0.02f);
    const Vec2 opposite(corner.x + width, door.top - 0.06f);
    Shape battens = Plate({corner.x + 0.05f, 0.4f}, {opposite.x - 0.05f, 0.52f}, 0.06f, paint.Shaded(0.78f));
    battens.Repeat(3, {0, 0.72f, 0})
        .Add(Plate({opposite.x - 0.1f, 1.06f}, {opposite.x - 0.06f, 1.2f}, 0.075f, Paints::Iron));
    const auto place = [&](const Shape& leaf) { return Shape(leaf).Mirror().Move({door.at, 0, 0}); };
    wall.Trim(place(InBoards(Plate(corner, opposite, 0.045f, paint.Shaded(0.94f))))).Detail(place(InBoards(battens)));
}

/// The left curtain of a window whose edge is at x = 0, drawn aside and falling in folds.
Shape Curtain(Color cloth, float length) {
    constexpr int Folds = 8;  // even, so that both edges lie in the light
    std::vector<Path> rows(3);
    for (int fold = 0; fold <= Folds; ++fold) {
        const float share = static_cast<float>(fold) / Folds;
        const float out = fold % 2 ? 0.015f : 0.055f;
        rows[0].emplace_back(Lerp(-0.25f, -0.02f, share), Vary(fold, Folds, 0, 0.02f), out * 1.2f);
        rows[1].emplace_back(Lerp(-0.23f, -0.03f, share), length * 0.4f, out);
        rows[2].emplace_back(Lerp(-0.22f, 0.16f, share), length, out * 0.7f);
    }
    return Sheet(rows)
        .Flat()
        .PaintCorners([&](const Shape::Spot& spot) {
            // Only the depths of the folds are dark. Seen at an angle, dark sides would break up into dashes.
            return cloth.Shaded(Lerp(0.66f, 0.98f, InverseLerp(0.012f, 0.05f, spot.position.z))).WithAlpha(Sheltered);
        })
        .MapUv([](Vec3 point) { return PatternUv(Pattern::Soft, Vec2(point.x, point.y) + PatternLength); });
}

void DressOpening(Prop& wall, const Opening& opening, const Finish& finish) {
    const float left = opening.at - opening.width / 2;
    const float right = opening.at + opening.width / 2;
    const float depth = -finish.thickness;
    const bool isWindow = opening.bottom > 0;
    const float low = isWindow ? opening.bottom : -Foundation;
    // The opening's sides are in daylight, and reach inward up to the wall's layer of lamplight, so that no dark gap
    // shows between them. From inside, the opening's top and frame are thin lines, which would break up into dashes. So
    // the top has the wall's colour, and the frame shows only from outside.
    const Color bright = IndoorsOf(finish).Shaded(0.84f).WithAlpha(InOpening);
    wall.Middle(
        Block({left, low, depth - RoomShineLift}, {right, opening.top, 0}, bright)
            .TurnInsideOut()
            .RemoveFaces([](const Shape::Spot& spot) { return std::abs(spot.normal.z) > 0.9f; })
            .PaintFaces([&](const Shape::Spot& spot) { return spot.normal.y < -0.9f ? IndoorsOf(finish) : bright; }));
    // From afar the lintel is flat, because it is too thin to cast a clean shadow. Near by, its underside rises toward
    // the outside, and the top of the sill falls, so that neither shows as a dark sliver from inside.
    constexpr float Depth = 0.04f;
    constexpr float Fall = 0.07f;
    const Vec2 above(right + 0.2f, opening.top + 0.15f);
    wall.Trim(InBoards(Plate({left - 0.2f, opening.top + Fall}, above, 0.035f, finish.frames)));
    wall.Near(InBoards(Block({left - 0.2f, opening.top, 0}, {above, Depth}, finish.frames)
                           .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.z < -0.9f; })
                           .Deform([&](Vec3 point) {
                               return point.z > 0 && point.y < above.y - 0.01f ? point + Fall * Axis::Up : point;
                           })));
    const float frame = isWindow ? depth * 0.5f : -0.005f;  // A door's frame stands out from the plinth.
    for (const float x : {left, right}) {
        wall.Trim(InBoards(Bar({x, opening.bottom, frame}, {x, opening.top, frame}, 0.11f, finish.frames)
                               .RemoveFaces([&](const Shape::Spot& spot) {
                                   return spot.normal.z < -0.9f || spot.normal.x * (x - opening.at) < 0;
                               })));
    }
    if (!isWindow) {
        if (finish.shutters) {
            AddOpenDoor(wall, opening, *finish.shutters);
        }
        return;
    }
    wall.Near(
        InBoards(Block({left - 0.1f, opening.bottom - 0.1f, 0}, {right + 0.1f, opening.bottom, Depth}, finish.frames)
                     .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.z < -0.9f; })
                     .Deform([&](Vec3 point) {
                         return point.z > 0 && point.y > opening.bottom - 0.01f ? point - Fall * Axis::Up : point;
                     })));
    AddPanes(wall, opening, finish);
    wall.BlockCameras({left, opening.bottom, depth}, {right, opening.top, 0});
    if (finish.curtains) {
        const float inside = finish.thickness + 0.03f;
        Shape curtain = Curtain(*finish.curtains, opening.top - opening.bottom + 0.24f)
                            .Move({left, opening.bottom - 0.12f, inside - 0.02f});
        curtain.Move({-opening.at, 0, 0}).Mirror().Move({opening.at, 0, 0});
        wall.Detail(curtain
                        .Add(Plate({left - 0.3f, opening.top + 0.1f}, {right + 0.3f, opening.top + 0.15f},
                                   inside + 0.01f, Paints::Timber.WithAlpha(Sheltered)))
                        .Scale({1, 1, -1}));
    }
    if (finish.shutters) {
        const Shape shutter =
            InBoards(Plate({0, opening.bottom}, {opening.width * ShutterWidth, opening.top}, 0.03f, *finish.shutters));
        wall.Trim(Shape(shutter).Move({right + 0.06f, 0, 0}))
            .Trim(Shape(shutter).Scale({-1, 1, 1}).Move({left - 0.06f, 0, 0}));
    }
}

/// One side of a pitched roof, which falls toward +z.
struct Slope {
    static constexpr float Thickness = 0.14f;

    Slope(const Room& room, const RoofStyle& style)
        : reach(room.size.x / 2 + style.overhang),
          ridge(0, room.height + style.rise),
          eaves(room.size.y / 2 + style.overhang, room.height - style.rise * style.overhang / (room.size.y / 2)) {}

    /// The point `x` m beside the middle and `above` m over the roof, at `share` of the way from the ridge to the
    /// eaves.
    Vec3 At(float x, float share, float above) const {
        const Vec2 point = Lerp(ridge, eaves, share) + Vec2(0, Thickness);
        return Vec3(x, point.y + above, point.x);
    }

    float reach;  ///< m to either side
    Vec2 ridge;   ///< (z, y), below the roof
    Vec2 eaves;
};

/// Closes the open ends of the rows of tiles along a gable.
Shape VergeBoard(const Slope& slope, Color color) {
    constexpr float Top = 0.11f;  // height above the slope (m); the tiles rise to 0.09
    constexpr float Bottom = -0.17f;
    constexpr float End = 1.008f;  // as a share of the slope's length
    const float outer = slope.reach + 0.015f;
    const float inner = slope.reach - 0.12f;
    const auto strip = [&](Vec2 one, Vec2 other, Vec3 outward) {
        return Panel({slope.At(one.x, 0, one.y), slope.At(one.x, End, one.y), slope.At(other.x, End, other.y),
                      slope.At(other.x, 0, other.y)},
                     outward, color);
    };
    return strip({outer, Bottom}, {outer, Top}, Axis::Right)
        .Add(strip({outer, Top}, {inner, Top}, Axis::Up))
        .Add(strip({inner, Top}, {inner, 0}, -Axis::Right))
        .Add(Panel({slope.At(outer, End, Bottom), slope.At(outer, End, Top), slope.At(inner, End, Top),
                    slope.At(inner, End, Bottom)},
                   Axis::Forward, color));
}

/// Adds a roof's overhang: dark undersides, and boards along the edges.
void AddOverhang(Prop& side, const Slope& slope, const Room& room, const RoofStyle& style, Color boards) {
    // The boards reach below the underside, so that no sky shows between the two.
    constexpr float Edge = -Slope::Thickness - 0.02f;
    constexpr float Brink = 1.003f;  // as a share of the slope's length
    const Vec2 half = room.size / 2.0f;
    const float reach = slope.reach;
    const auto soffit = [&](float left, float right, float high, float low) {
        constexpr float Below = -Slope::Thickness - 0.012f;
        return Panel({slope.At(left, high, Below), slope.At(right, high, Below), slope.At(right, low, Below),
                      slope.At(left, low, Below)},
                     -Axis::Up, boards.Shaded(0.62f));
    };
    side.Trim(soffit(half.x, reach + 0.015f, 0, Brink).Mirror())
        .Trim(soffit(-half.x, half.x, half.y / slope.eaves.x, Brink));
    // The overhang beyond a gable has a painted shadow, because a real one would break up where the sun grazes the
    // slope.
    constexpr float Shadow = 0.32f;  // m
    const float wall = half.x + 0.015f;
    const Shape top =
        Panel({slope.At(half.x, 0, 0), slope.At(reach, 0, 0), slope.At(reach, Brink, 0), slope.At(half.x, Brink, 0)},
              Axis::Up, style.color);
    const Shape end = Panel(
        {slope.At(reach, 0, 0), slope.At(reach, Brink, 0), slope.At(reach, Brink, Edge), slope.At(reach, 0, Edge)},
        Axis::Right, room.finish.frames);
    const float shadowEnd = (style.rise - Shadow) / (slope.ridge.y - slope.eaves.y);
    const Shape shadow =
        Panel({slope.At(wall, 0, -Slope::Thickness), slope.At(wall, half.y / slope.eaves.x, -Slope::Thickness),
               slope.At(wall, shadowEnd, -Slope::Thickness - Shadow), slope.At(wall, 0, -Slope::Thickness - Shadow)},
              Axis::Right, room.finish.wall.Shaded(0.72f));
    for (const Shape& part : {top, end, shadow}) {
        side.Trim(Shape(part).Mirror());
    }
    side.Trim(Panel({slope.At(-reach, Brink, 0), slope.At(reach, Brink, 0), slope.At(reach, Brink, Edge),
                     slope.At(-reach, Brink, Edge)},
                    Axis::Forward, room.finish.frames));
    side.Near(VergeBoard(slope, room.finish.frames).Mirror());
}

/// The boards below the rafters, as seen from inside.
Shape Boarding(const Slope& slope, const Room& room, Color color) {
    constexpr float BoardWidth = 0.55f;  // m
    constexpr float Below = -Slope::Thickness - 0.008f;
    const Vec2 half = room.size / 2.0f - room.finish.thickness;
    const float end = half.y / slope.eaves.x;
    const float count = std::clamp(std::round(half.y / BoardWidth), 3.0f, 5.0f);
    const std::vector<float> columns = Divided(-half.x, half.x, std::max(4.0f, half.x / 2));
    Shape boards;
    for (float board = 0; board < count; ++board) {
        const float high = end * board / count;
        const float low = end * (board + 1) / count;
        const Color tone = color.Shaded(Vary(SeedOf(half.x), static_cast<int>(board), 0.93f, 1.02f));
        for (std::size_t column = 1; column < columns.size(); ++column) {
            const float left = columns[column - 1];
            const float right = columns[column];
            boards.Add(Panel({slope.At(left, high, Below), slope.At(right, high, Below), slope.At(right, low, Below),
                              slope.At(left, low, Below)},
                             -Axis::Up, tone));
        }
    }
    return boards.PaintCorners([&](const Shape::Spot& spot) {
        const float shade = Lerp(0.74f, 1, SmoothStep(0, 0.6f, half.x - std::abs(spot.position.x))) *
                            Lerp(0.74f, 1, SmoothStep(0, 0.7f, half.y - std::abs(spot.position.z)));
        return spot.color.Shaded(shade).WithAlpha(Sheltered);
    });
}

/// Rows of tiles, or ribbed sheets.
Shape Covering(const Slope& slope, const RoofStyle& style) {
    const float rows = style.isTiled ? std::round(glm::distance(slope.ridge, slope.eaves) / 0.6f) : 1;
    const float columns = std::round(slope.reach / (style.isTiled ? 1.65f : 0.55f));
    Shape covering;
    for (float row = 0; row < rows; ++row) {
        for (float column = -columns; column < columns; ++column) {
            const float from = slope.reach * column / columns;
            const float to = slope.reach * (column + (style.isTiled ? 1 : 0.75f)) / columns;
            covering.Add(Panel({slope.At(from, row / rows, 0.03f), slope.At(to, row / rows, 0.03f),
                                slope.At(to, (row + 1) / rows, 0.09f), slope.At(from, (row + 1) / rows, 0.09f)},
                               Axis::Up, style.color.Shaded(std::fmod(row, 2) == 0 ? 1.05f : 0.96f)));
        }
    }
    return covering.Speckle(0.07f);
}

/// The wall between a roof's two sides.
Prop Gable(const Room& room, const RoofStyle& style) {
    const Vec2 half = room.size / 2.0f;
    const Outline outline{{-half.y, room.height}, {half.y, room.height}, {0, room.height + style.rise}};
    const Shape triangle = Extrude(outline, Along::X, room.finish.thickness)
                               .Move({half.x - room.finish.thickness / 2, 0, 0})
                               .Paint(room.finish.wall);
    const auto side = [&](float way, Color color) {
        return Shape(triangle)
            .RemoveFaces([&](const Shape::Spot& spot) { return spot.normal.x * way < 0.9f; })
            .Paint(color);
    };
    Prop gable;
    gable.Far(side(1, room.finish.wall))
        .Far(style.hasWalls ? side(-1, IndoorsOf(room.finish).Shaded(0.86f)).UseMaterial(InnerWall)
                            : side(-1, room.finish.wall))
        .Collide(triangle, room.finish.surface);
    if (style.isTiled) {
        const float inner = half.x - room.finish.thickness - BoardLift;
        gable.Near(Panel({{inner, room.height - 0.09f, -half.y},
                          {inner, room.height - 0.09f, half.y},
                          {inner, room.height + 0.09f, half.y},
                          {inner, room.height + 0.09f, -half.y}},
                         -Axis::Right, Paints::Timber.WithAlpha(Sheltered)));
    }
    return gable;
}

Shape Wedge(float width, float height) {
    return Extrude({{-0.15f, 0}, {StairRun(height), 0}, {StairRun(height), height}, {StairRun(height) - 0.15f, height}},
                   Along::X, width);
}

}  // namespace

Prop Wall(float length, float height, const Finish& finish, const std::vector<Opening>& openings) {
    const Vec2 room(length / 2 - finish.thickness, finish.ceiling.value_or(height));
    Prop wall;
    float reached = -length / 2;
    for (const Opening& opening : openings) {
        const float left = opening.at - opening.width / 2;
        AddPiece(wall, {reached, -Foundation}, {left, height}, finish, room);
        reached = left + opening.width;
        AddPiece(wall, {left, opening.top}, {reached, height}, finish, room);
        if (opening.bottom > 0) {
            AddPiece(wall, {left, -Foundation}, {reached, opening.bottom}, finish, room);
        }
        DressOpening(wall, opening, finish);
    }
    AddPiece(wall, {reached, -Foundation}, {length / 2, height}, finish, room);
    return wall;
}

Prop Walls(const Room& room) {
    Prop walls;
    for (const RoomSide& side : SidesOf(room)) {
        walls.Add(Wall(side.length, room.height, room.finish, side.openings), side.pose);
    }
    if (room.finish.isWorn) {
        walls.Add(Wear(room));
    }
    const Vec2 floor = room.size / 2.0f - 0.02f;
    walls.Slab(Range::Middle, {-floor.x, -Foundation, -floor.y}, {floor.x, FloorHeight, floor.y}, FloorOf(room.finish),
               room.finish.surface);
    walls.rooms.push_back({{{0, room.height / 2, 0}}, Vec3(room.size.x, room.height, room.size.y) / 2.0f});
    return RoomLight(room).ApplyTo(walls.Detail(Lining(room)));
}

Prop PitchedRoof(const Room& room, const RoofStyle& style) {
    const Slope slope(room, style);
    const Color boards = style.isTiled ? Color::Hex(0xE2CBA8) : Paints::Chalk.Shaded(0.95f);
    const Color lining = boards.WithAlpha(style.hasWalls ? Sheltered : 1);
    const auto slab = [&](float halfLength) {
        const Vec2 lift{0, Slope::Thickness};
        return Extrude({slope.ridge, slope.eaves, slope.eaves + lift, slope.ridge + lift}, Along::X, 2 * halfLength)
            .PaintFaces([&](const Shape::Spot& spot) {
                return spot.normal.y > 0.3f ? style.color : (spot.normal.y < -0.3f ? lining : room.finish.frames);
            });
    };
    Prop side;
    side.Far(slab(style.hasWalls ? room.size.x / 2 : slope.reach))
        .Collide(slab(slope.reach), style.isTiled ? Surface::Wood : Surface::Metal);
    if (style.hasWalls) {
        AddOverhang(side, slope, room, style, boards);
    }
    if (style.hasWalls && !room.finish.ceiling) {
        side.Detail(Boarding(slope, room, boards));
    }
    side.Show(style.isTiled ? Range::Near : Range::Trim, Covering(slope, style));
    // The capping is a flat strip on the slope. A bar would have an upright side, which would be black beside the
    // sunlit sheets.
    const float capped = 0.26f / glm::distance(slope.ridge, slope.eaves);
    const float end = slope.reach + 0.03f;
    const float brim = style.isTiled ? 0 : 0.035f;  // on the sheets
    side.Trim(Panel(
        {slope.At(-end, 0, 0.09f), slope.At(end, 0, 0.09f), slope.At(end, capped, brim), slope.At(-end, capped, brim)},
        Axis::Up, style.color.Shaded(0.8f)));
    const Prop gable = Gable(room, style);
    Prop roof = Prop().Add(side).Add(side, {}, 180).Add(gable).Add(gable, {}, 180);
    return style.hasWalls ? RoomLight(room).ApplyTo(roof) : roof;
}

Prop FlatRoof(const Room& room, float parapet, bool hasGap) {
    constexpr float GapWidth = 1.5f;
    const Vec2 half = room.size / 2.0f + 0.004f;  // If the slab stuck out farther, its thin shadow would break up.
    const float deck = room.height + RoofThickness;
    const float thick = room.finish.thickness;
    const Color color = room.finish.wall.Shaded(1.03f);
    Prop roof;
    const Vec3 corner{-half.x, room.height, -half.y};
    const Vec3 opposite{half.x, deck, half.y};
    // The sides reach below the bright ceiling, which would otherwise sparkle along the tops of the walls.
    constexpr float Lap = 0.03f;
    const RoomLight light(room);
    if (!light.IsDark()) {
        Shape ceiling = Ceiling(room, room.height);
        roof.Detail(light.ApplyTo(ceiling));
    }
    roof.Collide(corner, opposite, room.finish.surface)
        .Far(Block(corner - Axis::Up * Lap, opposite, color.Shaded(0.9f)).RemoveFaces([](const Shape::Spot& spot) {
            return spot.normal.y < -0.9f;
        }))
        .Far(Mat(thick / 2 - half, half - thick / 2, -room.height, CeilingColor).Rotate({180, 0, 0}));
    const auto side = [&](Vec2 low, Vec2 high) {
        roof.Slab(Range::Middle, {low.x, deck, low.y}, {high.x, deck + parapet, high.y}, color, room.finish.surface);
    };
    side({-half.x, half.y - thick}, half);
    side(-half, {half.x, thick - half.y});
    side({-half.x, thick - half.y}, {thick - half.x, half.y - thick});
    side({half.x - thick, thick - half.y + (hasGap ? GapWidth : 0)}, {half.x, half.y - thick});
    return roof;
}

Prop RoofStairs(const Room& room) {
    constexpr float Width = 1.5f;
    constexpr float Landing = 1.8f;
    const Vec2 half = room.size / 2.0f;
    const float deck = room.height + RoofThickness;
    const Color color = room.finish.wall.Shaded(0.95f);
    Prop stairs;
    stairs.Slab(Range::Far, {half.x, -Foundation, -half.y}, {half.x + Width, deck, Landing - half.y}, color,
                room.finish.surface);
    return stairs.Add(SolidStairs(Width, deck, color), {half.x + Width / 2, 0, Landing - half.y + StairRun(deck)}, 180);
}

float StairRun(float height) {
    constexpr float RunPerRise = 1.5f;
    return height * RunPerRise;
}

Prop SolidStairs(float width, float height, Color color) {
    const float steps = std::round(height / StepRise);
    const Vec2 step = Vec2(StairRun(height), height) / steps;
    Outline profile{{StairRun(height), height}, {StairRun(height), -Foundation}, {0, -Foundation}};
    for (float index = 0; index < steps; ++index) {
        profile.insert(profile.end(), {step * Vec2(index, index + 1), step * (index + 1)});
    }
    profile.pop_back();
    // Each step darkens toward its foot. In a single colour, steps in the shade would merge with each other and with
    // the wall behind them.
    const auto worn = [&](const Shape::Spot& spot) {
        if (std::abs(spot.normal.z) < 0.5f) {
            return color.Shaded(spot.normal.y > 0.5f ? 1.12f : 0.9f);
        }
        const bool isFoot = spot.position.y / step.y - spot.position.z / step.x < 0.5f;
        return color.Shaded(isFoot ? 0.68f : 1.1f);
    };
    return Prop()
        .Middle(Extrude(profile, Along::X, width).PaintCorners(worn))
        .Collide(Wedge(width, height), Surface::Concrete);
}

Prop SteelStairs(float width, float height) {
    const int steps = RoundToInt(height / StepRise);
    const Vec3 top{0, height, StairRun(height)};
    const Vec3 step = top / static_cast<float>(steps);
    Prop stairs;
    // Plates close the gaps between the steps. One would see people through a gap, but the collider would stop all
    // shots at them. The plates are pale and darken toward their foot, so that steps can be told apart from below too.
    const auto worn = [&](const Shape::Spot& spot) {
        const float paint = spot.normal.z > 0.1f ? 2 : 0.95f;
        const float shade = spot.position.y < step.y / 2 ? 0.6f : 1;
        return Paints::Steel.Shaded(spot.normal.y > 0.5f ? 1.15f : paint * shade);
    };
    const Vec3 across = Axis::Right * width;
    const Vec3 foot = across * -0.5f;
    const Vec3 edge = foot + Axis::Up * step.y;
    const Vec3 back = foot + step;
    stairs.Middle(Panel({foot, foot + across, edge + across, edge}, -Axis::Forward, {})
                      .Add(Panel({edge, edge + across, back + across, back}, Axis::Up, {}))
                      .Add(Panel({foot, foot + across, back + across, back}, {0, -1, 1}, {}))
                      .PaintCorners(worn)
                      .Repeat(steps, step));
    for (const float x : {-width / 2, width / 2}) {
        const Vec3 side{x, 0, 0};
        stairs.Middle(Beam(side, top + side - Vec3(0, 0.1f, 0), {0.06f, 0.26f}).Paint(Paints::Steel))
            .Add(Railing(side, top + side));
    }
    const Outline flight{{-0.15f, 0}, {0.3f, 0}, {top.z, height - 0.3f}, {top.z, height}, {top.z - 0.15f, height}};
    return stairs.Collide(Extrude(flight, Along::X, width), Surface::Metal);
}

Prop Railing(Vec3 from, Vec3 to, Color color) {
    constexpr Vec3 Rail{0, 1, 0};
    Prop railing;
    railing.Strut(from + Rail, to + Rail, 0.06f, color)
        .Collide(Bar(from + Rail, to + Rail, 0.06f, color), Surface::Metal)
        .Near(Bar(from + Rail / 2.0f, to + Rail / 2.0f, 0.04f, color));
    const float gaps = std::ceil(glm::distance(from, to) / 2.2f);
    for (float post = 0; post <= gaps; ++post) {
        const Vec3 foot = Lerp(from, to, post / gaps);
        railing.Strut(foot, foot + Rail, 0.055f, color);
    }
    return railing;
}

Prop Trestle(float footWidth, float topWidth, float height, int bays, float thickness, Color color) {
    const auto corner = [&](float side, int bay) {
        const float share = static_cast<float>(bay) / static_cast<float>(bays);
        const float half = Lerp(footWidth, topWidth, share) / 2;
        return Vec3(side * half, Lerp(-0.3f, height, share), half);
    };
    Prop face;
    face.Spar(corner(1, 0), corner(1, bays), thickness, color)
        .Collide(Bar(corner(1, 0), corner(1, bays), thickness, color), Surface::Metal);
    for (int bay = 0; bay < bays; ++bay) {
        const float side = bay % 2 ? 1 : -1;
        face.Strut(corner(side, bay), corner(-side, bay + 1), thickness / 2, color)
            .Strut(corner(-1, bay + 1), corner(1, bay + 1), thickness / 2, color);
    }
    Prop trestle = Prop().Add(face).Add(face, {}, 90).Add(face, {}, 180).Add(face, {}, 270);
    const float half = (footWidth + topWidth) / 4;
    return trestle.BlockCameras({-half, 0, -half}, {half, height, half});
}

Shape FalseWindow(Vec3 center, Vec2 size, Color frame) {
    constexpr float Border = 0.07f;
    const Vec2 half = size / 2.0f;
    // The window is nearly flush with the wall, because its edges are too thin to cast a clean shadow.
    Shape window = Plate(-half, half, 0.045f, Paints::Glass).UseMaterial(WindowPane);
    window.Add(Plate({-Border / 2, -half.y}, {Border / 2, half.y}, 0.06f, frame));
    return window.Add(Plate(-half - Border, half + Border, 0.03f, frame)).Move(center);
}

Prop ClosedWindow(Vec2 size, const Finish& finish) {
    constexpr float Border = 0.07f;  // m
    constexpr float Glazing = 0.05f;
    constexpr float Face = 0.06f;  // m in front of the wall
    const Vec2 half = size / 2.0f;
    const Color frame = Paints::Chalk;
    Prop window;
    // The pane mirrors the sky in its upper part. From afar, its paler sides stand for curtains and frame.
    const Color sides = finish.curtains ? Lerp(*finish.curtains, frame, 0.3f) : frame;
    Shape pane;
    for (const Vec3& corner : {Vec3(0, -half.y, 0), Vec3(0, half.y, 0), Vec3(half, 0), Vec3(half.x, -half.y, 0),
                               Vec3(-half, 0), Vec3(-half.x, half.y, 0)}) {
        pane.AddPoint(corner + Axis::Forward * 0.045f);
    }
    pane.AddQuad(0, 3, 2, 1);
    pane.AddQuad(0, 1, 5, 4);
    window.Trim(Plate(-half - Border, half + Border, 0.03f, frame))
        .Trim(pane.UseMaterial(WindowPane).PaintCorners([&](const Shape::Spot& spot) {
            const float sky = spot.position.y > 0 ? (spot.position.x > 0 ? 0.75f : 0.4f) : 0;
            const Color glass = Lerp(Color::Hex(0x2C3A44), Color::Hex(0x90AABC), sky);
            return spot.position.x == 0 ? glass : Lerp(glass, sides, 0.5f);
        }));
    const float transom = half.y * 0.3f;
    window.Near(Plate({-Glazing / 2, -half.y}, {Glazing / 2, half.y}, Face, frame))
        .Near(Plate({-half.x, transom}, {half.x, transom + Glazing}, Face, frame));
    window.Near(Extrude({{0, -0.08f}, {0.09f, 0}, {0, 0}}, Along::X, size.x + 0.22f)
                    .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.z < -0.9f; })
                    .Move({0, -half.y - Border + 0.02f, 0})
                    .Paint(frame.Shaded(0.9f)));
    if (finish.curtains) {
        constexpr float Behind = 0.052f;
        window.Near(Panel({{-half.x, half.y, Behind},
                           {-0.3f * half.x, half.y, Behind},
                           {-0.72f * half.x, -half.y, Behind},
                           {-half.x, -half.y, Behind}},
                          Axis::Forward, Lerp(*finish.curtains, frame, 0.5f))
                        .Mirror());
    }
    if (finish.shutters) {
        window.Trim(InBoards(Plate({half.x + 0.09f, -half.y}, {half.x + 0.09f + size.x * ShutterWidth, half.y}, 0.03f,
                                   *finish.shutters))
                        .Mirror());
    }
    return window;
}

Shape DoorLeaf() {
    constexpr Color Paint = Color::Hex(0x929674);
    constexpr int Boards = 5;
    constexpr Vec2 Rail{0.13f, 0.14f};  // width of the frame at the sides, and at the top and bottom (m)
    constexpr float Sill = 1.32f;
    constexpr float Protrusion = 0.046f;  // from the middle of the leaf to the face of the frame (m)
    const Vec2 low = Vec2(0, FloorHeight) + Rail;
    const Vec2 high = DoorLeafSize - Rail;
    // The boards reach behind the frame, so that no dark line shows between the two.
    constexpr float Lap = 0.05f;
    const float pitch = (high.x - low.x + 2 * Lap) / Boards;
    Shape face = Plate({low.x - Lap, Sill}, high + Lap, 0.034f, Color::Hex(0xA8AEA4));
    for (int board = 0; board < Boards; ++board) {
        const float left = low.x - Lap + pitch * static_cast<float>(board);
        face.Add(Plate({left, low.y}, {left + pitch, Sill}, 0.034f, Paint.Shaded(Vary(board, Boards, 0.78f, 0.94f))));
    }
    const float middle = DoorLeafSize.x / 2;
    face.Add(Plate({low.x, FloorHeight}, {high.x, low.y + 0.12f}, Protrusion, Paint.Shaded(0.92f)))
        .Add(Plate({low.x, Sill - 0.06f}, {high.x, Sill + 0.06f}, Protrusion, Paint))
        .Add(Plate({low.x, high.y}, {high.x, DoorLeafSize.y}, Protrusion, Paint))
        .Add(Plate({middle - 0.025f, Sill}, {middle + 0.025f, high.y}, Protrusion, Paint));
    face.Add(Plate({high.x + 0.03f, 0.98f}, {high.x + 0.1f, 1.2f}, Protrusion + 0.004f, Paints::Iron))
        .Add(Block({high.x - 0.07f, 1.1f, Protrusion + 0.02f}, {high.x + 0.08f, 1.13f, Protrusion + 0.05f},
                   Paints::Chalk));
    // The posts all but touch the wall, so that nobody sees daylight behind them.
    const Shape post = Block({0, FloorHeight, -Protrusion}, {low.x, DoorLeafSize.y, Protrusion}, Paint);
    return face.Mirror(Along::Z)
        .Add(post)
        .Add(Shape(post).Move({high.x, 0, 0}))
        .Add(Block({low.x, FloorHeight, -0.03f}, {high.x, DoorLeafSize.y, 0.03f}, Paint));
}

}  // namespace Content::Maps
