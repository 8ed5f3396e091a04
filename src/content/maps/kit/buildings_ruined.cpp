/*
 * Builds a roofless house from four broken walls that meet in pairs at two opposite corners. The
 * constructor of Stump fixes a wall's shape once, as a row of columns and a line where the plaster
 * ends. The solid wall, its collision boxes, its paint and its loose bricks are all derived from
 * these two lists, so they must be filled before anything is built. Ruin places the four stumps
 * and adds debris, a boarded window and a fallen rafter, whose positions are tuned to the lengths
 * and heights of the stumps.
 */
#include "content/maps/kit/buildings.h"
#include "content/maps/kit/village.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

// Walls are centred on their own z = 0, so their faces lie at 0.225 m on either side. The layers
// of paint and bricks are offset from there.
constexpr float Thickness = 0.45f;  // m
constexpr float Foundation = -0.6f;

struct Masonry {
    Color plaster;
    Color bricks;
};

/// The remains of a wall, high at the origin and lower toward -x. The top descends in steps, because vehicles would
/// climb a slope and tip over. The plaster has fallen off along this broken top.
class Stump {
public:
    /// `corner` is how far the wall extends beyond the origin, to meet the next wall (m). `number` gives each stump of
    /// a ruin its own shape.
    Stump(float length, float height, float corner, const Masonry& masonry, int ruin, int number)
        : length(length), corner(corner), masonry(masonry), seed(ruin * 10 + number) {
        // Each stump takes five steps of the ruin's random numbers (number * 5 + 0 to 4), so no
        // two stumps of a ruin share a height.
        const auto level = [&](int step, float share) {
            return height * share * Vary(ruin, number * 5 + step, 0.85f, 1.1f);
        };
        // Sorting the two random heights makes the column at the corner the higher one. The shares
        // of the lower columns lie far enough apart to keep the descent despite the variation: 0.6
        // * 0.85 = 0.51 is still above 0.45 * 1.1 = 0.495.
        const auto [second, first] = std::minmax({level(0, 1), level(1, 1)});
        columns = {{0.2f, first}, {0.36f, second - 0.1f}, {0.7f, level(3, 0.6f)}, {1, level(4, 0.45f)}};
        if (length > LeastPatched) {
            // A long wall gets one more step between 0.36 and 0.7 of its length. Before the
            // insertion, columns[2] is the column that ends at 0.7, and the new one must stay at
            // least 0.1 m above it.
            columns.insert(columns.begin() + 2, {0.54f, std::max(level(2, 0.68f), columns[2].top + 0.1f)});
        }
        // There is one more plaster height than there are columns, because the heights belong to
        // the edges. Each is taken from the lower of the two adjoining tops, so the plaster ends
        // below both of them. At the two ends, the only adjoining column counts twice.
        for (std::size_t index = 0; index <= columns.size(); ++index) {
            const float before = columns[index == 0 ? 0 : index - 1].top;
            const float after = columns[std::min(index, columns.size() - 1)].top;
            plaster.push_back(std::min(before, after) - Vary(seed, static_cast<int>(index) + 10, 0.18f, 0.45f));
        }
    }

    Prop Build() const {
        Prop stump;
        Outline outline{{corner, Foundation}};
        for (std::size_t index = 0; index < columns.size(); ++index) {
            const float start = StartOf(index);
            const float end = EndOf(index);
            const float top = columns[index].top;
            outline.insert(outline.end(), {{start, top}, {end, top}});
            // One upright box for each column keeps the collision in steps as well. As the wall
            // runs toward -x, `end` is the smaller x and belongs in the first corner.
            stump.Collide({end, Foundation, -Thickness / 2}, {start, top, Thickness / 2}, Surface::Concrete);
        }
        outline.emplace_back(-length, Foundation);
        stump.Far(Extrude(outline, Along::Z, Thickness)
                      .PaintFaces([&](const Shape::Spot& spot) {
                          // Broken faces are those that look neither forward nor backward, except
                          // the end at the corner, which stays plastered because it meets the next
                          // wall.
                          const bool isBroken = std::abs(spot.normal.z) < 0.9f && spot.position.x < corner - 0.01f;
                          return isBroken ? masonry.bricks.Shaded(1.08f) : masonry.plaster;
                      })
                      .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < -0.9f; }));
        return stump.Trim(Wear().Mirror(Along::Z)).Add(Bricks());
    }

    /// The rubble that has fallen from the wall's low end.
    Shape Debris() const {
        // A low cone with six sides, roughened and painted in a mixture of both colors.
        Shape heap = Lathe({{0.75f, -0.05f}, {0, 0.24f}}, 6)
                         .Flat()
                         .Roughen(0.08f, 0.4f, seed)
                         .Paint(Lerp(masonry.plaster, masonry.bricks, 0.6f).Shaded(0.9f));
        // The bricks are first moved away from the centre and then turned around it by 0, 130 and
        // 260 degrees, so they lie spread around the heap.
        for (int brick = 0; brick < 3; ++brick) {
            heap.Add(Standing(Vec3(0.36f, 0.15f, 0.2f), masonry.bricks.Shaded(Vary(seed, brick + 30, 0.9f, 1.25f)))
                         .Rotate({Vary(seed, brick, -20, 20), Vary(seed, brick + 5, 0, 180), 0})
                         .Move({Vary(seed, brick + 7, 0.25f, 0.8f), 0.02f, 0})
                         .Rotate({0, 130.0f * static_cast<float>(brick), 0}));
        }
        return heap.Move({-0.85f * length, 0, Thickness / 2 + 0.15f});
    }

