/*
 * Builds hulls by lofting cross-sections along z, then dresses them with blocks, bars and wires.
 * Boat derives a wooden hull from its length and gives the longer ones a wheelhouse and a mast,
 * while Coaster has fixed measures in metres. The hull sections also supply the colliders, so a
 * change to them alters where people stand as well as what they see.
 */
#include "content/maps/kit/industry.h"
#include "content/maps/kit/structure.h"
#include "content/maps/kit/vehicles.h"
#include "engine/mesh/primitives.h"

namespace Content::Maps {

Prop Boat(float length, Color paint) {
    const float beam = length * 0.16f;
    const float depth = 0.3f + length * 0.13f;
    // `along` runs from -1 at the stern to 1 at the bow, `beam` is half the greatest width, and
    // `sheer` scales the rail and the deck together. At a length of 10 m both beam and depth are
    // 1.6 m, and the rail ends at 1.3 * 1.6 = 2.08 m at the bow.
    const auto rib = [&](float along, float width, float sheer) {
        const float top = depth * sheer;
        // The last point is the edge of the deck, which lies high enough for people to step over the rail.
        return Section(Symmetric({{0.02f, 0},
                                  {beam * width * 0.8f, depth * 0.35f},
                                  {beam * width * 0.97f, top * 0.82f},
                                  {beam * width, top},
                                  {beam * width * 0.88f, top},
                                  {beam * width * 0.8f, top * 0.79f}}),
                       Along::Z, {0, 0, along * length / 2});
    };
    const std::vector<Path> ribs{rib(-1, 0.75f, 1), rib(-0.3f, 1, 0.95f), rib(0.45f, 0.85f, 1.05f),
                                 rib(1, 0.04f, 1.3f)};
    const Shape hull = Loft(ribs).Flat().PaintFaces([&](const Shape::Spot& spot) {
        if (spot.normal.y > 0.6f || spot.normal.x * spot.position.x < 0) {
            return Paints::Plank;
        }
        return spot.position.y < depth * 0.3f ? Paints::Rust
                                              : (spot.position.y > depth * 0.86f ? Paints::Chalk : paint);
    });
    Prop boat;
    boat.Far(hull);
    // The deck rises toward the bow, so each piece has its own collider. The rails have separate ones, so that shots
    // pass between them over the deck.
    const auto fill = [&](std::size_t piece, std::initializer_list<int> corners) {
        std::vector<Path> ends(2);
        for (const int corner : corners) {
            ends[0].push_back(ribs[piece][corner]);
            ends[1].push_back(ribs[piece + 1][corner]);
        }
        boat.Collide(Loft(ends), Surface::Wood);
    };
    for (std::size_t piece = 0; piece + 1 < ribs.size(); ++piece) {
        // Symmetric appends the mirrored points in reverse, so corner 11 - n lies opposite corner
        // n. The first set is the hull up to the deck, and the other two are the rails. A new
        // point in `rib` would shift these numbers.
        fill(piece, {0, 1, 5, 6, 10, 11});
        fill(piece, {1, 2, 3, 4, 5});
        fill(piece, {6, 7, 8, 9, 10});
    }
    if (length < 8) {
        return boat.Near(Block({-beam * 0.85f, depth * 0.8f, -length * 0.25f},
                               {beam * 0.85f, depth * 0.88f, -length * 0.19f}, Paints::Timber)
                             .Repeat(2, {0, 0, length * 0.33f}));
    }
    const Vec3 house{beam * 0.55f, depth + 2, length * 0.11f};
    Prop cabin;
    // The walls start below the deck, which is lowest at 0.95 * 0.79 = 0.75 of the depth, so that
    // no gap opens under them.
    cabin.Slab(Range::Far, {-house.x, depth * 0.7f, -house.z}, house, Paints::Chalk, Surface::Wood);
    cabin.Far(Standing({2 * house.x + 0.4f, 0.12f, 2 * house.z + 0.5f}, paint).Move({0, house.y, 0}));
    cabin.Trim(FalseWindow({0, house.y - 0.6f, house.z}, {house.x * 1.5f, 0.6f}, Paints::Iron));
    cabin.Trim(
        FalseWindow({0, house.y - 0.6f, house.x}, {house.z * 1.4f, 0.6f}, Paints::Iron).Rotate({0, 90, 0}).Mirror());
    const Vec3 masthead{0, depth + length * 0.5f, length * 0.12f};
    boat.Far(Bar(masthead * Vec3(1, 0.1f, 1), masthead, 0.15f, Paints::Timber));
    boat.Show(Range::Wire, Wire(masthead, {0, depth * 1.3f, length / 2}, 0.03f, Paints::Iron))
        .Middle(Bar(masthead * Vec3(1, 0.45f, 1), {0, masthead.y * 0.8f, -length * 0.3f}, 0.1f, Paints::Timber));
    return boat.Add(cabin, {0, 0, -length * 0.2f});
}

// The keel sinks 0.25 m into the ground, and a pitch of 3 degrees joins the heel.
Prop Stranded(const Prop& boat, float heel) {
    return Prop().Add(boat, Pose{{0, -0.25f, 0}, Euler(-3, 0, heel)});
}

Prop Coaster() {
    constexpr float Deck = 4.2f;
    const auto rib = [](float z, float half, float sheer) {
        return Section(
            Symmetric({{half * 0.7f, -2}, {half * 0.9f, 0.9f}, {half, Deck - 0.7f + sheer}, {half, Deck + sheer}}),
            Along::Z, {0, 0, z});
    };
    const Shape hull = Loft({rib(-23, 3.6f, 0), rib(-18, 5, 0), rib(12, 5, 0), rib(19, 3, 0.8f), rib(23, 0.1f, 1.5f)})
                           .Flat()
                           .PaintFaces([](const Shape::Spot& spot) {
                               if (spot.normal.y > 0.7f) {
                                   return Paints::Steel;
                               }
                               return spot.position.y < 0.5f
                                          ? Paints::Red
                                          : (spot.position.y > Deck - 0.7f ? Paints::Chalk : Color::Hex(0x39505E));
                           });
    Prop ship;
    ship.Far(hull).Collide(hull, Surface::Metal);
    ship.Slab(Range::Far, {-3.6f, Deck, -20}, {3.6f, Deck + 5, -12}, Paints::Chalk, Surface::Metal);
    ship.Slab(Range::Far, {-4.6f, Deck + 5, -16.5f}, {4.6f, Deck + 7.4f, -11.6f}, Paints::Chalk, Surface::Metal);
    // The glass stands out 6 cm at the front and the sides and shows there as a band, while its
    // back stays inside the block above.
    ship.Far(Block({-4.66f, Deck + 6, -15}, {4.66f, Deck + 6.9f, -11.54f}, Paints::Glass));
    // The windows are laid out facing +z and then turned, which makes x into -z: the columns at x
    // = 13.5 to 18.3 end up at z = -13.5 to -18.3, along the deckhouse.
    ship.Trim(FalseWindow({13.5f, Deck + 1.5f, 3.6f}, {0.6f, 0.6f}, Paints::Steel)
                  .Repeat(4, {1.6f, 0, 0})
                  .Repeat(2, {0, 2.2f, 0})
                  .Rotate({0, 90, 0})
                  .Mirror());
    ship.Far(Lathe({{1.2f, Deck + 5}, {1, Deck + 9.5f}}, 8)
                 .Paint(Paints::Yellow)
                 .Add(Lathe({{1.05f, Deck + 9.4f}, {1, Deck + 10.2f}}, 8).Paint(Paints::Soot))
                 .Move({0, 0, -18.2f}));
    ship.Far(Bar({0, Deck, 17}, {0, Deck + 10, 17}, 0.3f, Paints::Chalk))
        .Far(Bar({0, Deck + 7, -14}, {0, Deck + 12, -14}, 0.22f, Paints::Chalk));
    ship.Show(Range::Wire, Cable({0, Deck + 10, 17}, {0, Deck + 12, -14}, 1, 0.07f, Paints::Cable));
    constexpr std::array Cargo = {Paints::Ochre, Paints::Teal, Paints::Blue, Paints::Rust, Paints::Khaki};
    for (int index = 0; index < 8; ++index) {
        // Containers 0 to 5 fill three bays in pairs, and 6 and 7 wrap round to the first bay as a
        // second layer. For 7, 7 / 2 % 3 = 0 gives z = -6.5, on top of number 1.
        const int bay = index / 2 % 3;
        const Vec3 place{index % 2 ? 1.4f : -1.4f, Deck + (index < 6 ? 0 : ContainerSize.y),
                         6.5f * static_cast<float>(bay - 1)};
        ship.Add(Container(Cargo[index % Cargo.size()]), place, 90);
    }
    return ship;
}

}  // namespace Content::Maps
