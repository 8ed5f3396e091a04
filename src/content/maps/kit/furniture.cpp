/*
 * Builds house furniture from blocks, plates, lathed shapes and folded sheets, measured in metres.
 * A finished piece has the floor at y = 0 and the wall at z = 0, runs along x and faces the room
 * along +z. Small helpers make the parts that recur, such as ledges, rows, discs and drapes. The
 * furniture functions put bulky shapes in `Near` of a `Prop` and finer ones, if there are any, in
 * `Detail`, while the wall hangings return a bare `Shape`. Heights are written out where parts
 * meet, so moving a surface means moving what rests on it.
 */
#include "content/maps/kit/furniture.h"

#include "content/maps/kit/clutter.h"
#include "content/maps/kit/scenery.h"
#include "content/maps/kit/village.h"
#include "engine/mesh/primitives.h"
#include "engine/render/stock_textures.h"

namespace Content::Maps {
namespace {

constexpr Color Oak = Color::Hex(0x8A6A4A);
constexpr float DeskHeight = 0.76f;  ///< m

/// A board on the wall.
Shape Ledge(float width, float height, float depth, Color color) {
    // `height` is the top of the board, which is 4 cm thick, so a thing moved up to y = `height`
    // rests on it. For a height of 1.5 the board fills 1.46 to 1.5. The face toward the wall is
    // dropped because nobody can see it.
    return Block({-width / 2, height - 0.04f, 0}, {width / 2, height, depth}, color)
        .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.z < -0.9f; });
}

/// A row of things side by side. `make` gives each its own size and colour.
Shape Row(int count, float width, const std::function<Shape(int)>& make) {
    // Divides `width` into equal slots and centres a thing in each, so the outer things stay half
    // a slot away from the ends. With four things, the shares are -0.375, -0.125, 0.125 and 0.375.
    // A count of 0 gives an empty shape.
    Shape row;
    for (int index = 0; index < count; ++index) {
        const float share = (static_cast<float>(index) + 0.5f) / static_cast<float>(count) - 0.5f;
        row.Add(make(index).Move({share * width, 0, 0}));
    }
    return row;
}

/// A round plate that looks along +z.
Shape Disc(float radius, Color color) {
    // Small discs make do with 8 corners. The clock, with radii of 0.16 and 0.13, gets 12, while
    // the dresser's plates, at 0.115, get 8.
    return Panel(Section(EllipseOutline(Vec2(radius), radius > 0.12f ? 12 : 8), Along::Z, {}), Axis::Forward, color);
}

/// A sack that stands on the floor, around the origin.
Shape Sack(float height, Color cloth) {
    // The profile is for a sack 1 m high, as pairs of radius and height. `Scale` therefore changes
    // the girth too: at a height of 0.64 the widest radius is 0.46 * 0.64, about 0.29 m.
    return InCloth(Lathe({{0.4f, 0}, {0.46f, 0.2f}, {0.43f, 0.62f}, {0.1f, 0.86f}, {0.18f, 1}}, 7)
                       .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; })
                       .Smooth(80)
                       .Scale(height)
                       .PaintCorners([&](const Shape::Spot& spot) {
                           // The corners are painted after scaling, so the height has to be
                           // divided out again. The shade rises from 0.8 at the floor to 1.01 at
                           // 70 % of the height and stays there.
                           return cloth.Shaded(0.8f + 0.3f * std::min(spot.position.y / height, 0.7f));
                       }));
}

/// With two hoops, 0.7 m high.
Shape Keg(Color wood) {
    return Lathe({{0.24f, 0}, {0.27f, 0.12f}, {0.28f, 0.18f}, {0.28f, 0.52f}, {0.27f, 0.58f}, {0.24f, 0.7f}}, 9)
        .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; })
        .Smooth(80)
        .PaintFaces([&](const Shape::Spot& spot) {
            // The hoops are the two narrow bands of the profile, 0.12 to 0.18 and 0.52 to 0.58.
            // Their middles, 0.15 and 0.55, both lie 0.2 from the middle of the keg at 0.35, which
            // is what this tests. If the profile changes, these numbers have to follow.
            const bool isHoop = std::abs(std::abs(spot.position.y - 0.35f) - 0.2f) < 0.02f;
            return isHoop ? Paints::Iron.Shaded(1.2f) : wood.Shaded(spot.normal.y > 0.9f ? 0.7f : 1);
        });
}

/// A cloth over a thing that is `size` wide and deep. Its hem hangs down in folds at the front.
Shape Drape(Vec2 size, float height, float hang, Color color, int seed) {
    // The cloth is a grid of four rows with six points each. From first to last, the rows are the
    // hem, the front edge, a line at 60 % of the depth, and the edge at the wall.
    constexpr int Folds = 5;
    std::vector<Path> rows(4);
    for (int fold = 0; fold <= Folds; ++fold) {
        const float x = size.x * (static_cast<float>(fold) / Folds - 0.5f);
        // Odd points stand out 5 cm and even ones 1 cm, which makes the folds. The hem gets
        // another 2 cm, so the cloth hangs slightly away from what it covers.
        const float out = size.y + (fold % 2 ? 0.05f : 0.01f);
        rows[0].emplace_back(x, height - hang * Vary(seed, fold, 0.85f, 1.1f), out + 0.02f);
        rows[1].emplace_back(x, height + 0.005f, out);
        // The cloth bulges 2 to 6 cm here, so it looks soft instead of lying flat like a board.
        rows[2].emplace_back(x, height + Vary(fold, seed, 0.02f, 0.06f), size.y * 0.6f);
        rows[3].emplace_back(x, height + 0.01f, 0);
    }
    int corner = 0;
    return InCloth(Sheet(rows).Flat().PaintCorners([&](const Shape::Spot& spot) {
        // The counter alternates between two keys as the corners are visited. Corners at the same
        // x can thus get different shades: x = 0.25 gives key 10 or 11. The result depends on the
        // order in which `PaintCorners` visits them.
        return color.Shaded(Vary(seed, RoundToInt(spot.position.x * 40) + corner++ % 2, 0.84f, 1.06f));
    }));
}

/// Bricks in courses, sooty above a fire.
Shape Brickwork(float width, float height, float depth) {
    constexpr Vec2 Brick{0.4f, 0.17f};
    // Only whole courses are laid, so the wall can end a little above or below `height`. A height
    // of 1.2 gives 7 courses, which reach 1.19 m.
    const int courses = RoundToInt(height / Brick.y);
    Shape wall;
    for (int course = 0; course < courses; ++course) {
        const float low = static_cast<float>(course) * Brick.y;
        int index = 0;
        // Odd courses start half a brick further left, and bricks are cut off at both ends of the
        // wall. At a width of 1.15, an even course has 3 bricks, the last one 0.35 m wide, and an
        // odd course has 4, which start with a piece of 0.2 m. The margin of 0.02 prevents slivers
        // at the right end.
        for (float left = -width / 2 - (course % 2 ? Brick.x / 2 : 0); left < width / 2 - 0.02f; left += Brick.x) {
            wall.Add(Plate({std::max(left, -width / 2), low}, {std::min(left + Brick.x, width / 2), low + Brick.y},
                           depth, Paints::Brick.Shaded(Vary(course, index++, 0.78f, 1.12f))));
        }
    }
    return wall;
}

constexpr float SeatHeight = 0.45f;  ///< m

