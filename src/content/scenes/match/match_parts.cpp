#include "content/scenes/match/match_parts.h"

#include "content/maps/map_pictures.h"
#include "content/screens/hud/hud.h"
#include "content/screens/startup/notices.h"
#include "content/sounds/sounds.h"
#include "content/templates/soldier/soldier.h"
#include "engine/audio/audio_source.h"
#include "engine/physics/collider.h"
#include "engine/render/camera.h"
#include "engine/render/particles.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "engine/render/terrain.h"
#include "game/base/framework/game_layers.h"
#include "game/match/mode/spawn_point.h"
#include "game/match/soldier/camera/terrain_quality_manager.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/interaction/interactive_collider.h"
#include "game/match/soldier/interaction/interactive_door.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/triggers/falling_trigger.h"
#include "game/match/triggers/medic_area_collider.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_park.h"
#include "game/match/world/dazzled_eye.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using namespace GameCore;
using namespace GameManagement;

Entity& AddZone(Entity& parent, std::string name, const Maps::Volume& volume) {
    Entity& zone = parent.AddChild(std::move(name)).SetPose(volume.center, Euler(0, volume.yaw, 0));
    zone.Add<Collider>(ColliderShape::Box(volume.size), Solidity::Trigger);
    return zone;
}

InteractiveCollider& AddInteraction(Entity& parent, std::string name, const Maps::Volume& volume, Interactive kind) {
    auto& zone = AddZone(parent, std::move(name), volume).SetTag(InteractiveTag).Add<InteractiveCollider>(kind);
    // `thing` is what the player uses. It is in the middle of the zone.
    const Vec3 reach = glm::min(volume.size / 4.0f, Vec3(1.5f));
    zone.thing = {-reach, reach};
    return zone;
}

void AddDoor(Entity& parent, const Maps::BuiltDoor& built) {
    InteractiveCollider& zone = AddInteraction(parent, "Door", built.zone, Interactive::door);
    zone.GetEntity().Add<AudioSource>(
        AudioSettings{.clip = Sounds::Door(), .spatialBlend = 1, .minDistance = 2, .maxDistance = 30});
    zone.door = zone.GetEntity().Add<InteractiveDoor>();
    zone.door->_doorModel = built.leaf;
    zone.door->openVector = built.openAngles;
}

void AddZones(const Maps::BuiltMap& map) {
    Entity& zones = CreateEntity("Zones");
    for (const Maps::BuiltDoor& door : map.doors) {
        AddDoor(zones, door);
    }
    for (const Maps::Volume& volume : map.sites.ammunitionZones) {
        AddInteraction(zones, "Ammunition", volume, Interactive::AmmoSupply);
    }
    for (const Maps::Volume& volume : map.sites.healZones) {
        AddZone(zones, "Heal zone", volume).Add<MedicAreaCollider>();
    }
    for (const Maps::Volume& volume : map.sites.fallingZones) {
        AddZone(zones, "Falling zone", volume).Add<FallingTrigger>();
    }
}

Entity& AddPark(Entity& parks, const Maps::ParkSite& site) {
    constexpr float Approach = 20;  // A helicopter below this height above a pad occupies it (m).
    Entity& park = parks.AddChild(site.forHelicopters ? "Pads" : "Park");
    park.Add<VehicleParkManager>();
    for (const Maps::Volume& place : site.slots) {
        const Vec3 middle = Axis::Up * place.size.y / 2.0f;
        Entity& slot = park.AddChild("Slot").SetPose(place.center - middle, Euler(0, place.yaw, 0));
        slot.Add<ParkSlot>();
        const Vec3 watched(place.size.x, site.forHelicopters ? Approach : place.size.y, place.size.z);
        slot.Add<Collider>(ColliderShape::Box(watched, Axis::Up * watched.y / 2.0f), Solidity::Trigger);
    }
    return park;
}

std::vector<Ref<SpawnPoint>> AddSpawnPoints(const Maps::MapSites& sites) {
    Entity& holder = CreateEntity("Spawn points");
    std::vector<Ref<SpawnPoint>> points;
    for (const Maps::Volume& area : sites.spawnAreas) {
        auto& point =
            holder.AddChild("Spawn point").SetPosition(area.center).SetLocalScale(area.size).Add<SpawnPoint>();
        // With a higher limit, the top of a crate could count as the ground.
        point.groundSnapLimit = area.size.y / 2;
        points.emplace_back(point);
    }
    return points;
}

