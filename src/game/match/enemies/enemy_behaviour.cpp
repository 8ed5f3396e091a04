/*
 * Keeps an enemy's looks, weapons, hit points and death in step across the clients. Creation data
 * sets the enemy up and starts its AI. Hits are reported by remote call, and only the client that
 * owns the view subtracts them. When the hit points reach 0, that client announces the death to
 * all, and each client builds its own dead body from the enemy's parts before the master removes
 * the networked object. `killing` carries the details of the death to `OnDestroy`, where the kill
 * is credited.
 */
#include "game/match/enemies/enemy_behaviour.h"

#include "engine/animation/animator.h"
#include "engine/navigation/navigation_agent.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/combat/damage.h"
#include "game/match/combat/resting_place.h"
#include "game/match/enemies/enemy_animation.h"
#include "game/match/enemies/enemy_calls.h"
#include "game/match/enemies/enemy_weapon.h"
#include "game/match/enemies/state_controller.h"
#include "game/match/operation/sandbox_task_manager.h"
#include "game/match/soldier/game_controller.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::Enemy {
namespace {

using GameManagement::GameController;
using GameManagement::SandboxTaskManager;
using GameValues::SandboxEnemyDamageReason;
using Online::Target;

constexpr float WeaponDropForce = 450;  ///< N

// Replaces an index outside the list by 0: with four entries, both 7 and -1 give the first. The
// list must not be empty, because the callers use the result at once.
int IndexOrFirst(int index, std::size_t count) {
    return index >= 0 && index < static_cast<int>(count) ? index : 0;
}

SandboxEnemyDamageReason KillReason(const Shooter& shooter) {
    switch (shooter.explosionReason) {
        case ExplosionReason::Tank: return SandboxEnemyDamageReason::TankWeapon;
        case ExplosionReason::Helicopter: return SandboxEnemyDamageReason::HelicopterWeapon;
        // Explosions of any other kind are also counted as `Gun`.
        default: return SandboxEnemyDamageReason::Gun;
    }
}

}  // namespace

void EnemyBehaviour::OnCreate() {
    // `ChangeWeapon` reads the current weapon before it replaces it, so one must be set before the
    // creation data is handled.
    currentWeapon = AllWeapon.front();
    // If a master loses his connection between reporting a death and removing the enemy, the next master removes it.
    // Otherwise the task could never be completed.
    Online::Relay().masterSwitched.Add(this, [this] {
        // `EnemyDead` goes to all clients, so the new master also knows that this enemy is dead.
        if (!alive && Online::Relay().IsMaster()) {
            view->DestroyObject();
        }
    });
    view->Register(EnemyCalls::BulletHit, this, &EnemyBehaviour::BulletHit);
    view->Register(EnemyCalls::ExplosionDamage, this, &EnemyBehaviour::ExplosionDamage);
    view->Register(EnemyCalls::EnemyDead, this, &EnemyBehaviour::EnemyDead);
    view->Register(EnemyCalls::ChangeCoverSpot, this, &EnemyBehaviour::ChangeCoverSpot);
}

void EnemyBehaviour::OnNetworkCreate(const Online::RelayArray& data, const Online::MessageInfo&) {
    int type = 0;
    int spawnId = 0;
    int skinId = 0;
    int rifleId = 0;
    bool launcher = false;
    const bool sound = Online::Unpack(data, type, spawnId, skinId, rifleId, launcher);
    // A wrong type stops the setup before the AI starts. A wrong skin or rifle index is milder and
    // falls back to the first entry.
    if (!sound || type < 0 || type >= EnemyTypeCount) {
        Log::Warning("An enemy was created with faulty data and stays idle.");
        return;
    }
    enemyType = static_cast<EnemyType>(type);
    // The rifle and the launcher flag must be stored before `SetupEnemy`, because `ChangeWeapon`
    // reads both.
    weaponId = IndexOrFirst(rifleId, AllWeapon.size());
    hasAntiTank = launcher;
    SetupEnemy(spawnId, skinId);
}

void EnemyBehaviour::SetupEnemy(int spawnId, int skinId) {
    // The first skin is hidden before the chosen one is shown. In the other order, an enemy with
    // skin 0 would end up invisible.
    AllSkins.front()->SetActive(false);
    AllSkins[IndexOrFirst(skinId, AllSkins.size())]->SetActive(true);
    ChangeWeapon(HeldWeapon::Rifle);
    controller->StartEnemyAI(FindWayPoints(spawnId));
}

