/*
 * Builds the scene of an operation: first the basics that both modes share, then alerts, vehicle
 * services and the base marker, and last the MultiplayerManager, which is given the other
 * managers. The tasks become a tree of entities: the task manager has a child for each type, a
 * type has a child for each place, and a place holds three groups of enemies.
 */
#include "content/maps/map_pictures.h"
#include "content/scenes/match/match_parts.h"
#include "content/scenes/match/match_scenes.h"
#include "content/scenes/match/outdoors.h"
#include "content/screens/deathmatch/feed_screens.h"
#include "content/screens/hud/hud.h"
#include "engine/render/renderer.h"
#include "game/match/combat/alert_management.h"
#include "game/match/operation/multiplayer_manager.h"
#include "game/match/operation/sandbox_task_manager.h"
#include "game/match/operation/task_information.h"
#include "game/match/soldier/game_controller.h"
#include "game/services/rooms/game_values.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2;
using namespace GameManagement;

// Stores the points as entities: a start is a child of the group, and its waypoints are children
// of the start, in the order of the list. With no points, the group is still added, but stays
// empty.
void AddEnemyGroup(Entity& enemies, std::string name, const std::vector<Maps::EnemyPoint>& points) {
    Entity& group = enemies.AddChild(std::move(name));
    for (const Maps::EnemyPoint& point : points) {
        Entity& start = group.AddChild("Point").SetPose(point.position, Euler(0, point.yaw, 0));
        for (const Vec3& waypoint : point.waypoints) {
            start.AddChild("Waypoint").SetPosition(waypoint);
        }
    }
}

TaskInformation& AddLocation(Entity& typeRoot, const Maps::TaskSite& site) {
    Entity& place = typeRoot.AddChild(site.nameKey).SetPosition(site.center);
    Entity& enemies = place.AddChild("Enemies");
    AddEnemyGroup(enemies, "Patrols", site.patrols);
    AddEnemyGroup(enemies, "Guards", site.guards);
    AddEnemyGroup(enemies, "Actions", site.actions);

    TaskInformation& location = place.Add<TaskInformation>();
    // The index counts within one type, not over all tasks. If three sites have the kinds 0, 1 and
    // 0, their places get the ids 0, 0 and 1.
    location.mapId = place.SiblingIndex();
    location.fullmapReferance = place;
    // The place's name key follows from the task's: "taskOrlavaRadar" is at "placeOrlavaRadar".
    AddPlaceName(place, "place" + site.nameKey.substr(std::string_view("task").size()));
    // The casts copy the numbers, so the enums of the sites and of the game must keep the same
    // values.
    location.taskGeneral = {.nameRef = site.nameKey,
                            .type = static_cast<TaskType>(site.kind),
                            .taskClass = static_cast<TaskClass>(site.grade),
                            .enemyType = site.enemyFamily};
    return location;
}

SandboxTaskManager& AddTasks(Maps::MapId id, const Maps::BuiltMap& map) {
    Entity& tasks = CreateEntity("Sandbox Task Manager").SetTag("SandboxTaskManager");
    // A site's kind is used as a child index below, so this order must match it: kind 0 goes under
    // "Area", 1 under "Residential" and 2 under "Patrol".
    for (const char* type : {"Area", "Residential", "Patrol"}) {
        tasks.AddChild(type);
    }
    // The task's index also selects its props and its picture, so taskProps must have an entry for
    // each site, in the same order.
    for (int index = 0; index < std::ssize(map.sites.tasks); ++index) {
        const Maps::TaskSite& site = map.sites.tasks[index];
        TaskInformation& location = AddLocation(*tasks.Child(static_cast<int>(site.kind)), site);
        location.props = map.taskProps[index];
        location.taskGeneral.taskBackground = Ui::Picture::Of(Maps::TaskPicture(id, index));
        Shared<Renderer>().PreparePicture(Maps::TaskPicture(id, index));
    }
    // The manager is added last, so that all places are in the tree when it is created.
    SandboxTaskManager& manager = tasks.Add<SandboxTaskManager>();
    manager.m_TaskChances = {50, 30, 20};
    return manager;
}

}  // namespace

void BuildOperationScene(Maps::MapId map) {
    const MatchBasics basics = BuildMatchBasics(map, GameValues::GameMode::Sandbox);
    basics.gameController->respawn = true;
    basics.gameController->respawnTime = GameValues::PLAYER_RESPAWN_TIME;
    basics.gameController->GetEntity().Add<AlertManagement>();
    AddVehicleServices(basics.map.sites);
    RoomNoticeScreen();
    // The map needs at least one spawn area, because front() of an empty vector is undefined.
    AddBaseMarker(CreateEntity("Base").SetPosition(basics.map.sites.spawnAreas.front().center));

    auto& manager =
        CreateEntity("MultiplayerManager").SetTag("MultiplayerManager").Add<Kestrum::Networking::MultiplayerManager>();
    // These fields are set after Add, so the manager's constructor cannot rely on them.
    manager.sandbox.spawnPoints = basics.spawnPoints;
    manager.gameController = basics.gameController;
    manager.worldManager = AddWorldManager(map, basics.map, *basics.sky);
    manager.sandboxTaskManager = AddTasks(map, basics.map);
}

}  // namespace Content