/// Its back is toward +x.
Shape Chair(Color color) {
    constexpr float Reach = 0.18f;  // from the middle of the chair to the middle of a leg (m)
    constexpr float Thickness = 0.05f;
    // The seat is 5 cm thick and lies on top of this height, so that its upper side ends up
    // exactly at `SeatHeight`.
    const float below = SeatHeight - 0.05f;
    const Color legs = color.Shaded(0.8f);
    Shape chair = Bar({-Reach, 0, Reach}, {-Reach, below, Reach}, Thickness, legs);
    // `Mirror` keeps what is there and adds its reflection, so two legs on one side become four.
    // It has to run before the seat and the rails are added, or those would be doubled as well.
    // The rear leg goes on up to 0.95 m and leans back 5 cm, to carry the rails.
    chair.Add(Bar({Reach, 0, Reach}, {Reach + 0.05f, 0.95f, Reach}, Thickness, legs)).Mirror(Along::Z);
    chair.Add(Standing({0.44f, SeatHeight - below, 0.43f}, color.Shaded(1.15f)).Move({0, below, 0}));
    for (const float height : {0.66f, 0.87f}) {
        chair.Add(Bar({Reach + 0.04f, height, -Reach}, {Reach + 0.04f, height, Reach}, 0.07f, color));
    }
    return chair;
}

/// A meal for two, around the middle of a table.
Shape LaidTable(Color cloth) {
    // The cloth lies 6 mm above the table top, and its hanging part is 5 mm in front of the
    // table's edge at 0.39. Surfaces in the same plane would flicker. The same small steps in
    // depth separate doors, handles and pictures further down.
    Shape things = Mat({-0.3f, -0.39f}, {0.3f, 0.39f}, DeskHeight + 0.006f, cloth);
    things.Add(Plate({-0.3f, DeskHeight - 0.2f}, {0.3f, DeskHeight}, 0.395f, cloth.Shaded(0.9f)));
    // `InCloth` maps the whole shape it is given, so it is applied before the dishes are added.
    // They would get the cloth pattern otherwise.
    return InCloth(things)
        .Add(Jar(0.27f, Linen).Move({0.05f, DeskHeight, -0.19f}))
        .Add(Panel(Section(EllipseOutline(Vec2(0.13f), 7), Along::Y, {0.42f, DeskHeight + 0.012f, 0.06f}), Axis::Up,
                   Linen)
                 .Mirror())
        .Add(Lathe({{0.075f, 0}, {0.085f, 0.04f}, {0.05f, 0.085f}, {0, 0.1f}}, 7)
                 .Smooth(80)
                 .Scale({1.7f, 1, 1})
                 .Rotate({0, 20, 0})
                 .Paint(Color::Hex(0x9C7246))
                 .Move({-0.06f, DeskHeight, 0.13f}));
}

Color CarpetColor(int seed) {
    // `FadedCloth` has already moved the colour 35 % away from the pure cloth colour, and this
    // moves it another 35 %. Only 0.65 * 0.65, about 42 %, of the original is left.
    return Lerp(FadedCloth(seed), Color::Hex(0x6E4A3C), 0.35f);
}

/// A map on a board, with the fronts drawn on it.
Shape WarMap() {
    constexpr Color Paper = Color::Hex(0xD3C9A4);
    constexpr Color Woods = Color::Hex(0x9CA67C);
    // The z of the corners passed in is ignored and replaced, so the callers write 0. The layer is
    // set by `z` alone: woods at 0.034, water at 0.038, roads at 0.042 and the fronts on top at
    // 0.046.
    const auto patch = [](std::vector<Vec3> corners, float z, Color color) {
        for (Vec3& corner : corners) {
            corner.z = z;
        }
        return Panel(std::move(corners), Axis::Forward, color);
    };
    Shape map = Plate({-0.78f, 1.12f}, {0.78f, 1.98f}, 0.02f, Paints::Timber);
    map.Add(Plate({-0.73f, 1.17f}, {0.73f, 1.93f}, 0.028f, Paper))
        .Add(patch({{-0.73f, 1.55f, 0}, {-0.45f, 1.6f, 0}, {-0.3f, 1.93f, 0}, {-0.73f, 1.93f, 0}}, 0.034f, Woods))
        .Add(patch({{0.2f, 1.17f, 0}, {0.73f, 1.17f, 0}, {0.73f, 1.42f, 0}, {0.42f, 1.38f, 0}}, 0.034f, Woods))
        .Add(patch({{0.3f, 1.66f, 0}, {0.56f, 1.62f, 0}, {0.6f, 1.84f, 0}, {0.4f, 1.88f, 0}}, 0.034f,
                   Woods.Shaded(0.92f)));
    // A river, roads, and the fronts.
    const auto line = [&](Vec2 from, Vec2 to, float width, float z, Color color) {
        // `aside` is at right angles to the line and half its width long, so the strip has the
        // full width. From (0, 0) to (1, 0) with a width of 0.02, it is (0, 0.01). The two ends
        // must differ, because a way of length zero can't be normalized.
        const Vec2 way = glm::normalize(to - from);
        const Vec2 aside = Vec2(-way.y, way.x) * width / 2.0f;
        return patch({{from - aside, 0}, {to - aside, 0}, {to + aside, 0}, {from + aside, 0}}, z, color);
    };
    constexpr Color Water = Color::Hex(0x7E9CA8);
    constexpr Color Road = Color::Hex(0x8E7A5A);
    // Where a river or road bends, the second piece starts slightly before the first one ends, so
    // no gap opens at the joint. Both pieces have the same colour, so the overlap doesn't show.
    map.Add(line({-0.1f, 1.93f}, {0.02f, 1.55f}, 0.05f, 0.038f, Water))
        .Add(line({0.01f, 1.57f}, {-0.2f, 1.17f}, 0.06f, 0.038f, Water))
        .Add(line({-0.73f, 1.4f}, {0.25f, 1.52f}, 0.02f, 0.042f, Road))
        .Add(line({0.24f, 1.52f}, {0.73f, 1.54f}, 0.02f, 0.042f, Road))
        .Add(line({-0.5f, 1.24f}, {-0.32f, 1.5f}, 0.026f, 0.046f, Paints::Red))
        .Add(line({-0.32f, 1.49f}, {-0.26f, 1.78f}, 0.026f, 0.046f, Paints::Red))
        .Add(line({0.2f, 1.3f}, {0.3f, 1.72f}, 0.026f, 0.046f, Paints::Blue));
    return map.Move({0, 0, 0.008f});
}

}  // namespace

// Jars, quilts, sacks, coats and the calendar take their colours from here, and so do the carpets
// by way of `CarpetColor`. A change to this mix therefore shows in many pieces at once.
Color FadedCloth(int seed) {
    return Lerp(ClothColor(seed), Color::Hex(0x8C7C6A), 0.35f);
}

// Adding z to both coordinates keeps the pattern from smearing on faces in any of the three main
// directions. A front face varies with x and y, a top with x + z and z, and a side with z and y +
// z. With x and y alone, tops and sides would show stripes.
Shape InCloth(Shape shape) {
    return shape.MapUv([](Vec3 point) {
        return PatternUv(Pattern::Soft, Vec2(point.x + point.z, point.y + point.z) + PatternLength);
    });
}

// The head of the bed is at +x, with the taller board and the pillow. The frame ends at 0.3 and
// the mattress at 0.46. The pillow starts at 0.45, so it sinks in by 1 cm, and the blanket lies at
// 0.47, just above the mattress.
Prop Bed(Color blanket) {
    Shape bed = AgainstWall({1.95f, 0.3f, 0.95f}, Oak.Shaded(0.8f));
    bed.Add(InCloth(AgainstWall({1.86f, 0.16f, 0.9f}, Linen)).Move({0, 0.3f, 0}))
        .Add(AgainstWall({0.07f, 0.92f, 0.98f}, Oak).Move({1, 0, 0}))
        .Add(AgainstWall({0.07f, 0.6f, 0.98f}, Oak).Move({-1, 0, 0}));
    Shape details = InCloth(AgainstWall({0.42f, 0.15f, 0.66f}, Linen.Shaded(1.06f)).Taper(Along::Y, Vec3(0.8f)))
                        .Move({0.68f, 0.45f, 0.12f});
    // The red part of the blanket's colour serves as the seed for its folds, so beds with
    // different blankets can hang differently without another parameter. The linen band after it
    // runs from x = 0.13 to 0.39 and covers the blanket's end at 0.295.
    details.Add(Drape({1.25f, 0.95f}, 0.47f, 0.24f, blanket, RoundToInt(blanket.r * 99)).Move({-0.33f, 0, 0}))
        .Add(Drape({0.26f, 0.96f}, 0.5f, 0.2f, Linen, 3).Move({0.26f, 0, 0}));
    return Prop().Near(bed).Detail(details);
}

