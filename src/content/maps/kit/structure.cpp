#include "content/maps/kit/structure.h"

#include "engine/mesh/primitives.h"

namespace Content::Maps {
namespace {

constexpr float Foundation = 0.7f;  ///< m below the ground, for where it falls away

constexpr float StepRise = 0.22f;  ///< m

/// Only the cool light of the sky reaches a room, so its colours are warmer to make up for it, and dark enough for a
/// window to read as a hole.
Color Indoors(Color color) {
    return Lerp(color.Shaded(0.85f), Color::Hex(0xC4A478), 0.5f);
}

/// Bricks that show through the plaster.
Shape BarePatch(Vec2 center, Color plaster, int seed) {
    constexpr Vec2 Brick{0.3f, 0.11f};
    Shape bricks;
    for (int index = 0; index < 8; ++index) {
        const int row = index / 2;
        const Vec2 corner =
            center + Vec2(static_cast<float>(index % 2 - 1) + (row % 2 ? 0.45f : 0), row) * (Brick + 0.025f);
        if (Vary(seed, index, 0, 1) < 0.8f) {
            bricks.Add(Plate(corner, corner + Brick, 0.012f,
                             Lerp(plaster, Paints::Brick, 0.3f).Shaded(Vary(seed, index + 9, 0.76f, 0.9f))));
        }
    }
    return bricks;
}

/// One unbroken rectangle of a wall.
void AddPiece(Prop& wall, Vec2 low, Vec2 high, const Finish& finish) {
    constexpr float PlinthHeight = 0.5f;
    constexpr float Proud = 0.05f;
    wall.Far(Plate(low, high, 0, finish.wall));
    wall.Far(Plate(low, high, finish.thickness, Indoors(finish.wall)).UseMaterial(RoomWall).Scale({1, 1, -1}));
    wall.Collide({low, -finish.thickness}, {high, 0}, finish.surface);
    if (low.y < 0) {
        wall.Middle(Plate(low, {high.x, PlinthHeight}, Proud, finish.plinth));
        wall.Near(Panel({{low.x, PlinthHeight, Proud},
                         {high.x, PlinthHeight, Proud},
                         {high.x, PlinthHeight + Proud, 0},
                         {low.x, PlinthHeight + Proud, 0}},
                        Axis::Up, finish.plinth));
    }
    const int seed = RoundToInt(low.x * 37 + high.x * 91 + high.y * 13);
    if (finish.isWorn && high.x - low.x > 1.4f && high.y - low.y > 2.5f) {
        wall.Near(BarePatch({Vary(seed, 0, low.x + 0.5f, high.x - 0.6f), Vary(seed, 1, 0.6f, high.y - 0.9f)},
                            finish.wall, seed));
    }
    if (finish.ribSpacing > 0) {
        for (float x = std::ceil(low.x / finish.ribSpacing) * finish.ribSpacing; x < high.x - 0.1f;
             x += finish.ribSpacing) {
            const Color shade = finish.wall.Shaded(Vary(RoundToInt(x * 10), 2, 0.78f, 0.93f));
            wall.Middle(Plate({x, low.y}, {std::min(x + finish.ribSpacing * 0.3f, high.x), high.y}, 0.03f, shade));
        }
    }
}

void DressOpening(Prop& wall, const Opening& opening, const Finish& finish) {
    const float left = opening.at - opening.width / 2;
    const float right = opening.at + opening.width / 2;
    const float depth = -finish.thickness;
    const bool isWindow = opening.bottom > 0;
    wall.Middle(Block({left, isWindow ? opening.bottom : -Foundation, depth}, {right, opening.top, 0},
                      finish.wall.Shaded(0.86f))
                    .TurnInsideOut()
                    .RemoveFaces([](const Shape::Spot& spot) { return std::abs(spot.normal.z) > 0.9f; }));
    wall.Middle(
        Block({left - 0.2f, opening.top - 0.01f, -0.1f}, {right + 0.2f, opening.top + 0.15f, 0.07f}, finish.frames));
    for (const float x : {left, right}) {
        wall.Near(Bar({x, opening.bottom, -0.02f}, {x, opening.top, -0.02f}, 0.11f, finish.frames));
    }
    if (!isWindow) {
        return;
    }
    wall.Near(Block({left - 0.1f, opening.bottom - 0.07f, -0.1f}, {right + 0.1f, opening.bottom + 0.01f, 0.12f},
                    finish.frames));
    if (finish.shutters) {
        const Shape shutter = Plate({0, opening.bottom}, {opening.width * 0.42f, opening.top}, 0.06f, *finish.shutters);
        wall.Middle(Shape(shutter).Move({right + 0.06f, 0, 0}))
            .Middle(Shape(shutter).Scale({-1, 1, 1}).Move({left - 0.06f, 0, 0}));
    }
}

Shape Wedge(float width, float height) {
    return Extrude({{-0.15f, 0}, {StairRun(height), 0}, {StairRun(height), height}, {StairRun(height) - 0.15f, height}},
                   Along::X, width);
}

}  // namespace

Prop Wall(float length, float height, const Finish& finish, const std::vector<Opening>& openings) {
    Prop wall;
    float reached = -length / 2;
    for (const Opening& opening : openings) {
        const float left = opening.at - opening.width / 2;
        AddPiece(wall, {reached, -Foundation}, {left, height}, finish);
        reached = left + opening.width;
        AddPiece(wall, {left, opening.top}, {reached, height}, finish);
        if (opening.bottom > 0) {
            AddPiece(wall, {left, -Foundation}, {reached, opening.bottom}, finish);
        }
        DressOpening(wall, opening, finish);
    }
    AddPiece(wall, {reached, -Foundation}, {length / 2, height}, finish);
    return wall;
}

Prop Walls(const Room& room) {
    const Vec2 half = room.size / 2.0f;
    Prop walls;
    walls.Add(Wall(room.size.x, room.height, room.finish, room.front), {0, 0, half.y}, 0);
    walls.Add(Wall(room.size.y, room.height, room.finish, room.right), {half.x, 0, 0}, 90);
    walls.Add(Wall(room.size.x, room.height, room.finish, room.back), {0, 0, -half.y}, 180);
    walls.Add(Wall(room.size.y, room.height, room.finish, room.left), {-half.x, 0, 0}, 270);
    const Vec2 floor = half - 0.02f;
    return walls.Slab(Range::Middle, {-floor.x, -Foundation, -floor.y}, {floor.x, FloorHeight, floor.y},
                      Indoors(room.finish.plinth).Shaded(0.85f), room.finish.surface);
}

Prop PitchedRoof(const Room& room, const RoofStyle& style) {
    constexpr float Thickness = 0.14f;
    const Vec2 half = room.size / 2.0f;
    const float reach = half.x + style.overhang;
    const Vec2 ridge{0, room.height + style.rise};  // (z, y)
    const Vec2 eaves{half.y + style.overhang, room.height - style.rise * style.overhang / half.y};
    const Vec2 lift{0, Thickness};
    const auto onSlope = [&](float x, float share, float above) {
        const Vec2 point = Lerp(ridge, eaves, share) + lift;
        return Vec3(x, point.y + above, point.x);
    };
    const Color lining = style.isTiled ? Paints::Plank.Shaded(1.2f) : Paints::Chalk.Shaded(0.9f);
    Prop slope;
    const Shape slab =
        Extrude({ridge, eaves, eaves + lift, ridge + lift}, Along::X, 2 * reach)
            .PaintFaces([&](const Shape::Spot& spot) {
                return spot.normal.y > 0.3f ? style.color : (spot.normal.y < -0.3f ? lining : room.finish.frames);
            });
    slope.Far(slab).Collide(slab, style.isTiled ? Surface::Wood : Surface::Metal);
    const float rows = style.isTiled ? std::round(glm::distance(ridge, eaves) / 0.6f) : 1;
    const float columns = std::round(reach / (style.isTiled ? 0.8f : 0.55f));
    Shape covering;
    for (float row = 0; row < rows; ++row) {
        for (float column = -columns; column < columns; ++column) {
            const float from = reach * column / columns;
            const float to = reach * (column + (style.isTiled ? 1 : 0.75f)) / columns;
            covering.Add(Panel({onSlope(from, row / rows, 0.03f), onSlope(to, row / rows, 0.03f),
                                onSlope(to, (row + 1) / rows, 0.09f), onSlope(from, (row + 1) / rows, 0.09f)},
                               Axis::Up, style.color.Shaded(std::fmod(row, 2) == 0 ? 1.05f : 0.96f)));
        }
    }
    slope.Show(style.isTiled ? Range::Near : Range::Middle, covering.Speckle(0.07f));
    Prop gable;
    const Shape triangle =
        Extrude({{-half.y, room.height}, {half.y, room.height}, ridge}, Along::X, room.finish.thickness)
            .Move({half.x - room.finish.thickness / 2, 0, 0});
    gable.Far(Shape(triangle).Paint(room.finish.wall)).Collide(triangle, room.finish.surface);
    Prop roof;
    roof.Add(slope).Add(slope, {}, 180).Add(gable).Add(gable, {}, 180);
    return roof.Middle(Bar(onSlope(-reach, 0, 0), onSlope(reach, 0, 0), 0.2f, style.color.Shaded(0.8f)));
}

Prop FlatRoof(const Room& room, float parapet, bool hasGap) {
    constexpr float GapWidth = 1.5f;
    const Vec2 half = room.size / 2.0f + 0.06f;
    const float deck = room.height + RoofThickness;
    const float thick = room.finish.thickness;
    const Color color = room.finish.wall.Shaded(1.03f);
    Prop roof;
    roof.Slab(Range::Far, {-half.x, room.height, -half.y}, {half.x, deck, half.y}, color.Shaded(0.9f),
              room.finish.surface);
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
    return Prop()
        .Middle(Extrude(profile, Along::X, width).Paint(color))
        .Collide(Wedge(width, height), Surface::Concrete);
}

Prop SteelStairs(float width, float height) {
    const int steps = RoundToInt(height / StepRise);
    const Vec3 top{0, height, StairRun(height)};
    const Vec3 step = top / static_cast<float>(steps);
    Prop stairs;
    stairs.Middle(
        Block({-width / 2, step.y - 0.04f, 0}, {width / 2, step.y, step.z}, Paints::Steel).Repeat(steps, step));
    for (const float x : {-width / 2, width / 2}) {
        const Vec3 side{x, 0, 0};
        stairs.Middle(Beam(side, top + side - Vec3(0, 0.1f, 0), {0.06f, 0.26f}).Paint(Paints::Iron))
            .Add(Railing(side, top + side));
    }
    const Outline flight{{-0.15f, 0}, {0.3f, 0}, {top.z, height - 0.3f}, {top.z, height}, {top.z - 0.15f, height}};
    return stairs.Collide(Extrude(flight, Along::X, width), Surface::Metal);
}

Prop Railing(Vec3 from, Vec3 to, Color color) {
    constexpr Vec3 Rail{0, 1, 0};
    Prop railing;
    const Shape bar = Bar(from + Rail, to + Rail, 0.06f, color);
    railing.Middle(bar).Collide(bar, Surface::Metal).Near(Bar(from + Rail / 2.0f, to + Rail / 2.0f, 0.04f, color));
    const float gaps = std::ceil(glm::distance(from, to) / 2.2f);
    for (float post = 0; post <= gaps; ++post) {
        const Vec3 foot = Lerp(from, to, post / gaps);
        railing.Middle(Bar(foot, foot + Rail, 0.055f, color));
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
    const Shape leg = Bar(corner(1, 0), corner(1, bays), thickness, color);
    face.Far(leg).Collide(leg, Surface::Metal);
    for (int bay = 0; bay < bays; ++bay) {
        const float side = bay % 2 ? 1 : -1;
        face.Middle(Bar(corner(side, bay), corner(-side, bay + 1), thickness / 2, color));
        face.Middle(Bar(corner(-1, bay + 1), corner(1, bay + 1), thickness / 2, color));
    }
    return Prop().Add(face).Add(face, {}, 90).Add(face, {}, 180).Add(face, {}, 270);
}

Shape FalseWindow(Vec3 center, Vec2 size, Color frame) {
    constexpr float Border = 0.07f;
    const Vec2 half = size / 2.0f;
    Shape window = Plate(-half, half, 0.07f, Paints::Glass).UseMaterial(WindowPane);
    window.Add(Plate({-Border / 2, -half.y}, {Border / 2, half.y}, 0.1f, frame));
    return window.Add(Plate(-half - Border, half + Border, 0.04f, frame)).Move(center);
}

Shape DoorLeaf() {
    constexpr Color Paint = Color::Hex(0x55614B);
    Shape face = Plate({0.35f, 1.4f}, {DoorSize.x - 0.35f, 1.95f}, 0.036f, Paints::Glass);
    face.Add(Plate({0.1f, 0.15f}, {DoorSize.x - 0.1f, 0.45f}, 0.036f, Paints::Steel));
    face.Add(Block({DoorSize.x - 0.3f, 1.05f, 0.03f}, {DoorSize.x - 0.12f, 1.09f, 0.09f}, Paints::Chalk));
    return face.Mirror(Along::Z).Add(
        Block({0.03f, FloorHeight, -0.03f}, {DoorSize.x - 0.03f, DoorSize.y, 0.03f}, Paint));
}

}  // namespace Content::Maps
