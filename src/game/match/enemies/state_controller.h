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

/// Stands for no place, as an attended point or a cover spot. Test for it with `IsFinite`.
inline constexpr Vec3 Nowhere{Infinity};

/// What an enemy's actions and decisions tell each other. Times are in seconds.
struct EnemyVariables {
    bool feelAlert = false;  ///< It was hit, and knows by whom.
    bool hearAlert = false;  ///< It has heard a shot since it last asked.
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
    Vec3 currentDest = Nowhere;  ///< Where a sidestep leads.
    Vec3 lastPos = Nowhere;      ///< Where it last heard a step.
    double deadline = 0;         ///< game time
    bool aligned = false;
    bool hadClearShot = false;
};

/// An enemy's mind: it runs the state graph of its class, and holds what the actions and decisions work on.
///
/// Every copy acts out the current state. Only the owner's asks the decisions and pulls the trigger; the others learn
/// state, target and destination from the stream, and each shot from a remote call:
///
///     "ShotNow"      All           Vec3 direction, Vec3 imprecision
///     "FireRPG"      AllViaServer  Vec3 position, Quat rotation
///     "RefreshAmmo"  Others
class StateController final : public Component {
public:
    static constexpr int maximumBurst = 20;       ///< A burst has at least half as many shots, and never as many.
    static constexpr float blindEngageTime = 30;  ///< s that it fights on without sensing its target

    void StartEnemyAI(std::vector<Vec3> wayPoints);
    bool IsActive() const { return currentState != nullptr; }
    bool IsMine() const;
    const GeneralStats& General() const { return enemyClass->generalStats; }
    const ClassStats& Class() const { return enemyClass->classStats; }
    /// Only while it is active.
    const State& CurrentState() const { return *currentState; }
    /// Has the next frame adopt a state. An index that the graph lacks is ignored.
    void FollowState(int stateIndex);
    Memory& MemoryOf(const void* piece) { return memories[piece]; }

    // ---- Moving

    Vec3 Position() const { return GetEntity().Position(); }
    /// Stays where it is if the point is `Nowhere`.
    void HeadFor(Vec3 point) const;
    /// Stops, with the attended point as its destination.
    void Halt() const;
    /// Ceases fire, lowers the rifle and stands up, to go elsewhere.
    void BreakOff();

    // ---- Sensing

    /// The soldier that it aims at; empty before the first, and once that one has died or left.
    const Ref<Player::TargetDedector>& Target() const { return currentTargetDedector; }
    Ref<Entity> AimTarget() const;
    void TakeTarget(Player::TargetDedector& soldier);
    /// Turns on whoever has hit it, by the view id of that soldier.
    void AlertTarget(int newTargetIndex);
    /// The living soldiers within the radius. The list lasts until the next search.
    const std::vector<Ref<Player::TargetDedector>>& TargetsInRadius(float radius);
    /// Whether nothing stands between its eyes and the point.
    bool CanSee(Vec3 point) const;
    /// Whether its target is hidden, or it has none. It looks once in a frame for each target.
    bool BlockedSight();

    // ---- Shooting

    /// A random offset to a shot's unit direction.
    Vec3 DrawImprecision() const;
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
    Vec3 personalTarget = Nowhere;  ///< The point that it attends to: its target, or a noise.
    int targetIndex = -1;           ///< The view id of its target.
    bool focusSight = false;        ///< It faces the attended point, not its way.

    Ref<CoverLookup> coverLookup;
    Vec3 coverSpot = Nowhere;
    int coverHash = -1;  ///< The cover object that it chose last, which it is not offered again.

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