// The set is built around the middle of the table, and only the last line moves it until the
// table's back edge touches the wall. Here `DeskHeight` is the upper side of the top, unlike in
// `Desk`.
Prop DiningTable(Color cloth) {
    constexpr Vec2 Half{0.65f, 0.39f};  // m
    constexpr float ChairAt = 0.84f;
    const float below = DeskHeight - 0.05f;
    // Boards carry the table top, because from outside InRoom shows only large faces. On thin legs, the top would seem
    // to float.
    Shape table = Standing({0.05f, below, 0.54f}, Oak.Shaded(0.9f)).Move({0.5f, 0, 0}).Mirror();
    table.Add(Standing({2 * Half.x, DeskHeight - below, 2 * Half.y}, Oak.Shaded(1.2f)).Move({0, below, 0}))
        .Add(Chair(Oak).Rotate({0, -14, 0}).Move({ChairAt, 0, 0.04f}))
        .Add(Chair(Oak).Rotate({0, 174, 0}).Move({-ChairAt, 0, 0}));
    Prop set = Prop().Near(table).Detail(LaidTable(cloth));
    // The boxes are in the same centred coordinates as the shapes, so they have to be in `set`
    // before it is moved. The chairs' boxes begin at 0.84 - 0.22 = 0.62, which is 3 cm inside the
    // table's box, and leave no gap between the two.
    set.Collide({-Half.x, 0, -Half.y}, {Half.x, DeskHeight, Half.y}, Surface::Wood);
    for (const float x : {-ChairAt, ChairAt}) {
        set.Collide({x - 0.22f, 0, -0.15f}, {x + 0.22f, SeatHeight, 0.15f}, Surface::Wood);  // too narrow for a lantern
    }
    return Prop().Add(set, {0, 0, Half.y});
}

Prop Quilts(int seed) {
    const Color paint = FadedCloth(seed + 1).Shaded(0.85f);
    Shape chest = AgainstWall({1.2f, 0.5f, 0.55f}, paint);
    for (int quilt = 0; quilt < 3; ++quilt) {
        const auto above = static_cast<float>(quilt);
        // The quilts get narrower toward the top, at 1.08, 1.01 and 0.94 m, and each is shifted by
        // up to 2 cm to either side. They start on the chest at 0.5 and are 0.14 thick, so the
        // pile ends at 0.92.
        chest.Add(InCloth(AgainstWall({1.08f - 0.07f * above, 0.14f, 0.49f},
                                      Lerp(FadedCloth(seed + 2 + quilt), Linen, 0.25f)))
                      .Taper(Along::Y, {0.95f, 1, 0.9f})
                      .Move({0.02f * Vary(seed, quilt, -1, 1), 0.5f + 0.14f * above, 0}));
    }
    return Prop().Near(chest).Detail(
        Plate({-0.5f, 0.08f}, {-0.06f, 0.42f}, 0.56f, Paints::Straw.Shaded(0.9f)).Repeat(2, {0.56f, 0, 0}));
}

Prop Divan(Color cloth, Color cushions) {
    Shape divan = AgainstWall({1.9f, 0.36f, 0.7f}, cloth.Shaded(0.8f));
    divan.Add(AgainstWall({1.66f, 0.1f, 0.72f}, cloth).Move({0, 0.36f, 0}))
        .Add(AgainstWall({1.9f, 0.5f, 0.16f}, cloth.Shaded(0.9f)).Move({0, 0.36f, 0}))
        .Add(AgainstWall({0.13f, 0.62f, 0.72f}, cloth.Shaded(0.85f)).Move({0.92f, 0, 0}).Mirror());
    // The cushion is tilted before it is moved, so it leans back in its own place. It stays
    // constant, and the pair is made from copies: the second is repainted and moved 1.06 to the
    // left, to x = -0.51.
    const Shape cushion = AgainstWall({0.42f, 0.34f, 0.13f}, cushions).Rotate({-14, 0, 0}).Move({0.55f, 0.46f, 0.2f});
    return Prop()
        .Near(InCloth(divan))
        .Detail(InCloth(Shape(cushion).Add(Shape(cushion).Paint(Linen).Move({-1.06f, 0, 0}))));
}

// The hearth is 0.2 high and the iron body stands on it, up to 0.82. The upright pipe starts at
// 0.8, inside the body, and ends within the level pipe that leads to the wall, so neither joint
// shows a gap.
Prop Stove() {
    Shape stove = AgainstWall({0.78f, 0.62f, 0.55f}, Paints::Iron).Move({0, 0.2f, 0.1f});
    stove.Add(AgainstWall({1.15f, 0.2f, 0.85f}, Paints::Brick.Shaded(0.8f)))
        .Add(AgainstWall({1.15f, 1.2f, 0.05f}, Paints::Brick.Shaded(0.7f)).Move({0, 0.2f, 0}))
        .Add(Bar({0.2f, 0.8f, 0.32f}, {0.2f, 2.27f, 0.32f}, 0.15f, Paints::Iron.Shaded(0.9f)))
        .Add(Bar({0.2f, 2.2f, 0}, {0.2f, 2.2f, 0.38f}, 0.15f, Paints::Iron));
    Shape details = Plate({-0.22f, 0.36f}, {0.14f, 0.62f}, 0.66f, Paints::Iron.Shaded(1.5f));
    // The bricks stand 6 mm in front of the plain slab of the same size in `stove`. The slab fills
    // the same outline where the bricks aren't drawn.
    details.Add(Brickwork(1.15f, 1.2f, 0.056f).Move({0, 0.2f, 0}))
        .Add(AgainstWall({0.86f, 0.04f, 0.62f}, Paints::Iron.Shaded(1.35f)).Move({0, 0.8f, 0.07f}))
        .Add(Plate({-0.16f, 0.42f}, {0.08f, 0.5f}, 0.67f, Color::Hex(0xD8702E)).UseMaterial(LampGlass))
        .Add(Jar(0.3f, Paints::Steel.Shaded(1.2f)).Move({-0.16f, 0.84f, 0.36f}));
    return Prop().Near(stove).Detail(details);
}

