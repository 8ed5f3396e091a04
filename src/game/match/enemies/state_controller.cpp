/*
 * Drives one enemy frame by frame through the state graph of its class, and keeps track of its
 * target. StartEnemyAI has to come first: until it has picked the class and entered state 0,
 * updates do nothing. Each update acts out the current state, settles the next one and, on the
 * owner's copy, tries to fire. The owner gets the next state from its decisions, a mirror from
 * `currentStateIndex`, which FollowState fills. The target is held both as a view id and as a
 * reference, and a mirror looks the soldier up again when the two differ.
 */
#include "game/match/enemies/state_controller.h"

#include "engine/navigation/navigation_agent.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/enemies/cover_lookup.h"
#include "game/match/enemies/enemy_animation.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/enemies/enemy_calls.h"
#include "game/match/enemies/enemy_weapon.h"
#include "game/match/soldier/behaviour_helper.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/target_dedector.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::EnemyAI {
namespace {

constexpr float ComradeEarshot = 40;  ///< m

/// A buffer that is kept between searches, because every enemy makes several in a frame.
struct SearchScratch {
    std::vector<Ref<Collider>> colliders;
};

}  // namespace

void StateController::OnCreate() {
    Receive("AlertCallback", &StateController::AlertCallback);
    Receive("EndReloadWeapon", &StateController::EndReloadWeapon);

    Online::NetworkView& view = *enemyBehaviour->view;
    view.Register(EnemyCalls::ShotNow, this, &StateController::ShotNow);
    view.Register(EnemyCalls::FireRPG, this, &StateController::FireRPG);
    view.Register(EnemyCalls::RefreshAmmo, this, &StateController::RefreshAmmo);
}

void StateController::StartEnemyAI(std::vector<Vec3> wayPoints) {
    // The class comes first, because SetupCover reads its stats. Entering state 0 comes last: it
    // makes IsActive true, and by then cover, ammunition and animation are set up.
    enemyClass = &enemyAllData->classes.at(static_cast<int>(enemyBehaviour->Type()));
    patrolWayPoints = std::move(wayPoints);
    variables.shotsInRound = maximumBurst;
    SetupCover();
    SetupWeapon();
    enemyAnimation->SetupEnemyAnimationValues();
    TransitionToState(0);
}

void StateController::SetupCover() {
    coverLookup = CoverLookup::OfScene(General().coverMask);
    coverLookup->Enrol(*this);
}

void StateController::SetupWeapon() {
    magBullets = bullets = enemyBehaviour->CurrentWeapon().weaponAbilities.magazineCapaticy;
    if (enemyBehaviour->HasAntiTank()) {
        maxRocketCap = rocket = enemyBehaviour->AntiTankWeapon->weaponAbilities.magazineCapaticy;
    }
}

bool StateController::IsMine() const {
    return enemyBehaviour->view->IsMine();
}

void StateController::FollowState(int stateIndex) {
    // Only the index is stored here. OnUpdate sees that it differs from the running state and
    // makes the change, so the enable calls run there. In a graph of four states, 0 to 3 pass,
    // while -1 and 4 are dropped.
    if (IsActive() && stateIndex >= 0 && stateIndex < std::ssize(enemyClass->AllStates)) {
        currentStateIndex = stateIndex;
    }
}

void StateController::TransitionToState(int stateIndex) {
    currentStateIndex = stateIndex;
    // The pointer leads into the class's own list, so that list must not be resized while enemies
    // run. Callers pass an index within it.
    currentState = &enemyClass->AllStates[stateIndex];
    currentState->OnEnableActions(*this);
}

void StateController::OnUpdate() {
    if (!IsActive() || !enemyBehaviour->IsAlive()) {
        return;
    }
    blockedSight.reset();
    if (IsMine()) {
        // This runs before the actions, so that none of them works on a dead target, and after the
        // reset above, so that no sight test made for him is left.
        ForgetTheDead();
    }
    currentState->DoActions(*this);

    // The old state's actions have already run in this frame. After a change, the new state is
    // only enabled now, and its actions start in the next frame.
    const int next = IsMine() ? currentState->CheckTransitions(*this) : currentStateIndex;
    if (next != currentState->stateIndex) {
        TransitionToState(next);
    }

    if (IsMine()) {
        CheckShotState();
        CheckRocketFire();
    } else if (!currentTargetDedector || currentTargetDedector->targetId != targetIndex) {
        // A mirror without a soldier searches in every frame, so a target whose view turns up late
        // is still found.
        UpdateAimTarget();
    }
}

// ---- Moving

