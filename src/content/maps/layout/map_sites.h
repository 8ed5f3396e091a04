/// Where things are on a map, as plain data in world space. The match attaches its behaviour to these.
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

/// Where one enemy starts. All its positions lie on the navigation mesh.
struct EnemyPoint {
    Vec3 position;
    float yaw = 0;  ///< degrees
    /// A patrol's round, its start included; a guard's other posts; none for an action point.
    std::vector<Vec3> waypoints;
};

/// Numbered like the match's task types and classes.
enum class TaskKind { Area, Residential, Patrol };
enum class TaskGrade { Bronze, Silver, Gold };

struct TaskSite {
    TaskKind kind = TaskKind::Area;
    TaskGrade grade = TaskGrade::Bronze;
    std::string nameKey;
    int enemyFamily = 0;  ///< The skins of its patrols and guards: 0 or 1.
    Vec3 center;          ///< On the ground.
    Pose approach;        ///< Eye level, where a soldier who comes from the base first sees it whole.
    std::vector<EnemyPoint> patrols;
    std::vector<EnemyPoint> guards;
    std::vector<EnemyPoint> actions;
};

/// Where vehicles are called, and where they appear.
struct ParkSite {
    bool forHelicopters = false;
    Volume spawner;
    std::vector<Volume> slots;  ///< Each stands on the ground; its yaw is the way out.
};

/// A deathmatch map has only `area`, `spawnAreas`, `overview` and `ammunitionZones`.
struct MapSites {
    /// As (x, z), and square: what the top-down picture covers, and on a co-operative map the area of operations.
    Rect area;
    /// Unrotated, with their centres on the ground. A soldier may stand wherever they have room.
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