Prop Kitchen(int seed) {
    constexpr std::array Coats = {Color::Hex(0x8FA68E), Color::Hex(0xC8B48A), Color::Hex(0x8FA3AE)};
    // The colour changes once every five seeds: 0 to 4 give the first, 5 to 9 the second, 10 to 14
    // the third, and 15 the first again. `size()` is unsigned, so the index stays in range for a
    // negative seed too.
    const Color paint = Coats[seed / 5 % Coats.size()];
    Shape kitchen = AgainstWall({1.7f, 0.82f, 0.55f}, paint);
    kitchen.Add(AgainstWall({1.76f, 0.05f, 0.6f}, Paints::Plank.Shaded(1.2f)).Move({0, 0.82f, 0}))
        .Add(Ledge(1.5f, 1.5f, 0.24f, Oak));
    Shape details = Plate({-0.8f, 0.1f}, {-0.3f, 0.74f}, 0.56f, paint.Shaded(1.18f)).Repeat(3, {0.55f, 0, 0});
    details.Add(Mat({0.2f, 0.1f}, {0.7f, 0.48f}, 0.876f, Paints::Steel)).Add(Row(6, 1.4f, [&](int pot) {
        const Color glaze = pot % 2 ? Lerp(FadedCloth(seed + pot), Linen, 0.3f) : Linen;
        // Five of the pots stand on the ledge at 1.5. Pot 4 stands on the worktop instead, whose
        // upper side is at 0.82 + 0.05 = 0.87.
        return Jar(Vary(seed, pot, 0.16f, 0.27f), glaze).Move({0, pot == 4 ? 0.87f : 1.5f, 0.13f});
    }));
    // Pans hang below the ledge.
    for (int pan = 0; pan < 3; ++pan) {
        // The radii are 0.11, 0.095 and 0.08, and all the pans have their middle at 1.17. A handle
        // goes from the rim up to 1.45, so it is longer on a smaller pan and ends 1 cm below the
        // underside of the ledge at 1.46.
        const float radius = 0.11f - 0.015f * static_cast<float>(pan);
        const float x = -0.62f + 0.27f * static_cast<float>(pan);
        const Color metal = pan == 1 ? Color::Hex(0x9A6B4A) : Paints::Iron.Shaded(1.2f);
        details.Add(Disc(radius, metal).Move({x, 1.17f, 0.03f}))
            .Add(Disc(0.8f * radius, metal.Shaded(0.75f)).Move({x, 1.17f, 0.035f}))
            .Add(Plate({x - 0.012f, 1.17f + radius}, {x + 0.012f, 1.45f}, 0.03f, metal.Shaded(0.8f)));
    }
    return Prop().Near(kitchen).Detail(details);
}

Prop Wardrobe(Color paint) {
    Shape wardrobe = AgainstWall({1.15f, 1.9f, 0.5f}, paint.Shaded(0.85f));
    wardrobe.Add(AgainstWall({1.25f, 0.08f, 0.56f}, paint.Shaded(0.7f)).Move({0, 1.9f, 0}));
    // One door is built on the right and mirrored. It starts at x = 0.03, so a strip 6 cm wide of
    // the darker body shows between the doors. The panels and handles after it are each mirrored
    // on their own.
    Shape details = Plate({0.03f, 0.12f}, {0.53f, 1.82f}, 0.51f, paint).Mirror();
    details.Add(Plate({0.11f, 0.3f}, {0.45f, 0.86f}, 0.52f, paint.Shaded(0.88f)).Repeat(2, {0, 0.72f, 0}).Mirror())
        .Add(Plate({0.05f, 0.92f}, {0.08f, 1.06f}, 0.53f, Paints::Straw).Mirror())
        .Add(AgainstWall({0.7f, 0.24f, 0.4f}, Oak.Shaded(0.8f)).Move({0.1f, 1.98f, 0.04f}));
    return Prop().Near(wardrobe).Detail(details);
}

Prop Bookcase(int seed) {
    Shape bookcase = AgainstWall({0.05f, 1.5f, 0.3f}, Oak).Move({0.6f, 0, 0}).Mirror();
    // The upper sides of the four boards are at 0.1, 0.566, 1.032 and 1.498. The books stand on
    // the lower three, and the fourth closes the top.
    bookcase.Add(Plate({-0.6f, 0}, {0.6f, 1.5f}, 0.02f, Oak.Shaded(0.5f)))
        .Add(Ledge(1.2f, 0.1f, 0.3f, Oak).Repeat(4, {0, 0.466f, 0}));
    constexpr std::array Spines = {Color::Hex(0x7A3B34), Color::Hex(0x3E5A55), Color::Hex(0xB59A62),
                                   Color::Hex(0x44506E), Color::Hex(0xC9BFA8)};
    Shape details;
    for (int shelf = 0; shelf < 3; ++shelf) {
        details.Add(Row(8, 1.04f, [&](int book) {
            // The space between two boards is 0.466 - 0.04 = 0.426 m, so the tallest book of 0.38
            // still fits. A slot is 1.04 / 8 = 0.13 wide and a book 0.116, which leaves a narrow
            // gap.
            const float height = Vary(seed + shelf, book, 0.24f, 0.38f);
            // A step of 2 through five colours meets all of them before one returns. With seed 0,
            // the lowest shelf shows 0, 2, 4, 1, 3, 0, 2, 4. The shelf number shifts the start, so
            // the shelves don't repeat each other.
            return Plate({-0.058f, 0}, {0.058f, height}, 0.22f, Spines[(seed + 3 * shelf + 2 * book) % Spines.size()])
                .Move({0, 0.1f + 0.466f * static_cast<float>(shelf), 0});
        }));
    }
    details.Add(AgainstWall({0.5f, 0.3f, 0.22f}, Color::Hex(0x6A4A34)).Move({-0.2f, 1.5f, 0.03f}))
        .Add(Plate({-0.4f, 1.55f}, {-0.18f, 1.74f}, 0.26f, Paints::Straw));
    return Prop().Near(bookcase).Detail(details);
}

Prop Television() {
    Shape set = AgainstWall({0.95f, 0.5f, 0.45f}, Oak.Shaded(0.85f));
    set.Add(AgainstWall({0.62f, 0.48f, 0.38f}, Color::Hex(0x4A4038)).Move({0, 0.5f, 0}));
    // The screen is 1 cm in front of the case, whose front is at 0.38, and the pale triangle after
    // it lies another 5 mm further out, as a reflection on the glass.
    Shape details = Plate({-0.25f, 0.57f}, {0.13f, 0.91f}, 0.39f, Paints::Glass);
    details
        .Add(Panel({{-0.22f, 0.66f, 0.395f}, {-0.22f, 0.88f, 0.395f}, {0, 0.88f, 0.395f}}, Axis::Forward,
                   Color::Hex(0x8FA4AE)))
        .Add(Plate({0.17f, 0.57f}, {0.27f, 0.91f}, 0.39f, Paints::Straw.Shaded(0.8f)));
    return Prop().Near(set).Detail(details);
}

Prop Workbench() {
    // There are legs only at the front, since the back of the bench is at the wall. They end at
    // 0.84, 2 cm inside the top, which reaches from 0.82 to 0.92. Things on the bench therefore
    // start at 0.92.
    Shape bench = Bar({0.85f, 0, 0.6f}, {0.85f, 0.84f, 0.6f}, 0.11f, Paints::Timber).Mirror();
    bench.Add(AgainstWall({2, 0.1f, 0.7f}, Paints::Plank.Shaded(1.05f)).Move({0, 0.82f, 0}))
        .Add(AgainstWall({1.7f, 0.05f, 0.55f}, Paints::Plank.Shaded(0.8f)).Move({0, 0.22f, 0}))
        .Add(Plate({-0.9f, 1.2f}, {0.9f, 1.85f}, 0.03f, Paints::Plank.Shaded(0.9f)));
    Shape details = Standing({0.16f, 0.2f, 0.3f}, Paints::Iron).Move({0.7f, 0.92f, 0.55f});
    // A saw, hammers, chisels and a square.
    details.Add(Panel({{-0.8f, 1.62f, 0.05f}, {-0.3f, 1.68f, 0.05f}, {-0.3f, 1.76f, 0.05f}, {-0.8f, 1.78f, 0.05f}},
                      Axis::Forward, Paints::Concrete));
    for (int tool = 0; tool < 4; ++tool) {
        // The handles start at x = -0.1, 0.14, 0.38 and 0.62, to the right of the saw, which ends
        // at -0.3. A head reaches 6 cm past its handle on both sides and overlaps the upper 2 cm
        // of it.
        const float x = -0.1f + 0.24f * static_cast<float>(tool);
        details.Add(Plate({x, 1.36f}, {x + 0.04f, 1.66f}, 0.045f, Color::Hex(0xA8703E)))
            .Add(Plate({x - 0.06f, 1.64f}, {x + 0.1f, 1.72f}, 0.05f, Paints::Iron));
    }
    details.Add(AgainstWall({0.6f, 0.28f, 0.36f}, Paints::Teal.Shaded(0.85f)).Move({-0.4f, 0.27f, 0.1f}))
        .Add(Standing({0.7f, 0.06f, 0.16f}, Paints::Plank.Shaded(1.3f)).Rotate({0, 12, 0}).Move({-0.3f, 0.92f, 0.4f}));
    return Prop().Near(bench).Detail(details);
}