/// Returns the points between which an enemy walks: for a patrol, the children of its point; for a guard, the point and
/// its children; for an `Action` enemy, the point alone.
std::vector<Vec3> EnemyBehaviour::FindWayPoints(int spawnId) const {
    const Ref<SandboxTaskManager> tasks = SandboxTaskManager::Instance();
    // Without a task manager or a point the list stays empty. For a point with three children, a
    // patrol gets three way points, a guard four and an `Action` enemy one.
    const Ref<Entity> point = tasks ? tasks->GetEnemyPoint(spawnId, enemyType) : nullptr;
    std::vector<Vec3> wayPoints;
    if (point && enemyType != EnemyType::Patrol) {
        wayPoints.push_back(point->Position());
    }
    if (point && enemyType != EnemyType::Action) {
        for (const Entity& child : point->Children()) {
            wayPoints.push_back(child.Position());
        }
    }
    return wayPoints;
}

EnemyWeapon& EnemyBehaviour::CurrentWeapon() const {
    return *currentWeapon;
}

void EnemyBehaviour::ChangeWeapon(HeldWeapon weapon) {
    const Ref<EnemyWeapon> taken = weapon == HeldWeapon::Launcher ? AntiTankWeapon : AllWeapon[weaponId];
    // If the weapon stays the same, it is not switched off and on again.
    if (taken != currentWeapon) {
        currentWeapon->GetEntity().SetActive(false);
    }
    currentWeapon = taken;
    currentWeapon->GetEntity().SetActive(true);
    // The launcher shows on the enemy's back only if he owns one and has the rifle in his hands.
    AntiTankHolsterWeapon->SetActive(hasAntiTank && weapon == HeldWeapon::Rifle);
}

void EnemyBehaviour::ChangeCoverSpot(Vec3 coverSpot) {
    // Every value that is not finite becomes `Nowhere`, which the cover lookup treats as having no
    // spot.
    controller->coverSpot = IsFinite(coverSpot) ? coverSpot : EnemyAI::Nowhere;
}

// ---- Hit points

Harm EnemyBehaviour::TakeBullet(const PlayerBullet& bullet, const Entity& zone) {
    // Only the client whose bullet it is reports the hit. Otherwise one shot would count once for
    // every client that simulates it.
    if (!bullet.isMine || !alive) {
        return Harm::None;
    }
    const bool headshot = zone.Name() == "Head";
    const float damage = Damage::CalculateEnemyDamage(bullet.damage, zone.Name()) * bullet.enemyFactor;
    // Hit points do not change here. The arguments must keep the order of `BulletHit`, and the
    // shooter is told the result at once, without waiting for the master.
    view->Call(EnemyCalls::BulletHit, Target::Master, static_cast<std::uint8_t>(bullet.reason), damage,
               bullet.shooterView, headshot, static_cast<std::uint8_t>(bullet.weaponId));
    return headshot ? Harm::Headshot : Harm::Hit;
}

/// Every hit zone takes damage, even behind a wall.
void EnemyBehaviour::UpdateBlastDamage(const Blast& blast, const Collider& zone, float& damage) const {
    if (blast.HurtsEnemies()) {
        const Entity& part = zone.GetEntity();
        // The damage adds up over the zones, each measured at its own position. Zones that take
        // 20, 15 and 5 give 40 in total.
        damage += Damage::CalculateEnemyDamage(blast.DamageAt(part.Position()), part.Name());
    }
}

void EnemyBehaviour::TakeBlast(float damage, const Shooter& shooter) {
    // All clients receive the call, but `ExplosionDamage` acts only on the one that owns the view.
    view->Call(EnemyCalls::ExplosionDamage, Target::AllViaServer, static_cast<std::uint8_t>(KillReason(shooter)),
               damage, shooter.ownerId, shooter.wepId);
}

void EnemyBehaviour::AddDeltaHP(float deltaHP) {
    UpdateHealthValueOtherPlayer(hp + deltaHP);
}

void EnemyBehaviour::UpdateHealthValueOtherPlayer(float value) {
    // A value that is not a number could pass through the clamp and stay in `hp`, and then the
    // test for death would never succeed.
    if (std::isfinite(value)) {
        // With 20 points left, a hit of 35 gives -15, which is stored as 0.
        hp = Clamp(value, 0, maxHP);
    }
}