void StateController::HeadFor(Vec3 point) const {
    // `Nowhere` is infinite and cannot be a destination, so the enemy's own position replaces it.
    nav->SetDestination(IsFinite(point) ? point : Position());
}

void StateController::Halt() const {
    HeadFor(personalTarget);
    nav->speed = 0;
}

void StateController::BreakOff() {
    doShot = false;
    focusSight = false;
    enemyAnimation->AbortPendingAim();
    enemyAnimation->SetCrouch(false);
}

// ---- Sensing

Ref<Entity> StateController::AimTarget() const {
    return currentTargetDedector ? currentTargetDedector->playerBehaviour->spineTarget : nullptr;
}

void StateController::TakeTarget(Player::TargetDedector& soldier) {
    // Taking the same soldier again keeps the sight test already made in this frame.
    if (currentTargetDedector.Get() != &soldier) {
        blockedSight.reset();
    }
    currentTargetDedector = soldier;
    targetIndex = soldier.targetId;
}

void StateController::UpdateAimTarget() {
    // An id without a view, or a view without a PlayerBehaviour, leaves the enemy with no target,
    // but `targetIndex` keeps its value.
    const Ref<Online::NetworkView> view = Online::Relay().FindView(targetIndex);
    const auto soldier = view ? view->GetEntity().Get<Player::PlayerBehaviour>() : nullptr;
    // `playerObject` leads to the soldier even in a vehicle, where he is not in the tree of his NetworkView.
    currentTargetDedector = soldier ? soldier->playerObject->Get<Player::TargetDedector>() : nullptr;
    blockedSight.reset();
}

/// Drops a dead target at once. He may respawn before the enemy's state asks whether he is dead.
void StateController::ForgetTheDead() {
    if (currentTargetDedector && !currentTargetDedector->playerBehaviour->IsAlive()) {
        currentTargetDedector = nullptr;
        targetIndex = -1;
    }
}

void StateController::AlertTarget(int newTargetIndex) {
    targetIndex = newTargetIndex;
    UpdateAimTarget();
    // If the id leads to no soldier, the old point of interest stays and no alert is raised.
    if (currentTargetDedector) {
        personalTarget = AimTarget()->Position();
        variables.feelAlert = true;
    }
}

void StateController::AlertCallback(Vec3 origin) {
    if (IsMine()) {
        variables.hearAlert = true;
        personalTarget = origin;
    }
}

/// Nearby enemies without a point of interest hear the shots, and take over this enemy's point of interest.
void StateController::AlertComrades() const {
    for (const Ref<StateController>& comrade : coverLookup->Enrolled()) {
        // An enrolled reference may be empty, so that is tested first. A comrade with a point of
        // interest keeps it. At 39 m a comrade can hear the shot, at 40 m it cannot.
        if (comrade && !IsFinite(comrade->personalTarget) &&
            glm::distance(comrade->Position(), Position()) < ComradeEarshot) {
            comrade->AlertCallback(personalTarget);
        }
    }
}

const std::vector<Ref<Player::TargetDedector>>& StateController::TargetsInRadius(float radius) {
    // The colliders are only scratch for this call. The result goes into the enemy's own
    // `soldiersFound`, so another enemy's search does not overwrite it.
    std::vector<Ref<Collider>>& colliders = Shared<SearchScratch>().colliders;
    Physics::OverlapSphere(Position(), radius, {.layers = General().targetDedector, .triggers = true}, colliders);

    soldiersFound.clear();
    for (const Ref<Collider>& collider : colliders) {
        const Ref<Player::BehaviourHelper> helper = collider->GetEntity().Get<Player::BehaviourHelper>();
        if (!helper || !helper->targetDedector || !helper->playerBehaviour->IsAlive()) {
            continue;
        }
        // A soldier in a vehicle is found once for each of his hit zones.
        if (std::ranges::find(soldiersFound, helper->targetDedector) == soldiersFound.end()) {
            soldiersFound.push_back(helper->targetDedector);
        }
    }
    return soldiersFound;
}

bool StateController::CanSee(Vec3 point) const {
    const Vec3 eyes = Position() + Axis::Up * General().aboveCoverHeight;
    // The direction is not a unit vector. The separate length ends the test at the point, so that
    // nothing behind it counts as a blocker.
    return !Physics::Raycast({eyes, point - eyes}, glm::distance(eyes, point), {.layers = General().SightBlockers()});
}

bool StateController::BlockedSight() {
    if (!blockedSight) {
        // Without a target the sight counts as blocked. That test must come first, because
        // AimTarget is then empty and has no position.
        blockedSight = !currentTargetDedector || !CanSee(AimTarget()->Position());
    }
    return *blockedSight;
}

}  // namespace Kestrum::Morvask2::EnemyAI