Prop Desk() {
    // `DeskHeight` is the underside of the top here, so the writing surface is at 0.81. Things on
    // the desk are placed at `DeskHeight` + 0.05 for that reason.
    Shape desk = AgainstWall({0.42f, DeskHeight, 0.66f}, Oak.Shaded(0.85f)).Move({0.5f, 0, 0}).Mirror();
    // The turn by -90 degrees takes the back of the chair from +x to +z, so whoever sits there
    // faces the wall.
    desk.Add(AgainstWall({1.5f, 0.05f, 0.72f}, Oak.Shaded(1.1f)).Move({0, DeskHeight, 0}))
        .Add(Chair(Oak).Rotate({0, -90, 0}).Move({0, 0, 0.85f}));
    Shape details = Plate({0.33f, 0.1f}, {0.67f, 0.34f}, 0.67f, Oak).Repeat(2, {0, 0.3f, 0}).Mirror();
    details.Add(AgainstWall({0.36f, 0.14f, 0.3f}, Paints::Iron).Move({-0.05f, DeskHeight + 0.05f, 0.2f}))
        .Add(Mat({0.24f, 0.2f}, {0.46f, 0.5f}, DeskHeight + 0.06f, Linen))
        .Add(Bar({-0.55f, DeskHeight, 0.2f}, {-0.55f, DeskHeight + 0.34f, 0.2f}, 0.025f, Paints::Iron))
        .Add(Lathe({{0.14f, DeskHeight + 0.3f}, {0.05f, DeskHeight + 0.42f}}, 6)
                 .Paint(Color::Hex(0x3E6A54))
                 .Move({-0.55f, 0, 0.2f}));
    return Prop().Near(desk).Detail(details);
}

Prop Cabinets() {
    const Color steel = Color::Hex(0x7C8A84);
    // Moving the first cabinet by one pitch to the left before repeating it centres the three, at
    // -0.51, 0 and 0.51. They are 0.5 wide, which leaves 1 cm between them.
    Shape cabinets = AgainstWall({0.5f, 1.3f, 0.6f}, steel.Shaded(0.9f)).Move({-0.51f, 0, 0}).Repeat(3, {0.51f, 0, 0});
    Shape details = Plate({-0.73f, 0.06f}, {-0.29f, 0.34f}, 0.61f, steel.Shaded(1.1f));
    details.Add(Plate({-0.59f, 0.22f}, {-0.43f, 0.25f}, 0.62f, Paints::Iron));
    // One drawer with its handle, at the bottom left, is repeated four times upward and then three
    // times across, which gives 12. The steps have to match the pitch and height of the cabinets:
    // the top drawer ends at 0.34 + 3 * 0.31 = 1.27, below 1.3.
    return Prop().Near(cabinets).Detail(details.Repeat(4, {0, 0.31f, 0}).Repeat(3, {0.51f, 0, 0}));
}

Prop Timbers(int seed) {
    return Prop().Near(Row(5, 0.9f, [&](int board) {
        const float height = Vary(seed, board, 1.7f, 2.3f);
        const Vec2 section(2 * Vary(board, seed, 0.06f, 0.1f), 0.03f);
        // The boards lean: the foot is 0.405 from the wall and the upper end 0.05. These distances
        // are the same for all of them, so a shorter board leans more.
        return Beam({0, 0, 0.405f}, {0, height, 0.05f}, section)
            .Paint(Paints::Plank.Shaded(Vary(seed + 1, board, 0.8f, 1.25f)));
    }));
}

Prop Loom(int seed) {
    // The height up to which the carpet is woven. Bare threads go on from there to 1.9, 1 cm
    // further back. The highest straw band ends at 1.1, so a lower value than that would leave the
    // pattern on the threads.
    constexpr float Done = 1.15f;  // m
    const Color ground = CarpetColor(seed);
    Shape loom = AgainstWall({0.11f, 2, 0.14f}, Oak).Move({0.85f, 0, 0.2f}).Mirror();
    loom.Add(Ledge(1.8f, 0.42f, 0.14f, Oak).Repeat(2, {0, 1.5f, 0}).Move({0, 0, 0.2f}))
        .Add(InCloth(Plate({-0.7f, 0.4f}, {0.7f, Done}, 0.29f, ground)))
        .Add(InCloth(Plate({-0.7f, Done}, {0.7f, 1.9f}, 0.28f, Linen.Shaded(0.9f))));
    Shape details = Plate({-0.64f, 0.5f}, {0.64f, 0.58f}, 0.3f, Paints::Straw).Repeat(3, {0, 0.26f, 0});
    details
        .Add(Plate(Vec2(-0.09f), Vec2(0.09f), 0.31f, Linen)
                 .Rotate({0, 0, 45})
                 .Move({-0.42f, 0.675f, 0})
                 .Repeat(3, {0.42f, 0, 0}))
        .Add(Standing({0.9f, 0.05f, 0.3f}, Oak).Move({0, 0.38f, 0.6f}))
        .Add(Standing({0.06f, 0.38f, 0.26f}, Oak.Shaded(0.8f)).Move({0.36f, 0, 0.6f}).Mirror());
    return Prop().Near(loom).Detail(details);
}

Prop Stores(int seed) {
    Shape stores = AgainstWall({0.75f, 0.6f, 0.6f}, Paints::Plank).Move({-0.45f, 0, 0.04f});
    stores
        .Add(AgainstWall({0.6f, 0.42f, 0.5f}, Paints::Plank.Shaded(1.2f)).Rotate({0, 9, 0}).Move({-0.5f, 0.6f, 0.06f}))
        .Add(Keg(Oak.Shaded(0.9f)).Move({0.35f, 0, 0.32f}));
    Shape details = Plate({-0.82f, 0.12f}, {-0.08f, 0.17f}, 0.65f, Paints::Timber).Repeat(2, {0, 0.3f, 0});
    details.Add(Sack(0.64f, Lerp(FadedCloth(seed), Paints::Khaki, 0.8f)).Move({0.88f, 0, 0.32f}));
    return Prop().Near(stores).Detail(details);
}

// The piece isn't centred. The bed reaches from x = -0.95 to 0.95, but the locker at its foot goes
// on to -1.53, so it needs more room on the left. The pillow is at the other end.
Prop FieldBed() {
    Shape bed = InCloth(Ledge(1.9f, 0.4f, 0.74f, Paints::Olive));
    bed.Add(Bar({0.8f, 0, 0.68f}, {0.8f, 0.4f, 0.68f}, 0.06f, Paints::Iron).Mirror())
        .Add(AgainstWall({0.5f, 0.36f, 0.5f}, Paints::Olive.Shaded(0.8f)).Move({-1.28f, 0, 0.1f}));
    Shape details = Drape({1.2f, 0.74f}, 0.41f, 0.17f, Color::Hex(0x7C7A66), 5).Move({-0.3f, 0, 0});
    details
        .Add(InCloth(AgainstWall({0.4f, 0.13f, 0.5f}, Linen.Shaded(0.95f)).Taper(Along::Y, Vec3(0.8f)))
                 .Move({0.68f, 0.4f, 0.1f}))
        .Add(Plate({-1.45f, 0.14f}, {-1.11f, 0.22f}, 0.61f, Paints::Yellow.Shaded(0.8f)))
        .Add(Plate({-1.53f, 0.29f}, {-1.03f, 0.32f}, 0.61f, Paints::Olive.Shaded(0.5f)));
    // The soldier's boots.
    const Shape boot = Standing({0.11f, 0.1f, 0.3f}, Paints::Soot).Taper(Along::Y, {0.8f, 1, 0.5f});
    details.Add(Shape(boot).Move({0.35f, 0, 0.62f})).Add(Shape(boot).Rotate({0, 14, 0}).Move({0.52f, 0, 0.6f}));
    return Prop().Near(bed).Detail(details);
}

