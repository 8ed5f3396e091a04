/// The places on a map that matter to a match, as plain data in world space. The match adds their behaviour.
#pragma once

#include <string>
#include <vector>

#include "engine/core/math.h"
#include "game/base/framework/engine.h"

namespace Content::Maps {

/// The N of the scene "game_scene_N".
enum class MapId { Marusha, Orlava, PortSelmin, KarstDepot };
inline constexpr int MapCount = 4;

/// An upright box.
struct Volume {
    Vec3 center;
    Vec3 size;
    float yaw = 0;  ///< degrees
};

/// Where one enemy starts, and where he goes. All these positions lie on the navigation mesh.
struct EnemyPoint {
    Vec3 position;
    float yaw = 0;  ///< degrees
    /// For a patrol, its whole round, start included. For a guard, his other posts. Empty for TaskSite::actions.
    std::vector<Vec3> waypoints;
};

/// Numbered like the match's task types and classes.
enum class TaskKind { Area, Residential, Patrol };
enum class TaskGrade { Bronze, Silver, Gold };

struct TaskSite {
    TaskKind kind = TaskKind::Area;
    TaskGrade grade = TaskGrade::Bronze;
    std::string nameKey;
    int enemyFamily = 0;  ///< Which skins the task's patrols and guards have: 0 or 1.
    Vec3 center;          ///< On the ground.
    Pose approach;        ///< A soldier's first view of the whole site when he comes from the base.
    std::vector<EnemyPoint> patrols;
    std::vector<EnemyPoint> guards;
    std::vector<EnemyPoint> actions;
};

/// Where players call vehicles, and where the vehicles appear.
struct ParkSite {
    bool forHelicopters = false;
    Volume spawner;
    std::vector<Volume> slots;  ///< Parking spaces on the ground; their yaw points to the way out.
};

/// A deathmatch map has only `area`, `spawnAreas`, `overview` and `ammunitionZones`.
struct MapSites {
    /// The square, as (x, z), that the top-down picture covers. On a co-operative map it is the area of operations.
    Rect area;
    /// Unrotated boxes with their centres on the ground. A soldier may start anywhere inside, if there is room.
    std::vector<Volume> spawnAreas;
    Pose overview;  ///< A camera with a good view of the place.

    std::vector<Volume> ammunitionZones;
    std::vector<Volume> healZones;
    std::vector<Volume> repairZones;
    std::vector<ParkSite> parks;
    std::vector<Vec3> boundMarkers;    ///< The four corners of `area`.
    std::vector<Volume> fallingZones;  ///< Deadly: under the ground, and in deep water.
    std::vector<TaskSite> tasks;
};

}  // namespace Content::Maps
