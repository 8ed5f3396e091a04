#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/core/json.h"
#include "engine/scene/entity.h"
#include "game/match/enemies/state.h"
#include "rules/item_kinds.h"

/// The tables of data/enemies: how each class of enemy moves, senses, shoots and thinks.
namespace Kestrum::Morvask2::EnemyAI {

struct GeneralStats {
    float patrolSpeed = 2;              ///< m/s
    float chaseSpeed = 5;               ///< m/s, while searching or closing in
    float evadeSpeed = 15;              ///< m/s, on the way to cover, but no faster than the running clip
    float patrolWaitTime = 2;           ///< s at each waypoint
    float angleDeadzone = 5;            ///< degrees; smaller turns need no clip
    float speedDampTime = 0.4f;         ///< s
    float angularSpeedDampTime = 0.2f;  ///< s
    float angleResponseTime = 0.2f;     ///< how long a turn should take (s)
    float aboveCoverHeight = 1.5f;      ///< height of the eyes above the feet (m)
    LayerMask obstacleMask = 0;
    LayerMask coverMask = 0;
    LayerMask shotMask = 0;
    LayerMask targetDedector = 0;  ///< The layers on which soldiers are found.

    LayerMask SightBlockers() const { return obstacleMask | coverMask; }
};

struct ClassStats {
    enum class WeaponType { NONE, SHORT, LONG };

    WeaponType weaponType = WeaponType::NONE;
    float bulletDamage = 0;      ///< For `FarAttackAction`; other shots take their weapon's damage.
    float shotRateFactor = 0;    ///< Likewise.
    float shotErrorRate = 0;     ///< greatest error sideways and vertically, in m for each metre of flight
    float viewRadius = 0;        ///< m
    float viewAngle = 0;         ///< degrees from edge to edge
    float perceptionRadius = 0;  ///< how far footsteps are heard (m)
    float shotDistance = 0;      ///< m
    int changeCoverChance = 0;   ///< per cent

    /// The distance in m within which a soldier counts as near. An enemy that looks for cover also keeps this far from
    /// the cover spots of others.
    float NearRadius() const { return perceptionRadius / 2; }
};

struct WeaponStats {
    Item::WeaponType weaponType = Item::WeaponType::AssaultRifle;
    Item::BulletType bullet = Item::BulletType::_9_19mm;  ///< Decides the damage.
    float rateOfFire = 1;                                 ///< shots a second
    int magazineCapaticy = 1;
};

struct EnemyClass {
    GeneralStats generalStats;
    ClassStats classStats;
    std::vector<State> AllStates;  ///< An enemy starts in the first.
};

struct EnemySetupAllData {
    /// The game's tables. Throws, naming the entry, if they are faulty.
    static std::shared_ptr<const EnemySetupAllData> Get();
    static Result<EnemySetupAllData> Load(const Json& stats, const Json& graphs);

    std::vector<EnemyClass> classes;  ///< By `EnemyType`.
    std::array<WeaponStats, 2> rifles;
    WeaponStats launcher{.weaponType = Item::WeaponType::RocketLauncher};
};

}  // namespace Kestrum::Morvask2::EnemyAI
