#include "content/maps/places/base.h"

#include "content/maps/kit/kit.h"

namespace Content::Maps {
namespace {

void AddPerimeter(Site& site, const Base& base) {
    site.Run(base.wall, {{-5, 30}, {-32, 30}, {-32, -30}, {32, -30}, {32, -17}}, 4.3f);
    site.Run(base.wall, {{32, -9}, {32, 30}, {5, 30}}, 4.3f);
    site.Put(Watchtower(), {-27.5f, 26});
    site.Put(Watchtower(), {9.5f, 26.5f}, -90);
    site.Put(BoomGate(), {-4.6f, 28});
    site.Put(SandbagNest(), {-8, 34});
    site.Put(ConcreteBarrier(3), {6.5f, 35}, 70);
    site.Put(ConcreteBarrier(3), {7.5f, 39}, 80);
    for (const Spot spot : {Spot{-13, 36}, {-17, 35}, {-21, 37}, {12, 36}, {16, 37}, {20, 35}}) {
        site.Put(TankTrap(), spot, spot.x * 17);
    }
    site.Put(Floodlight(), {-7, 26}, 150);
    site.Put(Floodlight(), {7, -6}, -110);
    site.Put(Floodlight(), {30, -7}, -60);
}

void AddQuarters(Site& site, const Base& base, MapSites& sites) {
    site.Put(Cabin(base.paint), {-8, -24});
    site.Put(Cabin(base.paint.Shaded(1.1f)), {7, -24});
    site.Put(Bench(), {-11, -20.6f});
    site.Put(Flagpole(Paints::Blue), {-5.5f, 8});
    site.Put(Pickup(base.paint), {-11.5f, -9}, 25);
    site.Put(Barrels(Paints::Olive), {6.6f, -8}, 75);
    site.Put(Pallet(base.canvas), {9, -10}, 15);
    site.Put(RadioMast(17), {-18, -26});
    site.Put(Generator(), {-15, -22}, 90);
    site.Put(Tent(base.canvas), {-25.5f, -20}, 90);
    site.Put(Tent(base.canvas.Shaded(0.92f)), {-25.5f, -12}, 90);
    site.Put(Tent(base.canvas), {-25.5f, -4}, 90);
    site.Put(Campfire(), {-17, -13}, 200);
    site.Put(Container(Paints::Olive), {19, -26.5f});
    site.Put(Container(Paints::Rust), {26.5f, -26.5f});
    site.Put(Container(Paints::Blue), {23, -26.5f, ContainerSize.y}, 3);
    for (const Spot spot : {Spot{-3, -13}, {3, -13}, {0, -9}}) {
        sites.spawnAreas.push_back({site.PointAt(spot), {4, 1, 3}});
    }
}

void AddServices(Site& site, const Base& base, MapSites& sites) {
    site.Put(Tent(Lerp(base.canvas, Paints::Chalk, 0.6f)), {-12, 1}, 90);
    site.Put(Signboard(Service::Aid), {-7, 4}, 160);
    site.Put(Sandbags(4), {-12, -3.4f});
    sites.healZones.push_back(site.VolumeAt({-11, 1}, {9, 3, 4.6f}));

    site.Put(CamouflageNet({8, 7}, base.canvas), {10, 0});
    site.Put(AmmunitionCrates(), {9, 1.6f}, 8);
    site.Put(AmmunitionCrates(), {12.2f, -0.6f}, 85);
    site.Put(CrateStack(), {12, 2.6f}, 20);
    site.Put(FieldDesk(), {10, -2.4f});
    site.Put(Signboard(Service::Ammunition), {6, 3.4f}, -160);
    sites.ammunitionZones.push_back(site.VolumeAt({9, 0}, {6, 3, 6}));

    site.Put(Paving({15, 10}), {-15, 16});
    site.Put(Shelter({9, 13}, base.paint), {-15, 16}, 90);
    site.Put(Signboard(Service::Repair), {-7, 22}, 160);
    site.Put(Barrels(Paints::Red), {-18, 22.4f});
    site.Put(Tyres(), {-9.5f, 10});
    site.Put(Crate(), {-20, 9.6f}, 20);
    site.Put(Truck(base.paint), {-27, 9}, 172);
    site.Put(Tank(base.paint), {-15, 26.3f}, 90);
    sites.repairZones.push_back(site.VolumeAt({-15, 16}, {14, 6, 9}));
}

void AddParks(Site& site, MapSites& sites) {
    constexpr Vec3 VehicleSlot{4.6f, 4, 12};
    constexpr Vec3 HelicopterSlot{16, 6, 18};
    constexpr Vec3 SpawnerSize{3.5f, 3, 3.5f};
    ParkSite vehicles{.spawner = site.VolumeAt({7, 10}, SpawnerSize)};
    site.Put(Signboard(Service::Vehicles), {7, 12}, 180);
    site.Put(Marking({3.5f, 3.5f}, Paints::Yellow), {7, 10});
    site.Put(Paving({14, 16}), {23.5f, 14});
    for (const float z : {9.0f, 14.0f, 19.0f}) {
        site.Put(Marking({VehicleSlot.x, VehicleSlot.z}, Paints::Chalk), {23.5f, z, 0.04f}, -90);
        vehicles.slots.push_back(site.VolumeAt({23.5f, z, 0.04f}, VehicleSlot, -90));
    }
    site.Put(Marking({VehicleSlot.x, VehicleSlot.z}, Paints::Chalk), {20, -4});
    vehicles.slots.push_back(site.VolumeAt({20, -4}, VehicleSlot));

    ParkSite helicopters{.forHelicopters = true, .spawner = site.VolumeAt({37, -9}, SpawnerSize)};
    site.Put(Signboard(Service::Helicopters), {39, -9}, -90);
    site.Put(Marking({3.5f, 3.5f}, Paints::Yellow), {37, -9});
    site.Put(Truck(Paints::Olive, Load::Tank), {36.5f, -24});
    for (const float z : {-17.0f, 17.0f}) {
        site.Put(Helipad(), {56, z});
        helicopters.slots.push_back(site.VolumeAt({56, z, 0.12f}, HelicopterSlot));
        sites.repairZones.push_back(site.VolumeAt({56, z}, HelicopterSlot));
    }
    sites.parks = {vehicles, helicopters};
}

}  // namespace

void Base::Level(Land& land) const {
    land.Level({center + Vec2(18, 2), {48, 32}, 0, 6}, 40);
}

Route Base::RoadTo(const Route& onward) const {
    Route route{center + Vec2(0, -19), center, center + Vec2(0, 30), center + Vec2(0, 55)};
    route.insert(route.end(), onward.begin(), onward.end());
    return route;
}

void Base::Build(Layout& layout) const {
    Site site(layout, {center});
    site.Paint(Ground::Track, {-19, -21}, {29, 6}, 2.5f);
    site.Paint(Ground::Track, {-24, 6}, {20, 24}, 2.5f);
    site.Footpath({{28, -13}, {46, -13}}, 5);
    site.Footpath({{42, -13}, {43, 4}, {50, 12}}, 3);
    layout.land.Reserve({center + Vec2(16, 0), {52, 31}});
    MapSites& sites = layout.blueprint.sites;
    AddPerimeter(site, *this);
    AddQuarters(site, *this, sites);
    AddServices(site, *this, sites);
    AddParks(site, sites);
}

}  // namespace Content::Maps
