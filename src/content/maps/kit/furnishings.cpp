#include "content/maps/kit/furnishings.h"

#include "content/maps/kit/clutter.h"
#include "content/maps/kit/furniture.h"
#include "content/maps/kit/interior.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

/// A lamp on a chain, whose light covers the floor within `reach` m after dark.
Prop HangingLamp(float ceiling, float reach) {
    constexpr float Foot = 2.32f;  // m, above any head
    constexpr float OverRugs = 0.036f;
    const Shape pool = Lathe({{reach, OverRugs}, {0, OverRugs + 0.001f}}, 12)
                           .RemoveFaces([](const Shape::Spot& spot) { return spot.normal.y < 0; })
                           .PaintCorners([&](const Shape::Spot& spot) {
                               const bool isMiddle = std::abs(spot.position.x) + std::abs(spot.position.z) < 0.1f;
                               return Color::Hex(0xFFC78C, isMiddle ? 0.4f : 0);
                           });
    return Prop()
        .Show(Range::Pool, pool)
        .Near(Lathe({{0.27f, Foot}, {0.2f, Foot + 0.1f}, {0.05f, Foot + 0.16f}}, 9)
                  .RemoveFaces([](const Shape::Spot& spot) { return std::abs(spot.normal.y) > 0.97f; })
                  .Paint(Color::Hex(0x3F5E54)))
        .Near(Lathe({{0.26f, Foot + 0.002f}, {0.05f, Foot + 0.14f}}, 9)
                  .RemoveFaces([](const Shape::Spot& spot) { return std::abs(spot.normal.y) > 0.97f; })
                  .TurnInsideOut()
                  .Paint(Color::Hex(0xF4EFE0)))
        .Near(Lathe({{0, Foot - 0.03f}, {0.05f, Foot - 0.01f}, {0.055f, Foot + 0.04f}, {0.025f, Foot + 0.12f}}, 7)
                  .Smooth(80)
                  .Paint(Paints::Lamplight)
                  .UseMaterial(LampGlass))
        .Show(Range::Wire, Wire({0, Foot + 0.16f, 0}, {0, ceiling, 0}, 0.015f, Paints::Iron));
}

/// A worn rug for the middle of the room.
Prop Rug(Vec2 size, int seed) {
    const Vec2 half = size / 2.0f;
    const Color field = Lerp(FadedCloth(seed), Color::Hex(0x7A5A4A), 0.45f);
    const Color border = Lerp(FadedCloth(seed + 2), Color::Hex(0x8A7460), 0.5f);
    const Color light = Lerp(border, Linen, 0.45f);
    Shape pattern = Mat(0.1f - half, half - 0.1f, 0.0195f, light.Shaded(0.85f));
    pattern.Add(Mat(0.13f - half, half - 0.13f, 0.022f, border.Shaded(0.7f)))
        .Add(Mat(0.24f - half, half - 0.24f, 0.0245f, field));
    const auto diamonds = [&](float size, float height, Color color) {
        return Mat(Vec2(-size), Vec2(size), height, color)
            .Rotate({0, 45, 0})
            .Move({-half.x * 0.54f, 0, 0})
            .Repeat(3, {half.x * 0.54f, 0, 0});
    };
    pattern.Add(diamonds(0.23f, 0.027f, border.Shaded(0.8f)))
        .Add(diamonds(0.17f, 0.0295f, light))
        .Add(diamonds(0.09f, 0.032f, field.Shaded(0.7f)))
        .Add(Mat({half.x, -half.y}, {half.x + 0.06f, half.y}, 0.017f, light).Mirror());
    return Prop().Near(InCloth(Mat(-half, half, 0.017f, border))).Detail(InCloth(pattern));
}

/// Adds the shade that a table and its chairs cast on the rug below.
Prop ShadeBelow(Prop table) {
    constexpr float OnRugs = 0.034f;  // m
    constexpr float Darker = 1.3f;    // factor on the shade's alpha: shade under a lamp is darker than beside a wall
    AddContactShades(table, OnRugs - FootShadeLift);
    table.At(Range::Stain).PaintCorners([&](const Shape::Spot& spot) {
        return spot.color.WithAlpha(Darker * spot.color.a);
    });
    return table;
}

