#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "game/match/enemies/enemy_setup.h"

namespace Engine {
class NavigationAgent;
struct RaycastHit;
}  // namespace Engine

namespace Kestrum::Morvask2::Enemy {
class EnemyBehaviour;
}

namespace Kestrum::Morvask2::Player {
class TargetDedector;
}

namespace Kestrum::Morvask2::EnemyAI {

class CoverLookup;
class EnemyAnimation;

/// Means "no place" for a point of interest or a cover spot. Test for it with `IsFinite`.
inline constexpr Vec3 Nowhere{Infinity};

/// The values that an enemy's actions and decisions share. Times are in seconds.
struct EnemyVariables {
    bool feelAlert = false;  ///< The enemy was hit, and knows by whom.
    bool hearAlert = false;  ///< The enemy has heard a shot since the last check.
    float lookSenseTimer = 0;
    float blindEngageTimer = 0;

    bool advanceCoverDecision = false;
    int waitRounds = 0;
    float waitInCoverTimer = 0;
    float coverTime = 0;

    float patrolTimer = 0;
    int waypointIndex = 0;

    float shotTimer = 0;
    float startShootTimer = 0;  ///< How long its aim has been settled.
    int currentShots = 0;
    int shotsInRound = 0;
    double lastFireRocketTime = 0;
};

/// What one action or decision remembers about one enemy.
struct Memory {
    Vec3 currentDest = Nowhere;  ///< The destination of a sidestep.
    Vec3 lastPos = Nowhere;      ///< Where a noisy soldier was at the last check.
    double deadline = 0;         ///< game time
    bool aligned = false;
    bool hadClearShot = false;
};

/// An enemy's mind: it runs the state graph of its class, and holds what the actions and decisions work on.
///
/// Every copy acts out the current state. Only the owner's copy asks the decisions and pulls the trigger; the others
/// learn state, target and destination from the stream, and each shot from a remote call:
///
///     "ShotNow"      All           Vec3 direction, Vec3 imprecision
///     "FireRPG"      AllViaServer  Vec3 position, Quat rotation
///     "RefreshAmmo"  Others
class StateController final : public Component {
public:
    static constexpr int maximumBurst = 20;       ///< Each burst has fewer shots than this, but at least half.
    static constexpr float blindEngageTime = 30;  ///< how long it fights on without sensing its target (s)

    void StartEnemyAI(std::vector<Vec3> wayPoints);
    bool IsActive() const { return currentState != nullptr; }
    bool IsMine() const;
    const GeneralStats& General() const { return enemyClass->generalStats; }
    const ClassStats& Class() const { return enemyClass->classStats; }
    /// Call this only while the enemy is active.
    const State& CurrentState() const { return *currentState; }
    /// Makes a mirror change to a state in the next frame. An index that the graph lacks is ignored.
    void FollowState(int stateIndex);
    Memory& MemoryOf(const void* piece) { return memories[piece]; }

    // ---- Moving

    Vec3 Position() const { return GetEntity().Position(); }
    /// Walks to a point, or stays in place for `Nowhere`.
    void HeadFor(Vec3 point) const;
    /// Stops the enemy, and makes the point of interest its destination.
    void Halt() const;
    /// Ceases fire, lowers the rifle and stands up, to go elsewhere.
    void BreakOff();

    // ---- Sensing

    /// The soldier at whom the enemy aims. Empty if there is none, or if he has died or left.
    const Ref<Player::TargetDedector>& Target() const { return currentTargetDedector; }
    Ref<Entity> AimTarget() const;
    void TakeTarget(Player::TargetDedector& soldier);
    /// Makes the soldier who has hit the enemy its target. `newTargetIndex` is his view id.
    void AlertTarget(int newTargetIndex);
    /// The living soldiers within the radius. The list lasts until the next search.
    const std::vector<Ref<Player::TargetDedector>>& TargetsInRadius(float radius);
    /// Whether nothing stands between the enemy's eyes and the point.
    bool CanSee(Vec3 point) const;
    /// Whether the target is hidden, or there is none. The answer is kept until the next frame or target.
    bool BlockedSight();

    // ---- Shooting

    /// A random offset to a shot's unit direction.
    Vec3 RandomImprecision() const;
    std::optional<RaycastHit> TraceShot(Vec3 shotDirection, Vec3 imprecision) const;

    void OnCreate() override;
    void OnUpdate() override;

    // ---- Set by content

    std::shared_ptr<const EnemySetupAllData> enemyAllData;
    Ref<Enemy::EnemyBehaviour> enemyBehaviour;
    Ref<EnemyAnimation> enemyAnimation;
    Ref<NavigationAgent> nav;

    // ---- Worked on by the actions and decisions

    EnemyVariables variables;
    std::vector<Vec3> patrolWayPoints;
    Vec3 personalTarget = Nowhere;  ///< The point of interest: where the target is, or a noise was.
    int targetIndex = -1;           ///< The view id of its target.
    bool focusSight = false;        ///< Whether the enemy faces the point of interest, and not the way ahead.

    Ref<CoverLookup> coverLookup;
    Vec3 coverSpot = Nowhere;
    int coverHash = -1;  ///< The index of the cover that it chose last. The next choice must differ.

    bool doShot = false;
    bool doFireRocket = false;
    bool reloading = false;
    int bullets = 0;
    int rocket = 0;

private:
    void TransitionToState(int stateIndex);
    void SetupCover();
    void SetupWeapon();
    void UpdateAimTarget();
    void ForgetTheDead();
    void AlertCallback(Vec3 origin);
    void AlertComrades() const;

    void CheckShotState();
    void CheckRocketFire();
    void CastShot();
    void CastFireRocket();
    void ShotNow(Vec3 shotDirection, Vec3 imprecision);
    void FireRPG(Vec3 position, Quat rotation);
    void EndReloadWeapon();
    void RefreshAmmo();

    const EnemyClass* enemyClass = nullptr;
    const State* currentState = nullptr;
    int currentStateIndex = 0;
    std::map<const void*, Memory> memories;

    Ref<Player::TargetDedector> currentTargetDedector;
    std::optional<bool> blockedSight;
    std::vector<Ref<Player::TargetDedector>> soldiersFound;

    int magBullets = 0;
    int maxRocketCap = 0;
    double nextTimeToFire = 0;  ///< game time
};

}  // namespace Kestrum::Morvask2::EnemyAI
