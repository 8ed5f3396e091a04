/// The three places that lie farthest from Marusha's river.
#include "content/maps/kit/kit.h"
#include "content/maps/places/marusha.h"

namespace Content::Maps::Marusha {
namespace {

// Used by the quarry and by one pile of blocks at the observatory, so a new tint reaches both
// places.
constexpr Color Limestone = Color::Hex(0xDABB84);

// Rings the +y and -x sides with rock faces and leaves the middle of the -y side open, where both
// wheel tracks and both patrols begin. Spots are counted from the plot, not the map: Quarry lies
// at {-330, -212}, yet the pieces here stay within about 34 of zero.
void AddQuarry(Layout& layout) {
    TaskLocation site(layout, Quarry, {TaskKind::Area, TaskGrade::Bronze, "taskMarushaQuarry"});
    site.Paint(Ground::Track, {-24, -22}, {24, 24}, 4);
    // The three back faces step by 18 degrees, 162, 180 and 198, so the outer two mirror each
    // other about x = 0. Move or turn one and its partner has to follow.
    site.Put(QuarryFace(15, Limestone), {-16, 26}, 162);
    site.Put(QuarryFace(17, Limestone), {0, 29}, 180);
    site.Put(QuarryFace(14, Limestone), {16, 26}, 198);
    site.Put(QuarryFace(16, Limestone), {-29, 9}, 100);
    // Crusher, conveyor and the first heap form one line near x = 15, at y = 13, 2 and -13, so
    // they should shift together.
    site.Put(Crusher(), {15, 13}, -90);
    site.Put(Conveyor(20), {15, 2}, -90);
    site.Put(Heap(3.4f, Limestone.Shaded(0.86f)), {15.5f, -13});
    site.Put(Heap(2.2f, Limestone), {9, 14});
    site.Put(Heap(4.4f, Limestone.Shaded(0.93f)), {-16, -11});
    site.Put(Heap(2.8f, Paints::Mud), {-21.5f, -6});
    site.Put(Excavator(Paints::Yellow), {-11, 15}, 150);
    site.Put(Shelter({10, 7}, Paints::Rust), {-19, 4}, 90);
    site.Put(StoneBlocks(Limestone), {-19, 6}, 85);
    site.Put(Shed(Paints::Teal), {-20, -19}, 50);
    // These four piles alternate at x = -6, 6, -7 and 5, which gives cover along the lane at x = 0
    // and still leaves it open for the patrol that walks there.
    site.Put(StoneBlocks(Limestone), {-6, -9}, 8);
    site.Put(StoneBlocks(Limestone), {6, -5}, -14);
    site.Put(StoneBlocks(Limestone), {-7, 3}, 80);
    site.Put(StoneBlocks(Limestone), {5, 6}, 4);
    site.Put(StoneBlocks(Limestone), {-3.5f, 19}, 24);
    site.Put(Generator(), {21, 3}, 80);
    site.Put(Barrels(Paints::Ochre), {7, -17}, 75);
    site.Put(Tyres(), {9, -20});
    site.Put(CableDrum(), {-8, -20}, 30);
    site.Put(Floodlight(), {-6.5f, 8}, 110);
    site.Put(Jerrycans(Paints::Ochre), {19, 0.5f}, 40);
    site.Run(LowMudWall, {{6, -30}, {13, -26}, {22, -22}});
    site.Plant(Boulder(), {{-26, -13}, {26, -12}, {24, 8}, {-12, -27}});
    site.Plant(Crag(), {{29, 17}, {-33, -3}}, 0.7f);
    site.Plant(Thornbush(), {{-13, -17}, {20, -17}, {23, -4}, {-25, -1}}, 1.4f);
    site.WheelTracks({{0, -12}, {2, -1}, {1, 10}, {6, 19}});
    site.WheelTracks({{0, -16}, {-4, -4}, {-12, 6}});
    site.PutTaskProp(Campfire(), {-12, -3});
    site.PutTaskProp(Flagpole(Paints::EnemyFlag), {5, -11});
    // Both spots lie 1.2 behind blocks placed above, y = -3.8 against -5 and 7.2 against 6, and
    // the next guard keeps the same distance. Shift the blocks alone and the guards lose their
    // cover.
    site.Guard({6.4f, -3.8f}, 180, {{5, 7.2f}});
    site.Guard({-6, -7.8f}, 180);
    site.Patrol({{0, -14}, {0.5f, 8}, {0, 20}});
    site.Patrol({{10, -18}, {10.5f, -2}, {4, 10}});
    site.Action({-11, -1.4f}, 200);
    site.Action({5, 18}, 200);
    site.SeenFrom({0, -44}, {0, 0, 4});
}

// Walls a court with four openings: 7.2 wide in front at y = -17, 4 wide in each side wall and 16
// wide behind at y = 28. The side gaps are not level, y = 6 to 10 at x = -19.5 but 1 to 5 at x =
// 19.5.
void AddAbbey(Layout& layout) {
    TaskLocation site(layout, Abbey, {TaskKind::Area, TaskGrade::Silver, "taskMarushaAbbey", 1});
    site.Paint(Ground::Track, {-12, -15}, {12, 5}, 2);
    site.Run(MudWall, {{-3.6f, -17}, {-19.5f, -17}, {-19.5f, 6}});
    site.Run(MudWall, {{-19.5f, 10}, {-19.5f, 27}, {-8, 28}});
    site.Run(MudWall, {{3.6f, -17}, {19.5f, -17}, {19.5f, 1}});
    site.Run(MudWall, {{19.5f, 5}, {19.5f, 27}, {8, 28}});
    site.Put(AbbeyChurch(), {0, 16}, 180);
    site.Put(Cloister(18), {-15.6f, -4.5f}, 90);
    site.Put(Cloister(15), {15.6f, -6.5f}, -90);
    site.Put(MudHouse(1), {-13.5f, 15}, 90);
    site.Put(TerraceHouse(0), {14, 14}, -90);
    site.Put(Well(), {0, -2});
    site.PlantBeds({6, 5}, {-8.5f, -9});
    site.PlantBeds({6, 4}, {9, -8});
    site.Put(SandbagNest(), {0, -11.5f}, 180);
    site.Put(Sandbags(3.2f), {-7, -22}, 8);
    site.Put(Sandbags(3.2f), {7.5f, -21}, -12);
    site.Put(Woodpile(), {-7, 4.5f}, 10);
    site.Put(Cart(), {7.5f, 1.5f}, 120);
    site.Put(Crate(), {-10, -2}, 20);
    site.Put(Pots(2), {5.2f, 5.5f});
    site.Put(Bench(), {4, -4}, 60);
    site.Put(Bench(), {-4.2f, -4}, -60);
    site.Put(Graves(), {-26, 17}, 80);
    // The first four line the approach at x = -5.5 and 5.5, so the line from {1, -46} that
    // SeenFrom gets runs between the rows.
    site.Plant(Poplar(),
               {{-5.5f, -24}, {5.5f, -26}, {-5.5f, -32}, {5.5f, -34}, {-23, -21}, {23, -20}, {23, 24}, {-23, 25}});
    site.Plant(Oak(), {{-8, -13.6f}}, 0.6f);
    site.Grove(FruitTree(), {24, -12}, {33, 8}, 5.5f);
    site.Plant(Juniper(), {{-28, 3}, {-25, -8}});
    site.Craters({{3, -20}, {-4, -7}});
    site.PutTaskProp(Tent(Sand), {-26, -2}, 15);
    site.PutTaskProp(Campfire(), {6, -12});
    site.PutTaskProp(AmmunitionCrates(), {4.5f, 6}, 20);
    site.Guard({0, -11.2f}, 180, {{0, -0.4f}});
    site.Guard({-7, -20.6f}, 180);
    // The third coordinate lifts this guard onto the terrace house at {14, 14}. Both spots stay
    // within 2.3 of its middle, so they must move with it.
    site.Guard({13, 12, TerraceHeight}, 220, {{13, 16, TerraceHeight}});
    site.Guard({-16.8f, -5}, 90, {{-16.8f, 1}});
    site.Patrol({{-4, -6}, {-4.5f, 2}, {4, 2.5f}, {4, -6}});
    site.Patrol({{-23, -14}, {-23, 8}, {-23, 14}, {-12, 31}, {4, 31}});
    // Rounds the court outside, then enters by the side gap: the leg from {21.5, 3} to {12, 4}
    // meets the wall line x = 19.5 at about y = 3.2, inside the opening from 1 to 5.
    site.Patrol({{0, -21}, {12, -22}, {21.5f, -10}, {21.5f, 3}, {12, 4}});
    site.Action({7.6f, -11}, -60);
    site.Action({0, 11}, 180);
    site.Action({-13, 14}, 90);
    site.SeenFrom({1, -46}, {0, 0, 6});
}

// The plot is called Heights while the task string says Observatory, so a search for one word
// misses the other.
void AddObservatory(Layout& layout) {
    TaskLocation site(layout, Heights, {TaskKind::Area, TaskGrade::Silver, "taskMarushaObservatory"});
    site.Paint(Ground::Track, {-8, -14}, {9, 9}, 3);
    // Each path stops short of one observatory: {-8, 10} is about 7 from {-9, 17}, {13, 10} is 8
    // from {13, 18}, and {-20, 3} is about 4 from {-24, 4}.
    site.Footpath({{0, 4}, {-8, 10}}, 2.4f);
    site.Footpath({{0, 4}, {13, 10}}, 2.4f);
    site.Footpath({{-4, 2}, {-20, 3}}, 2.4f);
    site.Put(Observatory(5.6f), {-9, 17}, 180);
    site.Put(Observatory(3.6f), {13, 18}, 195);
    site.Put(Observatory(2.7f), {-24, 4}, 120);
    site.Put(Office(), {15, -3}, -90);
    site.Put(Radar(), {24, -17}, 210);
    site.Put(RadioMast(17), {-17, -15});
    site.Put(Container(Paints::Chalk), {-20, -7}, 70);
    site.Put(Generator(), {6, 12}, 20);
    site.Put(Transformer(), {23, 9}, -90);
    site.Put(SandbagNest(), {-5, -15}, 180);
    site.Put(Sandbags(3.2f), {6.5f, -9}, -8);
    site.Put(Sandbags(3.2f), {-5, 5.5f}, 14);
    site.Put(StoneBlocks(Limestone), {-13, -1}, 70);
    site.Put(Crate(), {4.8f, 4}, 30);
    site.Put(ConcreteBarrier(3), {5.5f, -22}, -12);
    site.Put(ConcreteBarrier(3), {-6, -25}, 15);
    site.Put(AmmunitionCrates(), {-15, 7}, 40);
    site.Put(CableDrum(), {19, 14}, 20);
    site.Put(Bench(), {-2.5f, 13}, -40);
    site.Put(StreetLamp(), {4.2f, 0}, -90);
    site.Put(NoticeBoard(), {-4.4f, -9}, 160);
    site.Run(FieldWall, {{-11, -20}, {-22, -20}, {-28, -12}});
    site.Run(FieldWall, {{11, -20}, {18, -23}});
    site.Run(RailFence, {{-20, 22}, {-8, 28}, {8, 28}, {21, 22}});
    site.Plant(Boulder(), {{27, 1}, {-28, 13}, {19, 25}, {-19, 25}, {10, -28}});
    site.Plant(Juniper(), {{3, 21}, {-16, 4}, {20, -10}});
    site.Plant(Thornbush(), {{-3, 20}, {8, 7}, {-12, -12}, {10, -15}, {-19, 10}}, 1.4f);
    site.Craters({{2, -17}, {-8, 1}});
    site.PutTaskProp(FieldGun(), {-1, 9}, 170);
    // Shares its spot with the ammunition crates, and the action at {-15, 8.6} stands beside them,
    // so the three move as one.
    site.PutTaskProp(CamouflageNet({8, 7}, Sand), {-15, 7});
    site.PutTaskProp(Campfire(), {9, 4});
    site.Guard({-5, -14.8f}, 180, {{-5, 6.8f}});
    site.Guard({6.3f, -7.8f}, 180);
    // Takes OfficeHeight because the building underneath is the office at {15, -3}; both spots
    // stay within 2.5 of its middle.
    site.Guard({13.5f, -5, OfficeHeight}, 200, {{16, -1, OfficeHeight}});
    site.Patrol({{0, -14}, {0, 2}, {-7, 8}, {-14, 1.5f}, {-8, -8}});
    site.Patrol({{4, 7}, {8, 20}, {2, 24}, {-1, 12}});
    site.Patrol({{22, -10}, {22, 4}, {18, 10}, {9, 9}});
    site.Action({10.4f, 5}, 250);
    site.Action({-15, 8.6f}, 180);
    site.Action({15, -2.5f}, -90);
    site.SeenFrom({0, -42}, {0, 0, 6});
}

}  // namespace

void AddOutlands(Layout& layout) {
    AddQuarry(layout);
    AddAbbey(layout);
    AddObservatory(layout);
}

}  // namespace Content::Maps::Marusha