private:
    /// An upright part of the wall, below one step of its broken top.
    struct Column {
        float end;  ///< distance from the origin to the column's far side, as a share of the wall's length
        float top;  ///< m
    };

    // Columns touch each other: each begins where the previous one ends, and the first begins at
    // the corner, beyond the origin.
    float StartOf(std::size_t column) const { return column == 0 ? corner : EndOf(column - 1); }
    float EndOf(std::size_t column) const { return -length * columns[column].end; }

    /// The dirt along the wall's foot, and the bricks that show where the plaster has fallen off.
    Shape Wear() const {
        // 1.5 cm in front of the wall's face, to keep this layer from z-fighting with it.
        constexpr float Depth = Thickness / 2 + 0.015f;
        constexpr float DirtHeight = 0.55f;
        const Color dirt = Lerp(masonry.plaster, masonry.bricks, 0.5f).Shaded(0.78f);
        Shape wear =
            Panel({{corner, 0, Depth}, {-length, 0, Depth}, {-length, DirtHeight, Depth}, {corner, DirtHeight, Depth}},
                  Axis::Forward, masonry.plaster.Shaded(1.02f));
        // Only the lower corners become dirty, so the color fades upward to that of the plaster.
        // This must come before the bricks are added, or it would repaint their low corners too.
        wear.PaintCorners([&](const Shape::Spot& spot) { return spot.position.y < 0.1f ? dirt : spot.color; });
        for (std::size_t index = 0; index < columns.size(); ++index) {
            const float start = StartOf(index);
            const float end = EndOf(index);
            // The lower edge follows the plaster line from one edge of the column to the other, so
            // neighboring panels meet without a jump.
            wear.Add(Panel({{start, plaster[index], Depth},
                            {start, columns[index].top, Depth},
                            {end, columns[index].top, Depth},
                            {end, plaster[index + 1], Depth}},
                           Axis::Forward, masonry.bricks));
        }
        if (length > LeastPatched) {
            constexpr Vec2 Brick{0.4f, 0.165f};
            // The patch starts at 0.62 m or higher, above the strip of dirt, which ends at 0.55 m
            // and lies at the same depth.
            const Vec2 patch(-0.6f * length, Vary(seed, 9, 0.62f, 0.75f));
            int index = 0;
            // Places are counted in bricks and rows. The fractions shift the rows against each
            // other, as in a real bond.
            for (const Vec2& place : {Vec2(0.2f, 0), {0, 1}, {1.05f, 1}, {0.5f, 2}, {1.5f, 2}}) {
                const Vec2 low = patch + place * (Brick + Joint);
                wear.Add(Plate(low, low + Brick, Depth, masonry.bricks.Shaded(Vary(seed, ++index, 0.88f, 1.1f))));
            }
        }
        return wear;
    }

    /// Single bricks where the plaster is gone.
    Prop Bricks() const {
        constexpr float Length = 0.46f;
        // Even and odd courses are kept apart, because they go to different ranges at the end.
        std::array<Shape, 2> bricks;
        int seedOfBrick = 40;
        for (std::size_t index = 0; index < columns.size(); ++index) {
            const auto plasterAt = [&](float x) {
                return Lerp(plaster[index], plaster[index + 1], InverseLerp(StartOf(index), EndOf(index), x));
            };
            const float lowest = std::min(plaster[index], plaster[index + 1]);
            int row = 0;
            // Courses are laid downward from the column's top, until one would reach below the
            // lowest plaster of this column.
            for (float top = columns[index].top - Joint; top - CourseHeight > lowest; top -= CourseHeight, ++row) {
                // Odd rows begin half a brick earlier. The bricks that stick out of the column are
                // cut to its edges below.
                for (float x = EndOf(index) - (row % 2 ? Length / 2 : 0); x < StartOf(index); x += Length + Joint) {
                    const float left = std::max(x, EndOf(index));
                    const float right = std::min(x + Length, StartOf(index));
                    const bool isBare = top - CourseHeight > plasterAt((left + right) / 2) - Joint;
                    // Slivers up to 0.1 m wide are left out, and so is a share of the other
                    // bricks, for gaps. The seed advances only for bricks that pass the first two
                    // tests.
                    if (isBare && right - left > 0.1f && Vary(seed, ++seedOfBrick, 0, 1) < 0.75f) {
                        // At 0.25 m from the wall's middle, the bricks stand 1 cm in front of the
                        // brick-colored panels of Wear.
                        bricks[row % 2].Add(Plate({left, top - CourseHeight + Joint}, {right, top},
                                                  Thickness / 2 + 0.025f,
                                                  masonry.bricks.Shaded(Vary(seed, seedOfBrick + 300, 0.82f, 1.2f))));
                    }
                }
            }
        }
        return Prop().Near(bricks[0].Mirror(Along::Z)).Detail(bricks[1].Mirror(Along::Z));
    }

    static constexpr float LeastPatched = 3.8f;  // m
    static constexpr float CourseHeight = 0.19f;
    static constexpr float Joint = 0.025f;

    float length;
    float corner;
    Masonry masonry;
    int seed;
    std::vector<Column> columns;
    std::vector<float> plaster;  ///< height of the plaster at both ends of the wall and between its columns (m)
};

