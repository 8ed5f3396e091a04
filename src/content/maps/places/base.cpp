/*
 * Puts up the camp of a co-operative map in two stages. Level and the two forms of RoadTo shape
 * the ground and give the first points of roads, and Build then places the props. Build works in
 * the camp's own axes, turns a separate Site toward the street for each lot, and hands it to the
 * function that furnishes that lot. Those functions place what players see and enter the matching
 * zone in the map's sites, so a prop and its zone have to be moved together.
 */
#include "content/maps/places/base.h"

#include "content/maps/kit/kit.h"

namespace Content::Maps {
namespace {

constexpr Vec3 SpawnerSize{3.5f, 3, 3.5f};

/// Makes a site with a lot's own axes, whose +z points to the street.
Site SiteOf(Layout& layout, const Base& base, Base::Lot lot) {
    // A lot west of the street is turned by 90 degrees and one east of it by -90, so a lot at
    // {-11, 3} gets 90. A lot with x of exactly 0 counts as east.
    return {layout, {base.center + lot, lot.x < 0 ? 90.0f : -90.0f}};
}

// Two runs of wall leave two openings: 12.8 m in the north for the gate, and 8 m in the east, from
// z -17 to -9. The footpath and the wheel tracks to the helicopter pads pass through the middle of
// the eastern one at z -13, so all three have to move together.
void AddPerimeter(Site& site, const Base& base) {
    site.Run(base.wall, {{-6.4f, 30}, {-32, 30}, {-32, -30}, {32, -30}, {32, -17}}, 4.3f);
    site.Run(base.wall, {{32, -9}, {32, 30}, {6.4f, 30}}, 4.3f);
    site.Put(Gateway(base.name, base.paint), {0, 30});
    site.Put(BoomGate(), {-4.2f, 28});
    site.Put(SandbagNest(), {-8, 34});
    site.Put(ConcreteBarrier(3), {6.5f, 35}, 70);
    site.Put(ConcreteBarrier(3), {7.5f, 39}, 80);
    for (const Spot spot : {Spot{-13, 36}, {-17, 35}, {-21, 37}, {12, 36}, {16, 37}, {20, 35}}) {
        site.Put(TankTrap(), spot, spot.x * 17);
    }
    site.Put(TrafficCone(), {3.2f, 27});
    site.Put(TrafficCone(), {3.4f, 32}, 30);
    site.Put(Floodlight(), {-7, 27.5f}, 150);
    site.Put(Floodlight(), {30, -7}, -60);
}

/// Builds the south end of the camp, where soldiers appear.
void AddQuarters(Site& site, const Base& base, MapSites& sites) {
    site.Put(Cabin(base.paint), {-8, -24});
    site.Put(Cabin(base.paint.Shaded(1.1f)), {7, -24});
    site.Put(Bench(), {-11, -20.6f});
    site.Put(Cases(base.paint), {10.5f, -20.6f}, 8);
    site.Put(RadioMast(17), {-18, -26});
    site.Put(Generator(), {-15, -22}, 90);
    site.Put(Jerrycans(Paints::Ochre), {-15, -20}, 20);
    site.Put(Tent(base.canvas), {-25.5f, -21}, 90);
    site.Put(Tent(base.canvas.Shaded(0.92f)), {-25.5f, -14}, 90);
    site.Put(Campfire(), {-17, -15}, 200);
    site.Put(Container(Paints::Olive), {19, -26.5f});
    site.Put(Container(Paints::Rust), {26.5f, -26.5f});
    // Rests on the two containers before it: its height is theirs, and its x of 23 lies about
    // midway between 19 and 26.5.
    site.Put(Container(Paints::Blue), {23, -26.5f, ContainerSize.y}, 3);
    site.WheelTracks({{1, 0}, {2.5f, -6}, {9, -12}, {22, -13}, {44, -13}});
    // The areas are 4 m wide and 3 m deep, so these three meet edge to edge without overlapping.
    for (const Spot spot : {Spot{-2, -13}, {2, -13}, {0, -10}}) {
        sites.spawnAreas.push_back({site.PointAt(spot), {4, 1, 3}});
    }
}

void AddAidPost(Site site, const Base& base, MapSites& sites) {
    site.Put(AidTent(Lerp(base.canvas, Paints::Chalk, 0.6f)), {});
    site.Put(Signboard(Service::Aid), {-2.6f, 5.2f}, 90);
    site.Put(Cases(Paints::Chalk.Shaded(0.8f)), {2.3f, 4.4f}, 15);
    site.Run(Duckboards, {{0, 3}, {0, 7}});
    site.Put(Sandbags(4), {4.1f, 0.5f}, 90);
    site.Put(Sandbags(4), {-4.1f, 0.5f}, 90);
    // Set 1 m toward the street, so the zone runs from z -3.5 to 5.5 and takes in the front of the
    // tent as well as its inside.
    sites.healZones.push_back(site.VolumeAt({0, 1}, {4.6f, 3, 9}));
}

void AddArmoury(Site site, const Base& base, MapSites& sites) {
    site.Put(CamouflageNet({8, 7}, base.canvas), {});
    site.Put(AmmunitionCrates(), {2.2f, 0.6f}, 82);
    site.Put(AmmunitionCrates(), {-0.8f, -2.2f}, 5);
    site.Put(CrateStack(), {2.6f, -2.4f}, 20);
    site.Put(FieldDesk(), {-2.6f, -0.2f}, 90);
    site.Put(RifleRack(), {3.4f, 2.4f}, -80);
    site.Put(Cases(Paints::Olive), {-3.2f, 2.6f}, 100);
    site.Put(Signboard(Service::Ammunition), {4.4f, 4}, 90);
    sites.ammunitionZones.push_back(site.VolumeAt({0, 1}, {8, 3, 8}));
}

void AddWorkshop(Site site, const Base& base, MapSites& sites) {
    site.Put(Paving({10, 15}, 2.5f), {});
    site.Put(Shelter({9, 13}, base.paint), {});
    site.Put(Signboard(Service::Repair), {-5.6f, 8}, 90);
    site.Put(Barrels(Paints::Ochre), {-6, -3}, 90);
    site.Put(Tyres(), {5.8f, 5.5f});
    site.Put(Jerrycans(Paints::Olive), {5.7f, 3.4f}, 80);
    site.Put(Crate(), {6, -4}, 20);
    sites.repairZones.push_back(site.VolumeAt({}, {9, 6, 14}));
}

ParkSite AddVehiclePark(Site site, const Base& base) {
    constexpr Vec3 Slot{4.6f, 4, 12};
    constexpr Spot Spawner{-4.5f, 12};
    ParkSite park{.spawner = site.VolumeAt(Spawner, SpawnerSize)};
    // The sign stands between the spawner and the gate, because soldiers who come from the cabins look toward the gate.
    const float gateward = base.vehiclePark.x < 0 ? -1 : 1;
    site.Put(Signboard(Service::Vehicles), {Spawner.x + 2 * gateward, Spawner.z}, 90);
    site.Put(Marking({SpawnerSize.x, SpawnerSize.z}, Paints::Yellow), Spawner);
    site.Put(Paving({21, 14}), {});
    for (const float x : {-7.5f, -2.5f, 2.5f, 7.5f}) {
        site.Put(Marking({Slot.x, Slot.z}, Paints::Chalk), {x, 0, 0.04f});
        // Slots are 4.6 m wide and 5 m apart, which leaves 0.4 m between neighbours. The marking
        // and the slot are both raised by 0.04 m to lie on top of the paving.
        park.slots.push_back(site.VolumeAt({x, 0, 0.04f}, Slot));
    }
    site.Paint(Ground::Track, {-9, 7}, {9, 22});
    site.WheelTracks({{2.5f, 2}, {2, 14}, {-2, 21}, {-9, 24}});
    return park;
}

// Works in the camp's axes and not in those of a lot, so the pads keep their place whichever way a
// map assigns its lots. Each pad serves both as a parking slot and as a repair zone.
ParkSite AddHelicopterPark(Site& site, MapSites& sites) {
    constexpr Vec3 Slot{16, 6, 18};
    ParkSite park{.forHelicopters = true, .spawner = site.VolumeAt({37, -9}, SpawnerSize)};
    site.Put(Signboard(Service::Helicopters), {39, -9}, -90);
    site.Put(Marking({SpawnerSize.x, SpawnerSize.z}, Paints::Yellow), {37, -9});
    site.Put(StorageTank(1.8f, 2.6f, Paints::Olive), {36.5f, -25});
    site.Put(Drums(Paints::Ochre), {38.8f, -23}, 40);
    for (const float z : {-17.0f, 17.0f}) {
        site.Put(Helipad(), {56, z});
        park.slots.push_back(site.VolumeAt({56, z, 0.12f}, Slot));
        sites.repairZones.push_back(site.VolumeAt({56, z}, Slot));
    }
    return park;
}

}  // namespace

void Base::Level(Land& land) const {
    // The middle lies 18 m east of the camp's, so that the level ground reaches x 66 and holds the
    // pads at x 56.
    land.Level({center + Vec2(18, 2), {48, 32}, 0, 6}, 40);
}

Route Base::RoadTo(const Route& onward) const {
    // These points are relative to the camp, but `onward` is in the map's coordinates and is
    // appended unchanged. With the camp at (0, -190), the road passes the gate at (0, -160) and
    // goes on from (0, -135).
    Route route{center + Vec2(0, -19), center, center + Vec2(0, 30), center + Vec2(0, 55)};
    route.insert(route.end(), onward.begin(), onward.end());
    return route;
}

Route Base::RoadTo(Turn turn, const Route& onward) const {
    // The value of Turn is the sign of x. Left from a camp at (0, -190) gives (0, -150), (-6,
    // -135) and (-22, -128).
    const Vec2 side(static_cast<float>(turn), 1);
    Route route{center + Vec2(0, 40), center + side * Vec2(6, 55), center + side * Vec2(22, 62)};
    route.insert(route.end(), onward.begin(), onward.end());
    return route;
}

void Base::Build(Layout& layout) const {
    Site site(layout, {center});
    site.Paint(Ground::Track, {-11, -21}, {11, -11}, 2);
    site.Footpath({{-22, -17}, {-8, -15}});
    site.Footpath({{0, -4}, {8, -12}, {22, -13}, {46, -13}}, 4.5f);
    site.Footpath({{42, -13}, {43, 4}, {50, 12}}, 3);
    layout.land.Reserve({center + Vec2(16, 0), {52, 31}});
    MapSites& sites = layout.blueprint.sites;
    AddPerimeter(site, *this);
    AddQuarters(site, *this, sites);
    AddAidPost(SiteOf(layout, *this, aidPost), *this, sites);
    AddArmoury(SiteOf(layout, *this, armoury), *this, sites);
    AddWorkshop(SiteOf(layout, *this, workshop), *this, sites);
    // This replaces the whole list, with the vehicle park first and the helicopter park second.
    // The pads' repair zones are added here too, and so come after the workshop's.
    sites.parks = {AddVehiclePark(SiteOf(layout, *this, vehiclePark), *this), AddHelicopterPark(site, sites)};
}

}  // namespace Content::Maps