Prop CommandPost() {
    const Color box = Paints::Olive.Shaded(0.95f);
    Shape post = AgainstWall({0.6f, 0.36f, 0.52f}, box).Repeat(2, {0, 0.365f, 0});
    // The copy of the stack is complete before it is added to the original, and then both move
    // left, so the stacks stand at -0.41 and 0.41. This has to happen before the table top is
    // added, or that would be copied and moved too.
    post.Add(Shape(post).Paint(box.Shaded(0.88f)).Move({0.82f, 0, 0.03f})).Move({-0.41f, 0, 0});
    // The boxes end at 0.365 + 0.36 = 0.725 and the table top begins at 0.73. Its upper side is at
    // `DeskHeight` + 0.02 = 0.78, which differs from both `Desk` and `DiningTable`.
    post.Add(AgainstWall({1.56f, 0.05f, 0.62f}, Paints::Plank.Shaded(1.15f)).Move({0, DeskHeight - 0.03f, 0}))
        .Add(AgainstWall({0.55f, 0.34f, 0.34f}, Paints::Olive.Shaded(0.8f)).Move({-0.4f, DeskHeight + 0.02f, 0.05f}));
    // Lids, stencils and straps.
    Shape details = Plate({-0.3f, 0.27f}, {0.3f, 0.295f}, 0.53f, box.Shaded(0.5f))
                        .Add(Plate({-0.2f, 0.1f}, {0.06f, 0.19f}, 0.53f, Paints::Straw))
                        .Move({-0.41f, 0, 0})
                        .Repeat(2, {0, 0.365f, 0});
    // Uses the same offset as the second stack above, so the trimmings land on its boxes. It has
    // to come before the map and the things on the table are added, because it copies all that
    // `details` holds so far.
    details.Add(Shape(details).Move({0.82f, 0, 0.03f}));
    // The lower edge of the map is at 1.12, exactly where the box on the table ends: 0.78 + 0.34.
    // A higher table or box would cover part of the map.
    details.Add(WarMap())
        .Add(Plate({-0.62f, 0.98f}, {-0.4f, 1.07f}, 0.4f, Color::Hex(0x8FE08A)).UseMaterial(LampGlass))
        .Add(Plate({-0.34f, 0.88f}, {-0.2f, 1.02f}, 0.4f, Paints::Iron))
        .Add(Plate({-0.62f, 0.86f}, {-0.4f, 0.93f}, 0.4f, Paints::Iron.Shaded(1.4f)))
        .Add(Mat({-0.2f, -0.16f}, {0.2f, 0.16f}, 0, Linen).Rotate({0, 12, 0}).Move({0.3f, DeskHeight + 0.03f, 0.32f}))
        .Add(Lathe({{0.045f, 0}, {0.045f, 0.1f}}, 6).Paint(Paints::Chalk).Move({0.62f, DeskHeight + 0.02f, 0.3f}));
    return Prop().Near(post).Detail(details);
}

Prop Bedrolls() {
    const Color paint = Color::Hex(0x74705A);
    Shape trunk = AgainstWall({1.1f, 0.48f, 0.52f}, paint);
    // The roll is made upright and turned by 90 degrees, so that it points from the wall into the
    // room. Its middle is at 0.62 and its radius 0.15, so it sinks 1 cm into the trunk, which ends
    // at 0.48. The paint comes after the turn, because it finds the round end by its normal along
    // +z.
    const Shape roll = Lathe({{0.15f, 0}, {0.15f, 0.46f}}, 7)
                           .Rotate({90, 0, 0})
                           .Move({0, 0.62f, 0.02f})
                           .PaintFaces([](const Shape::Spot& spot) {
                               return Paints::Olive.Shaded(spot.normal.z > 0.9f ? 0.65f : 1.1f);
                           });
    for (const float x : {-0.33f, 0.0f, 0.34f}) {
        trunk.Add(Shape(roll).Move({x, 0, 0}));
    }
    Shape details = Plate({-0.55f, 0.34f}, {0.55f, 0.365f}, 0.53f, paint.Shaded(0.5f));
    details.Add(Plate({-0.4f, 0}, {-0.34f, 0.48f}, 0.532f, Paints::Timber).Mirror())
        .Add(Plate({-0.08f, 0.29f}, {0.08f, 0.41f}, 0.54f, Paints::Steel))
        .Add(Plate({-0.2f, 0.1f}, {0.2f, 0.2f}, 0.532f, Paints::Chalk.Shaded(0.8f)));
    return Prop().Near(trunk).Detail(details);
}

Prop Dresser(int seed) {
    const Color paint = Lerp(Oak, FadedCloth(seed), 0.3f).Shaded(0.95f);
    Shape dresser = AgainstWall({1.2f, 0.82f, 0.44f}, paint);
    dresser.Add(AgainstWall({1.26f, 0.04f, 0.48f}, Oak.Shaded(1.1f)).Move({0, 0.82f, 0}))
        .Add(InBoards(Plate({-0.58f, 0.86f}, {0.58f, 1.78f}, 0.02f, paint.Shaded(0.6f))))
        .Add(AgainstWall({0.04f, 0.92f, 0.2f}, paint).Move({0.58f, 0.86f, 0}).Mirror())
        .Add(Ledge(1.2f, 1.3f, 0.19f, paint))
        .Add(Ledge(1.28f, 1.82f, 0.24f, paint));
    // A door, a drawer and their handles are built for the right half, and the `Mirror` at the end
    // of the chain copies them to the left. The plates and jars have to be added after that, or
    // they would be doubled too.
    Shape details = Plate({0.04f, 0.08f}, {0.56f, 0.58f}, 0.45f, paint.Shaded(1.12f));
    details.Add(Plate({0.04f, 0.63f}, {0.56f, 0.78f}, 0.45f, paint.Shaded(1.12f)))
        .Add(Plate({0.27f, 0.69f}, {0.33f, 0.72f}, 0.46f, Paints::Iron))
        .Add(Plate({0.07f, 0.36f}, {0.1f, 0.42f}, 0.46f, Paints::Iron))
        .Mirror();
    for (int plate = 0; plate < 4; ++plate) {
        // The plates stand upright on the ledge at 1.3: their lowest point is 1.42 - 0.115 =
        // 1.305. They are 0.27 apart and 0.23 wide, so they don't touch.
        const Vec3 place{-0.4f + 0.27f * static_cast<float>(plate), 1.42f, 0.06f};
        const Color rim = plate % 2 ? FadedCloth(seed + 1) : Linen.Shaded(0.8f);
        details.Add(Disc(0.115f, rim).Move(place)).Add(Disc(0.08f, Linen).Move(place + Axis::Forward * 0.006f));
    }
    return Prop().Near(dresser).Detail(details.Add(Row(4, 1, [&](int jar) {
        // The jars stand on the worktop at 0.82 + 0.04 = 0.86. The tallest reaches 1.12 and stays
        // below the ledge, whose underside is at 1.26.
        return Jar(Vary(jar, seed, 0.15f, 0.26f), Lerp(FadedCloth(seed + jar), Linen, 0.4f)).Move({0, 0.86f, 0.2f});
    })));
}