/// Black faces that hide the lamp's light on the rug below a table after dark.
Shape LampShadeBelow(const Prop& shadedTable) {
    constexpr float Clear = 0.6f;        // alpha at which black faces hide no light
    constexpr float OverLight = 0.005f;  // m above the shade
    return Shape(shadedTable.At(Range::Stain)).Move({0, OverLight, 0}).PaintCorners([](const Shape::Spot& spot) {
        return Colors::Black.WithAlpha(spot.color.a > 0 ? 0.73f : Clear);
    });
}

/// The soft shade of a piece of furniture on the floor. The wall behind it gets none, because the shade would still
/// show there at distances at which the furniture is not drawn.
Shape ContactShade(const Prop& piece) {
    constexpr float Reach = 0.3f;  // m
    constexpr float OnFloor = 0.014f;
    constexpr float Waist = 1;
    constexpr Color Dark = Color::Hex(0x1C140C, 0.42f);
    Bounds foot;
    for (const Shape::Point& point : piece.At(Range::Near).points) {
        if (point.position.y < Waist) {
            foot.Add(point.position);
        }
    }
    const Rect inner{{foot.min.x, 0}, {foot.max.x, foot.max.z}};
    return SoftMat(inner, {{inner.min.x - Reach, 0}, inner.max + Reach}, OnFloor, Dark);
}

// ---- Laying them out.

/// Finds places for furniture along the walls of a room.
class Arrangement {
public:
    Arrangement(const Room& room, bool isMirrored)
        : isMirrored(isMirrored), half(room.size / 2.0f - room.finish.thickness) {
        for (const auto& [side, openings] : {std::pair(Side::Front, &room.front),
                                             {Side::Right, &room.right},
                                             {Side::Back, &room.back},
                                             {Side::Left, &room.left}}) {
            for (const Opening& opening : *openings) {
                const float reach = opening.width / 2;
                if (opening.bottom == 0) {
                    below.push_back(Footprint(side, opening.at, reach + WayBesideDoor, WayBehindDoor));
                } else if (side == Side::Front) {
                    below.push_back(Footprint(side, opening.at, reach, WayBehindDoor));  // for a soldier who shoots
                }
                above.push_back(Footprint(side, opening.at, reach + Curtain, 0.1f));
            }
        }
    }

    enum class Side { Front, Right, Back, Left };  ///< Each turned 90 degrees from the one before.

    /// Sets a piece against the wall `first`, or the next one with room for it. If there is none, the piece is left
    /// out.
    void Put(const Prop& piece, Side first) {
        constexpr float Step = 0.1f;  // m
        Bounds bounds;
        for (const Range range : {Range::Near, Range::Detail}) {
            bounds.Add(piece.At(range).ComputeBounds());
        }
        const bool isLow = bounds.min.y < LowestSill;
        const bool isHigh = bounds.max.y > LowestSill;
        const float reach = bounds.Size().x / 2 + Gap;
        for (const Side side : Walls[static_cast<int>(first)]) {
            const float end = (IsLong(side) ? half.x : half.y) - reach;
            for (float step = -end; step <= end; step += Step) {
                const float at = isMirrored ? -step : step;
                const Rect place = Footprint(side, at, reach, bounds.max.z);
                if ((isLow && Overlaps(below, place)) || (isHigh && Overlaps(above, place))) {
                    continue;
                }
                if (isLow) {
                    below.push_back(place);
                }
                if (isHigh) {
                    above.push_back(place);
                }
                const Vec3 foot = Turn(side) * Vec3(at + bounds.Center().x, 0, IsLong(side) ? half.y : half.x);
                const Pose pose{foot, Turn(side) * Euler(0, 180, 0)};
                things.Add(piece, pose);
                Fill(piece, pose);
                return;
            }
        }
    }

    /// Sets a piece behind the middle of the room, if one can walk around it. The front stays free for those who come
    /// in.
    bool PutAmid(const Prop& piece) {
        constexpr float Way = 0.55f;     // m, on all sides
        constexpr float Behind = 0.55f;  // m, the middle
        constexpr float DeepestAtWall = 0.7f;
        const Bounds bounds = piece.At(Range::Near).ComputeBounds();
        const float depth = bounds.max.z;
        if (half.y < Behind + depth + Way + DeepestAtWall) {
            return false;
        }
        for (const float x : {0.0f, -0.9f, 0.9f, -1.8f, 1.8f}) {
            const Rect place{{x + bounds.min.x - Way, -Behind - depth - Way}, {x + bounds.max.x + Way, -Behind}};
            if (!Overlaps(below, place)) {
                below.push_back(place);
                const Prop shaded = ShadeBelow(piece);
                things.Add(shaded, {x, 0, -Behind - depth});
                lampShade = LampShadeBelow(shaded).Move({x, 0, -Behind - depth});
                middle = {x, -Behind - depth / 2};
                return true;
            }
        }
        return false;
    }