/// A boarded window for both sides of a wall that is 3 m high.
Shape BoardedWindow(const Masonry& masonry) {
    constexpr float Depth = Thickness / 2;
    const auto board = [](Vec2 from, Vec2 to, Color color) {
        constexpr Vec2 Width{0, 0.2f};
        constexpr float Front = Depth + 0.045f;
        return Panel({{from, Front}, {to, Front}, {to + Width, Front}, {from + Width, Front}}, Axis::Forward, color);
    };
    // The opening is only painted: a dark plate in front of the wall, with the boards another 1.5
    // cm in front of it.
    Shape window = Plate({-0.45f, 1.1f}, {0.45f, 2.1f}, Depth + 0.03f, masonry.bricks.Shaded(0.3f));
    window.Add(board({-0.62f, 2.08f}, {0.62f, 2.08f}, Paints::Timber))
        .Add(board({-0.55f, 1.2f}, {0.57f, 1.34f}, Paints::Plank.Shaded(0.9f)))
        .Add(board({-0.58f, 1.72f}, {0.53f, 1.6f}, Paints::Plank));
    return window.Mirror(Along::Z);
}

}  // namespace

Prop Ruin(Color color, int seed) {
    constexpr float Corner = Thickness / 2;
    const Masonry masonry{Lerp(color, Paints::Chalk, 0.15f), Lerp(color, Paints::Brick, 0.3f).Shaded(0.85f)};
    // Where two walls meet, the second one reaches 3.2 + 0.025 = 3.225 m, which is exactly the
    // outer face of the first (3 + 0.225). The first ends 5 mm short of the second one's outer
    // face, so that the two surfaces do not coincide.
    const Stump left(3, 2.6f, Corner - 0.005f, masonry, seed, 0);
    const Stump right(4, 3, 0.025f, masonry, seed, 1);
    const Stump back(5.5f, 3.4f, Corner - 0.005f, masonry, seed, 2);
    const Stump side(3.6f, 3.2f, 0.025f, masonry, seed, 3);
    Prop ruin;
    ruin.Add(left.Build(), {4, 0, 3}).Add(right.Build().Near(right.Debris()), {4, 0, 3.2f}, -90);
    ruin.Add(back.Build().Near(back.Debris()), {-4, 0, -3}, 180).Add(side.Build(), {-4, 0, -3.2f}, 90);
    // The window sits on the back wall, 1.05 m from its corner, and spans its two highest columns.
    // The lower of these is at least 3.4 * 0.85 - 0.1 = 2.79 m high, well above the top board.
    ruin.Add(StoneWall(2.6f, color), {-2.6f, 0, 3}).Trim(BoardedWindow(masonry).Move({-2.95f, 0, -3}));
    // A charred rafter.
    return ruin.Middle(
        Beam({-3.6f, 2.75f, -2.66f}, {-0.75f, 0.05f, -2.5f}, Vec2(0.2f)).PaintCorners([](const Shape::Spot& spot) {
            // Only the raised end is sooty. The foot keeps the color of fresh planks, and the beam
            // fades between the two.
            return spot.position.y > 1 ? Lerp(Paints::Timber, Paints::Soot, 0.4f) : Paints::Plank;
        }));
}

}  // namespace Content::Maps