/// The ring glows, because paint would be invisible at night and in rain.
void AddGlowingRing(Entity& zone, const Maps::Volume& volume) {
    constexpr float AboveGround = 0.06f;  // m
    ParticleSettings ring{.loops = false, .burst = 1, .lifetime{Infinity}, .size{0.9f * volume.size.x}};
    ring.color = Color::Hex(0xFFC23A, 0.95f);
    ring.look = {Sprite::Ring, SpriteLighting::Glowing};
    ring.facing = ParticleFacing::Flat;
    zone.AddChild("Ring").SetLocalPosition({0, AboveGround - volume.size.y / 2, 0}).Add<ParticleSystem>(ring);
}

}  // namespace

void AddVehicleServices(const Maps::MapSites& sites) {
    // How far the zone reaches beyond the ring (m), so that players can use it while a tank covers the ring.
    constexpr float BesideTheRing = 1;
    Entity& parks = CreateEntity("Parks");
    parks.Add<VehicleSpawnManager>();
    Entity& zones = CreateEntity("Vehicle zones");
    for (const Maps::ParkSite& site : sites.parks) {
        const Interactive kind = site.forHelicopters ? Interactive::HelicopterSpawner : Interactive::vehicleSpawner;
        Maps::Volume zone = site.spawner;
        zone.size += 2 * BesideTheRing * Vec3(1, 0, 1);
        InteractiveCollider& spawner = AddInteraction(zones, "Spawner", zone, kind);
        const Vec3 reach = site.spawner.size / 2.0f;
        // The whole ring is the thing to use. If it were smaller, a car on the ring would be nearer, and would come
        // first.
        spawner.thing = {-reach, reach};
        const Ref<VehicleParkManager> park = AddPark(parks, site).Get<VehicleParkManager>();
        spawner.vehSpawnManager = park->GetEntity();
        // While the player's own vehicle is here, no prompt to call one may hide the prompt to enter it.
        spawner.isAvailable = [park](int) { return !park->HoldsOwnVehicle(); };
        // Players who already have a vehicle cannot call another. So a car on the ring gets the prompt instead.
        spawner.refuses = [](const Player::PlayerBehaviour& soldier) {
            return static_cast<bool>(Vehicle::VehicleBehaviour::OwnedBy(soldier.userId));
        };
        AddVehicleParkMarker(spawner.GetEntity(), site.forHelicopters);
        AddGlowingRing(spawner.GetEntity(), site.spawner);
    }
    for (const Maps::Volume& volume : sites.repairZones) {
        AddZone(zones, "Repair zone", volume).Add<VehicleRepairCollider>();
    }
}

MatchBasics BuildMatchBasics(Maps::MapId map, GameValues::GameMode mode) {
    Shared<Renderer>().PreparePicture(Maps::TopDownPicture(map));
    MatchBasics basics{.map = Maps::BuildMap(map)};
    for (const Ref<Terrain>& terrain : basics.map.root->GetAllInChildren<Terrain>()) {
        terrain->GetEntity().Add<Options::TerrainQualityManager>();
    }
    basics.sky = CreateEntity("Sky").SetTag("Sky").Add<Sky>();
    basics.sky->GetEntity().Add<Kestrum::Morvask2::World::DazzledEye>().sky = basics.sky;
    basics.mode = CreateEntity("GameModeHelper").Add<GameModeHelper>();
    basics.mode->gameMode = mode;
    AddHudManager(*basics.mode, map);
    basics.gameController = CreateEntity("GameController").SetTag("GameController").Add<GameController>();
    basics.spawnPoints = AddSpawnPoints(basics.map.sites);
    AddZones(basics.map);
    AddSoldierServices();
    ToastScreen();
    return basics;
}

Camera& AddOverviewCamera(const Maps::MapSites& sites, int priority) {
    Camera& camera =
        CreateEntity("Overview camera").SetPose(sites.overview.position, sites.overview.rotation).Add<Camera>();
    camera.farPlane = Maps::SkylineDistance;
    camera.priority = priority;
    return camera;
}

}  // namespace Content