    void Hang(const Shape& piece, Side first) { Put(Prop().Detail(piece), first); }

    Prop things;
    Vec2 middle{0};  ///< The middle of the piece that PutAmid has placed, or else of the room, as (x, z).
    /// Hides the lamp's light below the piece that PutAmid has placed. Add it after that light.
    Shape lampShade;

private:
    static constexpr float WayBesideDoor = 0.3f;  ///< m
    static constexpr float WayBehindDoor = 1.2f;
    static constexpr float Curtain = 0.25f;
    static constexpr float LowestSill = 1.05f;
    static constexpr float Gap = 0.05f;

    /// The order in which Put tries the walls, with one row for each value of `first`.
    static constexpr Side Walls[][4] = {{Side::Front, Side::Right, Side::Left, Side::Back},
                                        {Side::Right, Side::Back, Side::Left, Side::Front},
                                        {Side::Back, Side::Left, Side::Right, Side::Front},
                                        {Side::Left, Side::Right, Side::Back, Side::Front}};

    static bool IsLong(Side side) { return side == Side::Front || side == Side::Back; }
    static Quat Turn(Side side) { return Euler(0, 90 * static_cast<float>(side), 0); }

    /// The floor, as (x, z), in front of a stretch of wall.
    Rect Footprint(Side side, float at, float reach, float depth) const {
        const float wall = IsLong(side) ? half.y : half.x;
        const Vec3 one = Turn(side) * Vec3(at - reach, 0, wall);
        const Vec3 other = Turn(side) * Vec3(at + reach, 0, wall - depth);
        return {{std::min(one.x, other.x), std::min(one.z, other.z)},
                {std::max(one.x, other.x), std::max(one.z, other.z)}};
    }

    static bool Overlaps(const std::vector<Rect>& places, const Rect& place) {
        constexpr float Touch = 0.01f;  // m
        return std::ranges::any_of(places, [&](const Rect& other) {
            const Vec2 shared = glm::min(place.max, other.max) - glm::max(place.min, other.min);
            return std::min(shared.x, shared.y) > Touch;
        });
    }

    /// Adds the shade of a piece that stands on the floor. If it has no colliders, it gets one for its lower part and
    /// one for its upper part, which may be narrower, such as a stove's pipe.
    void Fill(const Prop& piece, const Pose& pose) {
        constexpr float Waist = 1;  // m
        Bounds low;
        Bounds high;
        for (const Shape::Point& point : piece.At(Range::Near).points) {
            (point.position.y < Waist ? low : high).Add(pose.Point(point.position));
        }
        if (!low.IsEmpty() && low.min.y < 0.1f) {
            things.Show(Range::Stain, ContactShade(piece).Apply(Compose(pose.position, pose.rotation)));
            if (!piece.solids.empty()) {
                return;
            }
            things.Collide(low.min, low.max, Surface::Wood);
            if (!high.IsEmpty()) {
                things.Collide({high.min.x, low.max.y, high.min.z}, high.max, Surface::Wood);
            }
        }
    }

    bool isMirrored;  ///< Walls are filled from their right end instead of the left one.
    Vec2 half;
    std::vector<Rect> below;  ///< Floor over which no more furniture fits below the window sills, as (x, z).
    std::vector<Rect> above;  ///< Floor over which no more furniture fits above the window sills, as (x, z).
};