Prop Washstand() {
    Shape stand = AgainstWall({0.04f, 0.76f, 0.04f}, Oak).Move({0.28f, 0, 0.36f}).Mirror();
    stand.Add(AgainstWall({0.62f, 0.05f, 0.42f}, Oak.Shaded(1.1f)).Move({0, 0.74f, 0}))
        .Add(AgainstWall({0.56f, 0.04f, 0.38f}, Oak.Shaded(0.9f)).Move({0, 0.22f, 0}));
    const Color enamel = Color::Hex(0xDDE0DA);
    // The flat face on top of the lathed bowl isn't removed but painted in another colour, so it
    // looks like water and the inside needs no shape of its own.
    Shape details = Lathe({{0.1f, 0}, {0.18f, 0.09f}}, 9).Smooth(80).PaintFaces([&](const Shape::Spot& spot) {
        return spot.normal.y > 0.9f ? Color::Hex(0x8FA0A2) : enamel;
    });
    // At this point `details` holds only the bowl, so the move affects nothing else. It puts the
    // bowl on the top of the stand, at 0.74 + 0.05 = 0.79.
    details.Move({0.06f, 0.79f, 0.21f})
        .Add(Jar(0.28f, enamel).Move({-0.18f, 0.79f, 0.14f}))
        .Add(Jar(0.3f, Paints::Steel).Move({0.08f, 0.26f, 0.2f}))
        .Add(Plate({-0.2f, 1.28f}, {0.2f, 1.82f}, 0.02f, Oak.Shaded(0.7f)))
        .Add(Plate({-0.16f, 1.32f}, {0.16f, 1.78f}, 0.026f, Color::Hex(0x9FB0B4)))
        .Add(Panel({{-0.16f, 1.5f, 0.03f}, {-0.16f, 1.7f, 0.03f}, {0.1f, 1.78f, 0.03f}, {0.16f, 1.74f, 0.03f}},
                   Axis::Forward, Color::Hex(0xCBD6D6)))
        .Add(InCloth(Plate({0.12f, 0.4f}, {0.3f, 0.73f}, 0.41f, Linen.Shaded(0.9f))));
    return Prop().Near(stand).Detail(details);
}

Prop Firewood() {
    // A dark block fills the space behind the logs, so the gaps between them look deep. Only the
    // round ends of the logs are modelled, in front of it.
    Shape wood = AgainstWall({0.92f, 0.5f, 0.34f}, Paints::Timber.Shaded(0.5f));
    wood.Add(AgainstWall({0.05f, 0.72f, 0.38f}, Oak.Shaded(0.8f)).Move({0.48f, 0, 0}).Mirror());
    Shape ends;
    int index = 0;
    for (int row = 0; row < 4; ++row) {
        // Even rows have 6 logs and odd rows 5, shifted by about half a log so that they lie in
        // the hollows of the row below. That makes 22 in all. `index` runs on across the rows, so
        // each log gets its own radius, shade and depth.
        for (int log = 0; log < 6 - row % 2; ++log, ++index) {
            const float x = -0.39f + 0.155f * static_cast<float>(log) + (row % 2 ? 0.08f : 0);
            ends.Add(Panel(Section(EllipseOutline(Vec2(Vary(index, 1, 0.064f, 0.078f)), 6), Along::Z, {}),
                           Axis::Forward, Color::Hex(0xB8935F).Shaded(Vary(index, 2, 0.7f, 1.1f)))
                         .Move({x, 0.075f + 0.138f * static_cast<float>(row), 0.35f + Vary(index, 3, 0, 0.03f)}));
        }
    }
    return Prop().Near(wood).Detail(ends);
}

Prop Washing() {
    // Both flat faces are removed, since the floor hides the bottom and the linen fills the
    // opening at the top.
    Shape basket = Lathe({{0.2f, 0}, {0.27f, 0.3f}, {0.25f, 0.31f}}, 9)
                       .RemoveFaces([](const Shape::Spot& spot) { return std::abs(spot.normal.y) > 0.9f; })
                       .Smooth(80)
                       .Paint(Paints::Straw.Shaded(0.8f));
    Shape linen = InCloth(Lathe({{0.25f, 0.27f}, {0.2f, 0.38f}, {0, 0.43f}}, 7)
                              .Roughen(0.02f, 0.1f, 4)
                              .Flat()
                              .Paint(Linen)
                              .Speckle(0.1f));
    // The basket is low enough to step over. Otherwise, a soldier who jumped into the corner behind it would have to
    // jump out again.
    return Prop().Near(basket.Add(linen).Scale({1, 0.84f, 1}).Move({0, 0, 0.3f}));
}

Prop BroomAndPail() {
    Shape things = Bar({-0.2f, 0.24f, 0.22f}, {-0.13f, 1.45f, 0.03f}, 0.03f, Paints::Plank);
    things.Add(Standing({0.26f, 0.26f, 0.07f}, Paints::Straw.Shaded(0.85f))
                   .Taper(Along::Y, {0.35f, 1, 0.7f})
                   .Rotate({-6, 0, 3})
                   .Move({-0.2f, 0, 0.24f}));
    things.Add(Lathe({{0.11f, 0}, {0.15f, 0.28f}}, 9)
                   .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; })
                   .Smooth(80)
                   .PaintFaces([](const Shape::Spot& spot) {
                       return spot.normal.y > 0.9f ? Paints::Soot : Paints::Steel.Shaded(1.15f);
                   })
                   .Move({0.16f, 0, 0.22f}));
    // Only the pail is solid, because soldiers could get caught on the broom.
    return Prop().Near(things).Collide({0.01f, 0, 0.07f}, {0.31f, 0.28f, 0.37f}, Surface::Metal);
}

// ---- What hangs on a wall.

Shape WallCarpet(int seed) {
    const Color ground = CarpetColor(seed);
    // The borders are whole plates laid on top of each other, each smaller and 8 mm further out
    // than the one below. What stays visible of a lower plate is the border.
    Shape carpet = Plate({-0.75f, 1.12f}, {0.75f, 2.1f}, 0.02f, ground);
    carpet.Add(Plate({-0.66f, 1.21f}, {0.66f, 2.01f}, 0.028f, Paints::Straw.Shaded(0.9f)))
        .Add(Plate({-0.6f, 1.27f}, {0.6f, 1.95f}, 0.036f, ground.Shaded(0.75f)));
    return carpet.Add(Plate(Vec2(-0.16f), Vec2(0.16f), 0.044f, Paints::Straw)
                          .Rotate({0, 0, 45})
                          .Move({-0.36f, 1.61f, 0})
                          .Repeat(3, {0.36f, 0, 0}));
}

Shape Pictures(Color land) {
    Shape pictures = Plate({-0.34f, 1.42f}, {0.34f, 1.9f}, 0.02f, Oak.Shaded(0.6f));
    pictures.Add(Plate({-0.28f, 1.48f}, {0.28f, 1.84f}, 0.03f, Color::Hex(0xB9C6CC)))
        .Add(Panel({{-0.28f, 1.48f, 0.04f}, {0.28f, 1.48f, 0.04f}, {0.28f, 1.58f, 0.04f}, {-0.28f, 1.7f, 0.04f}},
                   Axis::Forward, Lerp(land, Color::Hex(0x7C8A5A), 0.5f)));
    // Only the small picture with its frame is mirrored, which puts one on either side. The large
    // one in the middle has a sloping horizon and stays as it is.
    return pictures.Add(Plate({0.46f, 1.52f}, {0.7f, 1.82f}, 0.02f, Oak.Shaded(0.6f))
                            .Add(Plate({0.5f, 1.56f}, {0.66f, 1.78f}, 0.03f, Linen.Shaded(0.85f)))
                            .Mirror());
}

