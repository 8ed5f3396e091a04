/*
 * Sets up a bare practice ground high above the Marusha map. Every player who enters gets a copy
 * of the obstacles built in their own App, while enemies are created once, as room objects,
 * through the master's App. Positions for players and enemies come from At, which measures from
 * the middle of the map's area.
 */
#include "support/playtest/range.h"

#include "content/maps/maps.h"
#include "engine/mesh/primitives.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "engine/render/mesh_renderer.h"
#include "game/base/framework/game_layers.h"
#include "game/match/operation/sandbox_task.h"
#include "online/replication/relay_service.h"

namespace Testing {
namespace {

using namespace Engine;
namespace GameLayers = Kestrum::Morvask2::GameLayers;

constexpr float Altitude = 400;  ///< m
constexpr float Side = 160;      ///< m

void Build(std::vector<Obstacle> obstacles) {
    // The ground is one more box: its foot at -1 and its height of 1 put its top at 0, level with
    // the range's origin. The list is a copy, so the caller's obstacles do not gain a ground.
    obstacles.push_back({{0, -1, 0}, {Side, 1, Side}, GameLayers::TERRAIN, 0, "Dirt"});
    Entity& range = CreateEntity("Range").SetPosition(Range::At(0, 0));
    for (const Obstacle& obstacle : obstacles) {
        Entity& box = range.AddChild("Obstacle").SetLayer(obstacle.layer);
        // An obstacle is given by its foot but posed by its middle: a box 3 m high with its foot
        // at 0 is centred at 1.5.
        box.SetLocalPose(obstacle.foot + Axis::Up * obstacle.size.y / 2.0f, Euler(0, obstacle.yaw, 0));
        box.Add<Collider>(ColliderShape::Box(obstacle.size)).material.name = obstacle.material;
        box.Add<MeshRenderer>(Box(obstacle.size).Paint(Color::Hex(0x9A8F78)).ToSharedMesh());
    }
    // This comes after the loop because the navigation mesh is made from the boxes below the
    // range.
    range.Add<NavigationSurface>(std::make_shared<NavigationMesh>(Navigation::CollectScenery(range)));
}

}  // namespace

// Enter uses the room and the obstacles, so both must be initialised before master, and hands
// needs master in turn.
Range::Range(std::vector<Obstacle> obstacles, MatchSettings settings, const PlayerSetup& setup)
    : room(world, std::move(settings)),
      obstacles(std::move(obstacles)),
      master(Enter("wolf", At(0, -60), setup)),
      hands(world, master) {}

Vec3 Range::At(float east, float north) {
    const Vec2 middle = Content::Maps::PrepareMap(Content::Maps::MapId::Marusha).area.Center();
    return {middle.x + east, Altitude, middle.y + north};
}

Player& Range::Enter(std::string name, Vec3 position, const PlayerSetup& setup) {
    Player& player = room.Enter(std::move(name), setup);
    // The ground is built before the soldier is placed, so that there is something to stand on at
    // that height.
    player.Inside([&] { Build(obstacles); });
    SoldierControls(world, player).PlaceAt(position);
    return player;
}

EnemyRef Range::AddEnemy(Vec3 position, float yaw, EnemyType type, bool launcher) {
    return AddEnemy(position, yaw, {static_cast<int>(type), 0, 0, 0, launcher});
}

EnemyRef Range::AddEnemy(Vec3 position, float yaw, Online::RelayArray data) {
    // The master's App is made current so that the room object is created from there; the returned
    // reference is to the master's own copy of the enemy.
    const App::Scope scope(master.GetApp());
    return Online::Relay()
        .CreateRoomObject(Kestrum::Morvask2::GameManagement::EnemyTemplatePath, position, Euler(0, yaw, 0),
                          std::move(data))
        ->Get<Kestrum::Morvask2::Enemy::EnemyBehaviour>();
}

// Measures simulated time in whole frames: 0 if the condition already holds, and an exception
// after 60 s.
double Range::TimeUntil(const std::function<bool()>& condition) {
    const Duration start = world.clock.Now();
    world.RunUntil(condition, 60s);
    return ToSeconds(world.clock.Now() - start);
}

}  // namespace Testing