/// Adds the things that show who lives here.
void AddOwnThings(Arrangement& home, Household household, int seed) {
    using enum Arrangement::Side;
    switch (household) {
        case Household::Weavers:
            home.Put(Loom(seed), Back);
            home.Put(Bed(Lerp(FadedCloth(seed + 3), Linen, 0.2f)), Left);
            home.Put(Quilts(seed), Right);
            home.Put(Bed(Lerp(FadedCloth(seed + 2), Linen, 0.2f)), Back);
            home.Hang(WallCarpet(seed), Left);
            home.Put(Stores(seed), Front);
            break;
        case Household::Cook:
            home.Put(Kitchen(seed), Back);
            home.Put(Stove(), Right);
            home.Put(Stores(seed), Right);
            home.Put(Bed(FadedCloth(seed)), Left);
            home.Hang(Coats(seed), Back);
            home.Put(Quilts(seed), Front);
            break;
        case Household::Townsman:
            home.Put(Divan(Color::Hex(0x5F7466), Paints::Straw), Left);
            home.Put(Bookcase(seed), Back);
            home.Put(Wardrobe(Color::Hex(0x8C6242)), Back);
            home.Put(Television(), Right);
            home.Hang(Pictures(FadedCloth(seed)), Left);
            home.Put(Bed(Color::Hex(0x8A5A4C)), Back);
            home.Put(Bookcase(seed + 1), Front);
            break;
        case Household::Craftsman:
            home.Put(Workbench(), Back);
            home.Put(Timbers(seed), Right);
            home.Put(Stores(seed), Left);
            home.Put(Stove(), Left);
            home.Put(Bed(Color::Hex(0x6A7480)), Right);
            home.Hang(Coats(seed), Left);
            home.Put(Quilts(seed), Back);
            home.Put(Timbers(seed + 1), Front);
            break;
        case Household::Squad:
            home.Put(CommandPost(), Back);
            home.Put(FieldBed(), Left);
            home.Put(FieldBed(), Right);
            home.Put(Stores(seed), Right);
            home.Put(Stove(), Back);
            home.Put(FieldBed(), Back);
            home.Hang(Coats({Paints::Olive, Paints::Khaki, Paints::Olive.Shaded(0.8f)}, seed), Right);
            home.Put(Bedrolls(), Back);
            home.Hang(UnitColors(), Left);
            break;
        case Household::Clerks:
            home.Put(Desk(), Left);
            home.Put(Bookcase(seed), Back);
            home.Put(Desk(), Right);
            home.Put(Cabinets(), Right);
            home.Put(CommandPost(), Back);
            home.Hang(Coats(seed), Front);
            home.Put(Stores(seed), Left);
    }
}

/// Adds the usual things of a home, a squad's room or an office, as far as there is room along the walls.
void AddUsualThings(Arrangement& home, Household household, int seed) {
    auto next = [wall = seed + 1]() mutable { return static_cast<Arrangement::Side>(++wall % 4); };
    if (household == Household::Squad) {
        home.Put(Prop().Add(RifleRack(), {0, 0, 0.12f}), next());
        home.Put(FieldBed(), next());
        home.Hang(Shelf(seed), next());
        home.Put(Firewood(), next());
    } else if (household == Household::Clerks) {
        home.Hang(ClockAndCalendar(seed), next());
        home.Hang(Shelf(seed), next());
        home.Put(Bookcase(seed + 1), next());
        home.Put(Cabinets(), next());
    } else {
        home.Put(Dresser(seed), next());
        home.Put(Washstand(), next());
        home.Put(Washing(), next());
        home.Hang(ClockAndCalendar(seed), next());
        home.Hang(Shelf(seed), next());
        home.Put(Firewood(), next());
    }
    home.Put(BroomAndPail(), next());
    home.Hang(Pictures(FadedCloth(seed + 2)), next());
}

}  // namespace

Household HouseholdOf(int seed) {
    return static_cast<Household>(seed % (static_cast<int>(Household::Squad) + 1));
}

Prop Furnishings(const Room& room, Household household, int seed) {
    const float ceiling = room.finish.ceiling.value_or(room.height);
    Arrangement home(room, seed / 5 % 2 == 1);
    const bool isFamily = household < Household::Craftsman;
    const Prop table = DiningTable(Lerp(FadedCloth(seed + 1), Linen, 0.5f));
    const bool isAmid = home.PutAmid(table);
    if (isFamily && !isAmid) {
        home.Put(table, Arrangement::Side::Right);
    }
    AddOwnThings(home, household, seed);
    AddUsualThings(home, household, seed);
    if (isFamily) {
        home.things.Add(Rug(isAmid ? Vec2(2.9f, 1.7f) : Vec2(2.2f, 1.4f), seed), {home.middle.x, 0, home.middle.y});
    }
    home.things.Add(HangingLamp(ceiling, std::min(room.size.x, room.size.y) / 2 - room.finish.thickness));
    home.things.Show(Range::Pool, home.lampShade);
    return InRoom(room, std::move(home.things));
}

}  // namespace Content::Maps