void EnemyBehaviour::BulletHit(std::uint8_t reason, float damage, int ownerId, bool isHeadshot, std::uint8_t wepId,
                               Online::MessageInfo info) {
    // A player can report only his own hits. If he has left meanwhile, his hit still counts.
    const Ref<Online::NetworkView> shooter = Online::Relay().FindView(ownerId);
    // `ownerId` is the id of the shooter's view, not of a player, so it is resolved to its owner
    // before the sender is compared.
    if (info.sender && !(shooter && shooter->Owner() == info.sender)) {
        return;
    }
    if (view->IsMine() && alive && Damage::IsValid(damage)) {
        // The enemy learns who shot it even if the hit kills it. A blast gives no such alert.
        controller->AlertTarget(ownerId);
        DecreaseHP(reason, damage, ownerId, isHeadshot, wepId);
    }
}

void EnemyBehaviour::ExplosionDamage(std::uint8_t reason, float damage, int ownerId, std::uint8_t wepId) {
    if (view->IsMine() && alive && Damage::IsValid(damage)) {
        DecreaseHP(reason, damage, ownerId, false, wepId);
    }
}

void EnemyBehaviour::DecreaseHP(std::uint8_t reason, float damage, int ownerId, bool isHeadshot, std::uint8_t wepId) {
    controller->enemyAnimation->EnemyHit();
    AddDeltaHP(-damage);
    // The owner does not mark the enemy dead here. It goes through the same `EnemyDead` call as
    // the other clients, so the death is handled in one place.
    if (hp <= 0) {
        view->Call(EnemyCalls::EnemyDead, Target::All, reason, ownerId, isHeadshot, wepId);
    }
}

// ---- Death

void EnemyBehaviour::EnemyDead(std::uint8_t reason, int ownerId, bool isHeadshot, std::uint8_t wepId) {
    // Further death messages end here, so the first killer stays recorded and only one body is
    // left.
    if (!std::exchange(alive, false)) {
        return;
    }
    // Must be stored before `LeaveBody`, which picks the fall by `headshotKill`.
    killing = {static_cast<SandboxEnemyDamageReason>(reason), ownerId, wepId, isHeadshot};
    controller->nav->SetStopped(true);
    controller->enemyAnimation->Stop();
    bodyCollider->SetEnabled(false);
    // The parts must move to the new body before the object is destroyed, or they would vanish
    // with it.
    LeaveBody();
    if (Online::Relay().IsMaster()) {
        view->DestroyObject();
    }
}

void EnemyBehaviour::LeaveBody() {
    Entity& body = CreateEntity("DeadBodie").SetPose(GetEntity().Position(), GetEntity().Rotation());
    for (const Ref<Entity>& part : dontDestroyObjects) {
        part->SetParent(body);
    }
    // The weapon gets its own layer after this line. If the body's layer were set last, it would
    // overwrite the weapon's.
    body.SetLayerOfTree(GameLayers::ORGANIC);

    Entity& weapon = currentWeapon->GetEntity().SetLayerOfTree(GameLayers::IGNORE_SHOT);
    // The pose is saved before the weapon changes its parent and is set again afterwards, so the
    // weapon starts its drop from where it was held.
    const Pose held{weapon.Position(), weapon.Rotation()};
    weapon.SetParent(body);
    weapon.SetIgnoresParentPose(true).SetPose(held.position, held.rotation);  // The weapon does not move with the body.
    currentWeapon->Drop(GetEntity().Right() * WeaponDropForce);

    Animator& fall = body.Add<Animator>(m_AnimatorController);
    // A shot to the head drops a man onto his knees and any other knocks him back, unless a wall is in the way.
    const RestingPlace place = FindRestingPlace({body.Position(), body.Rotation()},
                                                killing.headshotKill ? FallWay::Forward : FallWay::Backward, false);
    // Uses the way that was found and not the one asked for, since a wall may have changed it. It
    // is set before the clip starts, so that the fall matches the resting place.
    fall.SetBool("Forward", place.way == FallWay::Forward);
    fall.Play("Die");
    LayDown(body, place.pose);
    body.DestroyAfter(GameValues::ENMY_COMPLATE_DESTROY);
}

void EnemyBehaviour::OnDestroy() {
    // The scene may be closing, so the manager and the game may already be gone. Progress is
    // refreshed however the enemy was removed.
    if (const Ref<SandboxTaskManager> tasks = SandboxTaskManager::Instance()) {
        tasks->RefreshTaskProgress();
    }
    const Ref<GameController> game = GameController::Instance();
    // An enemy removed alive earns nobody a kill. Each client compares the killer's view with its
    // own, so only the killer's client reports the kill.
    if (!alive && game && game->LocalPlayerBehaviour() && killing.killerViewId == game->GetMyViewId()) {
        SandboxTaskManager::PlayerKillEnemy(killing.lastDamageReason, killing.wepId, killing.headshotKill);
    }
}

}  // namespace Kestrum::Morvask2::Enemy
