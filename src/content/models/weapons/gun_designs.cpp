/*
 * Builds the models of eleven weapons and a rocket from simple solids, and keeps a table that ties
 * each weapon's name to its builder and its attachment points. A caller gets a row from DesignOf
 * and calls its body pointer for the Shape, while FittingOf, EyeBehind and HandOn read the same
 * row to place sights, grips, muzzle devices and the left hand. Builders and rows share one space,
 * with z toward the muzzle, y up and the player's side at negative x. Nothing links their numbers,
 * so a new barrel end, rail height or port position must be entered in both places.
 */
#include "content/models/weapons/gun_designs.h"

#include <algorithm>

#include "engine/core/log.h"

namespace Content::Gun {
namespace {

using enum Finish;

// Height of the launcher tube's axis. The tube's parts and the launcher's row in Designs both use
// it, so the muzzle point stays on the axis if it changes.
constexpr float LauncherBore = 13;

// The last 4 cm are a muzzle device 0.3 wider than the barrel, reached over a 0.5 cm slope.
// Barrel(38, 52, 0.95f) keeps radius 0.95 up to z 47.5 and has 1.25 from z 48 to 52. The muzzle
// must lie more than 4.5 in front of `back`, or the profile would run backward.
Shape Barrel(float back, float muzzle, float radius) {
    const float hider = radius + 0.3f;
    // Profiles for Turned are pairs of (radius, z), unlike the (z, y) pairs of Slab and Block.
    return Turned({{radius, back}, {radius, muzzle - 4.5f}, {hider, muzzle - 4}, {hider, muzzle}}, Steel)
        .Add(Mouth(muzzle, radius * 0.7f));
}

/// The ejection port with the bolt in it, the selector and the pins, on a receiver that is `width` wide.
Shape Controls(float portZ, float width) {
    // Picks the faces that look back into the receiver, where nobody sees them. With side 1 these
    // have a normal.x below -0.2, with side -1 one above 0.2. The inner lambda copies `side`,
    // because it outlives this call.
    const auto buried = [](float side) {
        return [=](const Shape::Spot& spot) { return spot.normal.x * side < -0.2f; };
    };
    Shape controls = Block({portZ - 3.4f, 7.2f}, {portZ + 3.4f, 9.2f}, 0.2f, Hole);
    // The bolt is 0.4 thick against the port's 0.2, so it stands 0.1 out of the dark opening. It
    // ends 1.8 short of the port's front, which leaves a gap visible there.
    controls.Add(Block({portZ - 3, 7.7f}, {portZ + 1.6f, 8.8f}, 0.4f, Bright));
    // The faces must go before the plate is added below, because the plate's outer side looks
    // toward negative x and would be removed as well.
    controls.RemoveFaces(buried(1)).Move({width / 2, 0, 0});
    // The left side faces the player. It has a plate with pins, and the bolt's catch.
    Shape plate = Block({-3.6f, 7.4f}, {portZ + 4.6f, 9.5f}, 0.7f, Metal, 0.3f);
    plate.Add(Block({portZ - 2.6f, 4.9f}, {portZ - 1.5f, 6.9f}, 0.5f, Bright));
    controls.Add(plate.RemoveFaces(buried(-1)).Move({-width / 2, 0, 0}));
    for (const float z : {-2.6f, portZ + 3.6f}) {
        // Each pin sits 1 cm inside an end of the plate and at half its height. The plate's outer
        // face is 0.35 from the receiver's side, so 0.38 puts the flat pin just in front of it
        // instead of in the same plane.
        const Vec3 end(-width / 2 - 0.38f, 8.45f, z);
        controls.Add(Polygon(Section(EllipseOutline(Vec2(0.4f), 6), Along::X, end)).Paint(Bright));
    }
    // One block goes right through the receiver and shows 0.25 on either side.
    return controls.Add(Block({-0.6f, 5.4f}, {2, 6.1f}, width + 0.5f, Black));
}

Shape CockingHandle(float z, float width) {
    // The handle starts at x = 0, inside the receiver, so no gap shows at its root. For a width of
    // 4 it is thickest at x 3.9 and ends at 4.3, on the right side alone unless the caller mirrors
    // it.
    const float end = width / 2 + 1.9f;
    return Cone({0, 9, z}, {end, 9.2f, z}, 0.42f, 0.62f)
        .Add(Cone({end, 9.2f, z}, {end + 0.4f, 9.2f, z}, 0.62f, 0.35f))
        .Paint(Steel);
}

Shape Carbine() {
    Shape gun = Slab({{-6, 6.6f}, {15, 6.6f}, {15, 10.6f}, {-4.6f, 10.6f}, {-6, 9.6f}}, 4, Metal, 0.7f);
    gun.Add(Slab({{-6, 6.6f}, {-3, 4.2f}, {7.6f, 4.2f}, {7.8f, 0.6f}, {15, 1.8f}, {15, 6.6f}}, 3.6f, Metal, 0.4f));
    // The last argument of Slots repeats the 4.6 width of the handguard. The other builders pair
    // slots with the part they lie on in much the same way, so a new width needs both numbers
    // changed.
    gun.Add(Block({15, 5.2f}, {38, 10.6f}, 4.6f, Sand, 1.2f)).Add(Slots({18.6f, 7.9f}, {3, 1}, 5, 4, 4.6f));
    gun.Add(Rail(-4, 37.5f, 11.7f)).Add(Barrel(38, 52, 0.95f)).Add(Block({39.5f, 6.8f}, {42, 10}, 2.2f, Steel));
    gun.Add(Pipe(-20, -6, 1.55f, Steel)).Add(Block({-6.6f, 9.6f}, {-4.8f, 10.4f}, 3.4f, Black, 0.3f));
    gun.Add(
        Slab({{-12, 10.2f}, {-26, 10.4f}, {-26, -1.6f}, {-23.6f, -1.6f}, {-19.5f, 4.2f}, {-12, 5.8f}}, 4, Sand, 0.9f));
    gun.Add(Slots({-22.6f, 4.6f}, {3, 1}, 1, 0, 4)).Add(Block({-27.5f, -1.9f}, {-26, 10.6f}, 4.2f, Black, 0.5f));
    return gun.Add(Magazine({11.4f, 2}, {2.5f, 15, 6.2f}, 20, Polymer)).Add(PistolGrip(Sand)).Add(Controls(9, 4));
}

/// The stamped receiver, gas tube and curved magazine that two rifles and a machine gun share.
Shape StampedAction(Coat furniture, float muzzle) {
    // Magazine, stock and top rail are left to the callers, which differ in them. The rear face at
    // z -7, from y 4.2 to 8.6, is where both wooden stocks begin, so moving it here opens a gap in
    // those rifles.
    Shape gun = Slab({{-7, 4.2f}, {20, 4.2f}, {20, 8.6f}, {-7, 8.6f}}, 4, Metal, 0.3f);
    gun.Add(Slab({{-7, 8.6f}, {15, 8.6f}, {15, 11}, {-4.2f, 11}}, 3.8f, Metal, 1));
    gun.Add(
        Slab({{-4.3f, 10.8f}, {-2.9f, 10.8f}, {-3.2f, 11.3f}, {-4, 11.3f}}, 2.9f, Metal, 0.3f).Repeat(3, {0, 0, 2.1f}));
    gun.Add(Block({15, 8.6f}, {21, 11.4f}, 3, Steel, 0.4f));
    gun.Add(Slab({{20, 3.8f}, {22.5f, 3.6f}, {25, 4.8f}, {36, 5.4f}, {36, 8.5f}, {20, 8.5f}}, 4.6f, furniture, 1));
    gun.Add(Block({22, 8.9f}, {34.5f, 11.7f}, 3.6f, furniture, 1)).Add(Block({36, 5.6f}, {37.2f, 11.2f}, 3.6f, Steel));
    gun.Add(Pipe(34, 45, 0.9f, Steel, 10.4f))
        .Add(Slab({{44, 7}, {48.5f, 7}, {48.5f, 9}, {46, 11.4f}, {44, 11.4f}}, 2.1f, Steel, 0));
    return gun.Add(Barrel(20, muzzle, 0.9f)).Add(PistolGrip(furniture)).Add(Controls(9, 4)).Add(CockingHandle(12, 4));
}

Shape WoodStockRifle() {
    Shape gun =
        StampedAction(Wood, 61).Add(Magazine({12.6f, 4.4f}, {2.5f, 20, 6.4f}, 48, Metal)).Add(Rail(1.8f, 13, 12));
    gun.Add(Slab({{-7, 8.6f}, {-13, 7.4f}, {-15, 8}, {-28, 7.6f}, {-28, -3}, {-7, 4.2f}}, 3.8f, Wood, 1));
    return gun.Add(Block({-28.8f, -3.2f}, {-28, 7.8f}, 3.6f, Steel));
}

Shape WireStock(float back, Coat coat) {
    // The path runs back along the upper arm, down the butt and forward along the lower arm. It is
    // left open, since both ends are at z -6, 1 cm inside the receiver. The points at back + 1 and
    // back + 2 cut the corners; for -27 they lie at z -26 and -25.
    const Path frame{{0, 8.6f, -6}, {0, 8.4f, back + 1},  {0, 7, back},
                     {0, -1, back}, {0, -1.2f, back + 2}, {0, 5.2f, -6}};
    return coat.On(Sweep(RectangleOutline({2, 1.3f}), frame));
}

Shape MilitiaRifle() {
    return StampedAction(Wood, 57)
        .Add(Magazine({12.6f, 4.4f}, {2.5f, 20, 6.4f}, 48, Plain(0x6E3A20)))
        .Add(WireStock(-27, Steel));
}

Shape CompactSmg() {
    Shape gun = Slab({{-7, 6.2f}, {19, 6.2f}, {19, 11}, {-5.4f, 11}, {-7, 9.6f}}, 4, Metal, 1.1f);
    gun.Add(Slab({{-5.5f, 6.2f}, {-3.4f, 4.2f}, {9.6f, 4.2f}, {9.8f, 1.8f}, {14.4f, 2.4f}, {15, 6.2f}}, 3.7f, Polymer));
    gun.Add(Slab({{16, 4}, {29, 5.2f}, {30, 4}, {31.4f, 4}, {31.4f, 9.4f}, {16, 9.4f}}, 4.8f, Polymer, 1.1f));
    gun.Add(Slots({19, 7.2f}, {0.7f, 2}, 5, 2.2f, 4.8f)).Add(Pipe(19, 33, 1.05f, Metal, 10.2f));
    gun.Add(Rod({0, 10.4f, 26}, {-3, 11.4f, 26}, 0.55f, 6).Paint(Black))
        .Add(Barrel(30, 37, 0.85f))
        .Add(Rail(-4, 16, 12));
    // The receiver's side is at x 2, so a strut from 1.9 to 2.5 touches it without a gap. Mirror
    // has to follow Move, as a strut still at x = 0 would be mirrored onto itself.
    gun.Add(Block({-24, 7.6f}, {2, 8.8f}, 0.6f, Bright).Move({2.2f, 0, 0}).Mirror());
    gun.Add(
        Slab({{-23.4f, 10}, {-26, 10.2f}, {-25.4f, 5}, {-26, -0.5f}, {-24.2f, -0.5f}, {-22.6f, 6}}, 5, Polymer, 0.6f));
    return gun.Add(Magazine({12.1f, 2.6f}, {2, 18, 3.6f}, 28, Metal)).Add(PistolGrip(Polymer)).Add(Controls(9, 4));
}

Shape BullpupSmg() {
    Shape gun = Slab(
        {{-26, 9}, {21, 9}, {23.5f, 7.4f}, {23.5f, 4.2f}, {-7, 4.2f}, {-10, 2}, {-10, -3}, {-12, -4.6f}, {-26, -3}},
        5.2f, Olive, 1.2f);
    // Both ends of this loop lie inside the body: at z -11 the body reaches below y -3, and at z
    // 15 its underside is at 4.2, below the path's 4.8.
    const Path loop{{0, -3, -11}, {0, -5.6f, -3}, {0, -5.4f, 7}, {0, -3, 12.5f}, {0, 4.8f, 15}};
    gun.Add(Coat(Olive).On(Sweep(RectangleOutline({3.4f, 2.2f}, 0.6f), loop))).Add(PistolGrip(Olive));
    gun.Add(Block({-13, 9}, {16, 11.2f}, 4.4f, Plain(0x5E4C33), 0.5f))
        .Add(Block({-26, 9}, {-13.4f, 11}, 4.6f, Olive, 0.9f));
    // Rounds that show through the magazine's sides. At 4.5 wide they stand 0.05 out of the 4.4
    // magazine, and just their side faces are kept. Repeating comes last, so all 15 copies have
    // the reduced faces; the last one starts at z -11 + 14 * 1.6 = 11.4, still within the
    // magazine.
    gun.Add(Block({-11, 9.6f}, {-10.2f, 10.6f}, 4.5f, Brass)
                .RemoveFaces([](const Shape::Spot& spot) { return std::abs(spot.normal.x) < 0.5f; })
                .Repeat(15, {0, 0, 1.6f}));
    // A bridge over the magazine. Its inner edge at y 12.2 clears the magazine's top by 1 cm, and
    // it carries the rail.
    gun.Add(Slab({{0, 9}, {2, 9}, {4.5f, 12.2f}, {16, 12.2f}, {17, 9}, {21.5f, 9}, {19, 13.4f}, {3, 13.4f}}, 4.8f,
                 Metal, 0.3f));
    gun.Add(Rail(3.5f, 18.5f, 14.4f)).Add(Barrel(22, 31, 0.9f)).Add(Slots({-21, 3}, {1, 5}, 3, 2.6f, 5.2f));
    // The handle is lowered from y 9 to about 7, into the body's side, and mirrored to serve both
    // hands. There is no call to Controls here; the row in Designs puts the ejection port at z
    // -14, behind the grip.
    return gun.Add(Block({-27.4f, -3.2f}, {-26, 11}, 5.2f, Black, 0.5f))
        .Add(CockingHandle(17, 4).Move({0, -2, 0}).Mirror());
}

Shape BeltFedLmg() {
    Shape gun = Block({-8, 4}, {23, 10}, 5.4f, Metal, 0.5f);
    gun.Add(Slab({{-7, 10}, {19, 10}, {19, 11.4f}, {16.5f, 12.6f}, {-5, 12.6f}}, 5.8f, Metal, 0.7f))
        .Add(Rail(2.4f, 15, 13.6f));
    // The cover's latch, between the rail and the eye.
    gun.Add(Slab({{-3, 12.4f}, {-0.6f, 12.4f}, {-0.9f, 13.2f}, {-2.7f, 13.2f}}, 3.4f, Steel, 0.25f));
    gun.Add(Rod({-2.2f, 12.7f, -1.8f}, {2.2f, 12.7f, -1.8f}, 0.36f, 8).Paint(Black));
    gun.Add(Slab({{23, 3}, {38, 4}, {40, 5.4f}, {40, 8.2f}, {23, 8.2f}}, 6, Polymer, 1.1f))
        .Add(Slots({26, 6}, {0.8f, 2}, 6, 2.2f, 6));
    gun.Add(Block({24, 8.6f}, {42, 11}, 3.8f, Metal, 0.8f)).Add(Slots({27, 9.8f}, {2, 0.7f}, 5, 3, 3.8f));
    gun.Add(Barrel(23, 68, 1.15f))
        .Add(Pipe(40, 53, 0.9f, Steel, 5.4f))
        .Add(Block({51, 4.6f}, {54, 10}, 2.6f, Steel))
        .Add(Bipod({45, 3.6f}, 19));
    gun.Add(Tube({{1, 10.5f, 23}, {5, 13, 23}, {5.4f, 13.6f, 26}, {5.4f, 13.6f, 34}}, 0.8f, 5).Paint(Black));
    gun.Add(Slab({{-8, 10}, {-14, 8.6f}, {-18, 10}, {-28, 10}, {-28, -2.4f}, {-23, -2.4f}, {-18, 3}, {-8, 4.4f}}, 4.4f,
                 Polymer, 1));
    // The box and the band around it need the same Move. The box then spans x -7.5 to 4.5, and the
    // band stands out by 0.2 on each side and at each end.
    gun.Add(Block({9, -10}, {19.5f, 3.6f}, 12, Olive, 1.2f).Move({-1.5f, 0, 0}))
        .Add(Block({8.8f, 0}, {19.7f, 1}, 12.4f, Black).Move({-1.5f, 0, 0}));
    // These pairs are (x, y), not (z, y). The rounds climb from the box's top at y 3.6 to the
    // receiver's left side at x -2.7, each lying along z.
    for (const Vec2& link :
         {Vec2(-6.4f, 4.2f), Vec2(-6.4f, 5.7f), Vec2(-5.9f, 7.1f), Vec2(-4.9f, 8.2f), Vec2(-3.5f, 8.8f)}) {
        gun.Add(Cone({link, 11}, {link, 17.5f}, 0.75f, 0.4f, 4).Paint(Brass));
    }
    return gun.Add(Block({-29, -2.6f}, {-28, 10.2f}, 4.4f, Black)).Add(PistolGrip(Polymer)).Add(Controls(12, 5.4f));
}

Shape DrumLmg() {
    Shape gun = StampedAction(Polymer, 78).Add(Rail(1.8f, 13, 12)).Add(Bipod({53, 5}, 20));
    gun.Add(Pipe(48, 68, 1.7f, Metal)).Add(Slots({51, 8}, {1.8f, 0.9f}, 6, 2.9f, 3.15f));
    // The drum turns about an axis parallel to the barrel at y -4.5. With radius 8 its top is at y
    // 3.5, which is 0.7 below the receiver; the steel block added next starts inside the drum and
    // closes that gap.
    gun.Add(Turned({{7, 10}, {8, 11}, {8, 17}, {7, 18}}, Metal, -4.5f, 14).Add(Pipe(9.4f, 18.6f, 2.4f, Black, -4.5f)));
    gun.Add(Turned({{8.3f, 13.4f}, {8.3f, 14.6f}}, Black, -4.5f, 14)).Add(Block({10, 1}, {17, 4.4f}, 3, Steel));
    gun.Add(Slab(
        {{-7, 8.6f}, {-12, 7.6f}, {-15, 9.2f}, {-29, 9}, {-29, -4}, {-19, -3}, {-16, -1}, {-14.5f, 2.6f}, {-7, 4.2f}},
        4, Wood, 1));
    return gun.Add(Block({-29.8f, -4.2f}, {-29, 9.2f}, 3.8f, Steel));
}

Shape MarksmanRifle() {
    Shape gun = Block({-6, 6.4f}, {18, 10.4f}, 3.8f, Metal, 1);
    gun.Add(Slab(
        {{-7, 7.6f}, {46, 7.6f}, {46, 5.6f}, {43, 4.6f}, {19, 3.8f}, {17, 2.4f}, {8.4f, 2.4f}, {8, 4.2f}, {-7, 4.2f}},
        4.8f, Olive, 0.9f));
    gun.Add(Block({19, 7.9f}, {44, 10.2f}, 4.2f, Olive, 0.9f)).Add(Slots({23, 6.2f}, {3.4f, 0.8f}, 4, 5.4f, 4.8f));
    gun.Add(
        Slab({{-7, 7.8f}, {-28, 7.8f}, {-28, -4}, {-22, -4}, {-17, -0.5f}, {-12, 3.4f}, {-7, 4.2f}}, 4, Olive, 0.9f));
    // The bar under the thumb opening. Its rear end is at y -3, inside the stock, whose lower edge
    // there is at -4.
    gun.Add(Coat(Olive).On(Beam({0, -5, -3}, {0, -3, -22.5f}, {2.4f, 1.8f})));
    gun.Add(Block({-23, 7}, {-11, 10.2f}, 3.8f, Black, 0.9f))
        .Add(Block({-29.8f, -4.2f}, {-28, 8.4f}, 4.2f, Black, 0.5f));
    gun.Add(Rail(-4, 20, 11.5f)).Add(Barrel(44, 76, 1)).Add(Magazine({12.8f, 2.8f}, {2.8f, 8, 7.4f}, 4, Metal));
    return gun.Add(PistolGrip(Olive)).Add(Controls(10, 4.7f)).Add(CockingHandle(3, 4));
}

Shape AntiMaterielRifle() {
    Shape gun = Block({-20, 5.6f}, {50, 11.8f}, 5.6f, Sand, 1.4f).Add(Slots({27, 9.4f}, {2.6f, 1}, 6, 3.8f, 5.6f));
    gun.Add(Slots({27, 7.7f}, {2.6f, 0.8f}, 6, 3.8f, 5.6f)).Add(Rail(-6, 24, 12.8f));
    gun.Add(Slab({{-28, 10.6f},
                  {-20, 10.6f},
                  {-20, 6},
                  {24, 6},
                  {22, 2.6f},
                  {8.4f, 2.2f},
                  {8, 4.2f},
                  {-14, 4.2f},
                  {-21, -2.6f},
                  {-28, -2.6f}},
                 4.8f, Metal, 0.6f));
    gun.Add(Block({-30.4f, -3}, {-28, 11.2f}, 5, Black, 0.7f))
        .Add(Rod({0, -2, -23}, {0, -7.5f, -23}, 0.9f, 6).Paint(Steel));
    // The barrel stops at z 86, 1 cm inside the muzzle brake that starts at 85. The brake's front
    // at 94 is the muzzle in this weapon's row, so attachments start there.
    gun.Add(Turned({{1.9f, 50}, {1.9f, 55}, {1.4f, 56}, {1.3f, 86}}, Steel)).Add(Bipod({44, 3.6f}, 24));
    gun.Add(Block({85, 6.2f}, {94, 9.8f}, 6, Metal, 0.8f))
        .Add(Slots({87.6f, 8}, {2, 1.9f}, 2, 3.6f, 6))
        .Add(Mouth(94, 0.9f));
    gun.Add(Magazine({15, 2.8f}, {3.4f, 9, 12}, 8, Metal));
    return gun.Add(PistolGrip(Polymer)).Add(Controls(14, 5.6f)).Add(CockingHandle(8, 5.6f));
}

Shape BattleRifle() {
    Shape gun = Block({-7, 6}, {20, 11}, 4, Metal, 1).Add(Block({-5, 4}, {16.5f, 6.2f}, 3.7f, Polymer));
    gun.Add(Slab({{20, 4.6f}, {44, 5.8f}, {44, 10.4f}, {20, 10.8f}}, 4.8f, Polymer, 1.2f))
        .Add(Slots({24, 8.4f}, {2.6f, 0.9f}, 5, 4, 4.8f));
    gun.Add(Slab({{-7, 10.4f}, {-13, 8.6f}, {-28, 9}, {-28, -2.6f}, {-7, 5}}, 4, Polymer, 1))
        .Add(Barrel(44, 63, 0.95f));
    return gun.Add(Magazine({12.4f, 4.2f}, {2.7f, 14, 7}, 6, Metal)).Add(PistolGrip(Polymer)).Add(Controls(10, 4));
}

Shape Launcher() {
    // The profile first runs back along the inside of the rear funnel, from z -61 to the rim at
    // -68, and then forward along the outside. That order leaves the funnel hollow.
    Shape gun =
        Turned({{2.6f, -61}, {4.8f, -68}, {5.2f, -68}, {2.6f, -54}, {2.4f, -44}, {2.4f, 24}, {2.9f, 25}, {2.9f, 28}},
               Metal, LauncherBore, 10);
    gun.Add(Turned({{2.4f, -42}, {3.7f, -39}, {3.7f, -10}, {2.4f, -7}}, Wood, LauncherBore, 10))
        .Add(Mouth(28, 2.2f, LauncherBore));
    // Two bands, 23 apart, with radius 4 around the wooden sleeve of 3.7. Both lie between z -39
    // and -10, where the sleeve has its full thickness.
    gun.Add(Pipe(-37, -35.5f, 4, Steel, LauncherBore).Repeat(2, {0, 0, 23}))
        .Add(Block({-3, 4.4f}, {9, 11.4f}, 2.6f, Steel));
    gun.Add(Slab({{17, 11.4f}, {21.4f, 11.4f}, {20.4f, 0}, {16.4f, 0.6f}}, 3, Wood, 0.7f));
    return gun.Add(Block({-4, 14}, {6, 18}, 3, Black, 0.6f).Move({-4, 0, 0})).Add(PistolGrip(Wood));
}

// Rows are filled by position, in the order of Design's fields, and one without a last value gets
// the Peep sights. The array's size must match the rows, since a spare element would have a null
// body. The sight line is built up from rearSight: the carbine's is at y 11.7 + 2.9 = 14.6, the
// woodStockRifle's with its notch at 11.4 + 2.4 = 13.8.
constexpr std::array<Design, 11> Designs{{
    {"carbine", Carbine, {52, Bore}, {26, 7}, 5.2f, {6, 11.7f}, {-2, 11.7f}, {35.5f, 11.7f}, {9, Bore}},
    {"woodStockRifle",
     WoodStockRifle,
     {61, Bore},
     {27, 6.5f},
     5,
     {5, 12},
     {17, 11.4f},
     {55, 8.6f},
     {9, Bore},
     IronSights::Notch},
    {"compactSmg", CompactSmg, {37, Bore}, {23, 6.6f}, 4.8f, {6, 12}, {-2.5f, 12}, {31.5f, 11}, {9, Bore}},
    {"bullpupSmg", BullpupSmg, {31, Bore}, {19, 6.2f}, 4.3f, {10, 14.4f}, {4.5f, 14.4f}, {17.5f, 14.4f}, {-14, 0}},
    {"beltFedLmg",
     BeltFedLmg,
     {68, Bore},
     {28, 5.6f},
     3.5f,
     {6, 13.6f},
     {15.5f, 13.4f},
     {52.5f, 10},
     {12, Bore},
     IronSights::Notch},
    {"drumLmg", DrumLmg, {78, Bore}, {28, 6.5f}, 5, {5, 12}, {17, 11.4f}, {71, 8.6f}, {9, Bore}, IronSights::Notch},
    {"marksmanRifle", MarksmanRifle, {76, Bore}, {26, 6}, 4.2f, {7, 11.5f}, {-2, 11.5f}, {70, 8.6f}, {10, Bore}},
    {"antiMaterielRifle",
     AntiMaterielRifle,
     {94, Bore},
     {28, 7.2f},
     5.6f,
     {8, 12.8f},
     {-4, 12.8f},
     {48, 11.8f},
     {14, Bore}},
    {"militiaRifle",
     MilitiaRifle,
     {57, Bore},
     {27, 6.5f},
     5,
     {5, 11},
     {17, 11.4f},
     {51, 8.6f},
     {9, Bore},
     IronSights::Notch},
    {"battleRifle", BattleRifle, {63, Bore}, {27, 7}, 5, {5, 11}, {-3, 11}, {42, 10.4f}, {10, Bore}},
    {"launcher", Launcher, {28, LauncherBore}, {18.6f, 5}, 0, {0, 16}, {4, 15.2f}, {25, 15.6f}, {0, LauncherBore}},
}};

}  // namespace

const Design& DesignOf(std::string_view shape) {
    // Names must match exactly, including case. The result refers to the static table, so callers
    // may keep it.
    const auto design = std::ranges::find(Designs, shape, &Design::name);
    if (design == Designs.end()) {
        Log::Error("There is no weapon of the shape \"{}\"", shape);
        // The first row stands in for an unknown name, so the caller still has a body it can call.
        // Reordering the table changes which weapon that is.
        return Designs.front();
    }
    return *design;
}

Shape Rocket() {
    // Built around y 0 rather than LauncherBore, so whoever places it must add the tube's height.
    // The tail's radius of 1.9 fits the launcher's mouth of 2.2, but the warhead's 4.3 does not
    // and has to stay in front of it.
    Shape rocket = Turned({{1.9f, -30}, {1.9f, -16}, {4.3f, -4}, {4.3f, 3}, {1.3f, 18}}, Plain(0x4F583E), 0, 10);
    // The tip begins with the radius and z at which the body ends, 1.3 at 18, so the two meet
    // without a step. The black band is 0.1 wider than the warhead, which keeps it visible.
    return rocket.Add(Turned({{1.3f, 18}, {1.1f, 22}, {0, 23}}, Bright, 0))
        .Add(Turned({{4.4f, -1}, {4.4f, 0.6f}}, Black, 0, 10));
}

}  // namespace Content::Gun