Shape Shelf(int seed) {
    Shape shelf = Ledge(0.95f, 1.5f, 0.2f, Oak).Repeat(2, {0, 0.36f, 0});
    // The brackets reach up to 1.46, the underside of the lower board. A triangle has no
    // thickness, so it needs both sides to be visible from the left and from the right.
    shelf.Add(
        Panel({{0.36f, 1.32f, 0.01f}, {0.36f, 1.46f, 0.01f}, {0.36f, 1.46f, 0.17f}}, Axis::Right, Oak.Shaded(0.7f))
            .TwoSided()
            .Mirror());
    const auto things = [&](int row) {
        return Row(6, 0.86f, [&](int thing) {
            // Kind 0 is a jar, 1 a wide box, and the rest are narrow things. With seed 0, the
            // lower board shows 0, 1, 2, 3, 0, 1 and the upper one 2, 3, 0, 1, 2, 3. A negative
            // remainder, from a negative seed, counts as narrow.
            const int kind = (seed + 2 * row + thing) % 4;
            const Color paint = Lerp(FadedCloth(seed + row + thing), Paints::Khaki, 0.4f);
            if (kind == 0) {
                return Jar(Vary(seed, thing, 0.16f, 0.24f), Lerp(paint, Linen, 0.4f)).Move({0, 0, 0.1f});
            }
            return AgainstWall({kind == 1 ? 0.13f : 0.05f, Vary(row, thing, 0.12f, 0.24f), 0.15f},
                               kind == 1 ? paint.Shaded(0.9f) : paint.Shaded(0.7f));
        });
    };
    return shelf.Add(things(0).Move({0, 1.5f, 0})).Add(things(1).Move({0, 1.86f, 0}));
}

Shape ClockAndCalendar(int seed) {
    Shape clock = Disc(0.16f, Oak.Shaded(0.6f)).Move({-0.2f, 1.78f, 0.03f});
    clock.Add(Disc(0.13f, Linen).Move({-0.2f, 1.78f, 0.036f}))
        .Add(Plate({-0.206f, 1.78f}, {-0.194f, 1.88f}, 0.042f, Paints::Soot))
        .Add(Plate({-0.2f, 1.774f}, {-0.13f, 1.788f}, 0.042f, Paints::Soot));
    clock.Add(Plate({0.1f, 1.4f}, {0.38f, 1.82f}, 0.014f, Linen.Shaded(0.92f)))
        .Add(Plate({0.1f, 1.64f}, {0.38f, 1.82f}, 0.02f, FadedCloth(seed)));
    // The five lines end at 1.44 + 4 * 0.038 + 0.015, about 1.61, just below the coloured head of
    // the calendar at 1.64.
    return clock.Add(Plate({0.13f, 1.44f}, {0.35f, 1.455f}, 0.02f, Paints::Steel).Repeat(5, {0, 0.038f, 0}));
}

Shape UnitColors() {
    constexpr Color Field = Color::Hex(0x3E5A50);
    constexpr float Pitch = 0.22f;  // m between folds
    std::vector<Path> rows(3);
    for (int fold = 0; fold < 6; ++fold) {
        // The six points are centred by the 2.5 and reach from -0.55 to 0.55, so the rod, from
        // -0.6 to 0.6, sticks out 5 cm at both ends.
        const float x = Pitch * (static_cast<float>(fold) - 2.5f);
        const float out = fold % 2 ? 0.05f : 0.025f;
        rows[0].emplace_back(x, 1.24f - 0.3f * out, out + 0.02f);
        rows[1].emplace_back(x, 1.52f, out);
        rows[2].emplace_back(x, 1.96f, 0.03f);
    }
    Shape colors = Sheet(rows).Flat().PaintFaces([&](const Shape::Spot& spot) {
        // Faces are painted whole, so the stripe really ends at the middle row of points, at 1.52.
        // The 1.5 only has to lie between the middles of the lower and the upper faces.
        const Color band = spot.position.y < 1.5f ? Paints::Straw : Field;
        // Faces that turn toward +x are darker, which makes the folds visible. The folds are
        // shallow, so the threshold is low.
        return band.Shaded(spot.normal.x > 0.02f ? 0.8f : 1);
    });
    colors.Add(Bar({-0.6f, 1.97f, 0.04f}, {0.6f, 1.97f, 0.04f}, 0.03f, Oak));
    Shape roster = Plate({0.72f, 1.32f}, {1.14f, 1.88f}, 0.03f, Paints::Timber);
    for (const Vec2& sheet : {Vec2(0.76f, 1.62f), Vec2(0.95f, 1.6f), Vec2(0.77f, 1.37f), Vec2(0.96f, 1.39f)}) {
        roster.Add(Plate(sheet, sheet + Vec2(0.15f, 0.21f), 0.036f, Linen.Shaded(0.7f + 0.25f * sheet.x)));
    }
    return colors.Add(roster);
}

Shape Coats(const std::array<Color, 3>& cloths, int seed) {
    Shape coats = Plate({-0.6f, 1.7f}, {0.6f, 1.79f}, 0.03f, Oak);
    // The count of 3 has to agree with the size of `cloths`, which is indexed by coat. The coats
    // hang at x = -0.4, 0 and 0.4.
    return coats.Add(Row(3, 1.2f, [&](int coat) {
        const float hem = Vary(seed, coat, 0.84f, 1.08f);
        const Color cloth = cloths[coat].Shaded(0.85f);
        constexpr int Folds = 4;
        std::vector<Path> rows(4);
        for (int fold = 0; fold <= Folds; ++fold) {
            // `side` goes from -1 to 1 across the coat. Its square lowers the shoulders toward the
            // edges, from 1.6 in the middle to 1.54, while the factors before it give the width at
            // the hem, waist, shoulders and collar.
            const float side = 2 * static_cast<float>(fold) / Folds - 1;
            const float out = fold % 2 ? 0.045f : 0.01f;
            rows[0].emplace_back(0.19f * side, hem + 0.4f * out, 0.09f + out);
            rows[1].emplace_back(0.14f * side, 1.3f, 0.09f + out);
            rows[2].emplace_back(0.16f * side, 1.6f - 0.06f * side * side, 0.07f + out);
            rows[3].emplace_back(0.05f * side, 1.72f, 0.06f);
        }
        Shape garment = Sheet(rows).Flat().PaintFaces([&](const Shape::Spot& spot) {
            // Two shades are multiplied: one for the folds, and one that darkens the coat toward
            // the floor, from about 1 at the collar to 0.88 at a height of 1 m.
            return cloth.Shaded((spot.normal.x > 0.05f ? 0.78f : 1) * (0.7f + 0.18f * spot.position.y));
        });
        // A sleeve hangs down on either side, and the collar stands up.
        garment
            .Add(Panel({{0.1f, 1.6f, 0.13f}, {0.17f, 1.55f, 0.12f}, {0.23f, 1.08f, 0.1f}, {0.13f, 1.07f, 0.14f}},
                       Axis::Forward, cloth.Shaded(0.82f))
                     .Mirror())
            .Add(Panel({{-0.05f, 1.74f, 0.1f}, {0.05f, 1.74f, 0.1f}, {0, 1.6f, 0.13f}}, Axis::Forward,
                       cloth.Shaded(0.55f)));
        return InCloth(garment);
    }));
}

Shape Coats(int seed) {
    return Coats({FadedCloth(seed), FadedCloth(seed + 2), FadedCloth(seed + 4)}, seed);
}

}  // namespace Content::Maps
