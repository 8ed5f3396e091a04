/*
 * Carries a soldier's wounds from a hit to death and respawn, and kills him if he stays outside
 * the operation area too long. A hit is turned into damage on the client that reports it and sent
 * to the others as a network call; the receiving methods check it and pass it to DecreaseHP. A
 * fatal loss sends PlayerDead or PlayerDeadBy, which end in Collapse on each client that gets
 * them. Outside a deathmatch the owner's client then waits and sends ReSpawn. The shared state is
 * `alive`, `hp`, `wasHitByLocalPlayer` and `Countdown`.
 */
#include "engine/core/waits.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene.h"
#include "game/base/framework/events.h"
#include "game/match/combat/damage.h"
#include "game/match/mode/match_controller.h"
#include "game/match/soldier/camera/kill_cam.h"
#include "game/match/soldier/character_sounds.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/soldier/soldier_calls.h"
#include "game/match/soldier/soldier_canvases.h"
#include "game/match/world/world_manager.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Player {

using Online::PlayerRef;
using Online::Target;

namespace {

constexpr float CountdownValue = 10;  ///< s

}  // namespace

// ---- Wounds

Harm PlayerBehaviour::TakeBullet(const PlayerBullet& bullet, const Entity& zone) {
    // In a deathmatch the teams alone decide who can be hit. The friendly fire setting matters
    // only in the other modes, further down.
    const bool isDeathmatch = currentPlayerGameMode == GameValues::GameMode::TDM;
    if (isDeathmatch && bullet.team == Team) {
        return Harm::None;
    }
    // The victim's own copy only learns where the shot came from. The damage is reported by the
    // shooter's client, so counting it here as well would wound him twice.
    if (IsMine()) {
        ShotFrom.Call(*bullet.origin);
        return Harm::None;
    }
    // PlayerFireMethod casts the same shot on each client it reaches. Only the copy marked
    // `isMine` may go on, so that one shot reports one hit.
    if (!bullet.isMine || !alive || !(isDeathmatch || gameController->friendlyFire) || Damage::AreTargetsStale()) {
        return Harm::None;
    }
    // Armour is taken into account before sending, so the receivers apply the figure as it stands.
    const auto [damage, headshot] = WoundFrom(bullet.damage, zone);
    // A deathmatch death must name its killer and weapon, so SyncDamage carries them. BulletHit
    // needs only the damage and takes the shooter from the sender of the message.
    if (isDeathmatch) {
        onlinePlayer.pw->Call(SoldierCalls::SyncDamage, Target::All, damage, bullet.shooter, bullet.weaponId, headshot);
    } else {
        onlinePlayer.pw->Call(SoldierCalls::BulletHit, Target::All, damage);
    }
    return Harm::Hit;
}

void PlayerBehaviour::TakeEnemyBullet(float damage, const Entity& zone, Entity& enemy) {
    if (CanBeHurt()) {
        // The direction is shown here because BulletHit cannot do it: its sender is then the
        // soldier's own client, which ShowShooterDirection skips.
        ShotFrom.Call(enemy);
        onlinePlayer.pw->Call(SoldierCalls::BulletHit, Target::All, WoundFrom(damage, zone).damage);
    }
}

// In a deathmatch this also holds for the soldier himself, as he is in his own team. Elsewhere the
// friendly fire setting decides, whatever the teams.
bool PlayerBehaviour::IsSafeFrom(const PlayerBehaviour& other) const {
    return currentPlayerGameMode == GameValues::GameMode::TDM ? other.Team == Team : !gameController->friendlyFire;
}

/// Every hit zone in the blast's line of sight adds to the damage.
void PlayerBehaviour::UpdateBlastDamage(const Blast& blast, const Collider& zone, float& damage) const {
    if (blast.HurtsPlayers() && blast.ExplosionCanHitTarget(zone)) {
        // The distance is measured to the soldier and not to the zone, so only the zone's armour
        // makes a difference. If two zones let through 30 and 20, `damage` grows by 50.
        damage += WoundFrom(blast.DamageAt(playerObject->Position()), zone.GetEntity()).damage;
    }
}

// The shooter is left unnamed because the call carries only the damage. A death by blast therefore
// has no killer.
void PlayerBehaviour::TakeBlast(float damage, const Shooter&) {
    if (IsMine() || !Damage::AreTargetsStale()) {
        onlinePlayer.pw->Call(SoldierCalls::TakeExplosionDamage, Target::AllViaServer, damage);
    }
}

/// Returns the wound that a hit on one of the soldier's zones causes through his armour.
PlayerBehaviour::Wound PlayerBehaviour::WoundFrom(float rawDamage, const Entity& zone) const {
    Wound wound;
    // The zone is passed by its name, so renaming the hit zones of the model can change the
    // wounds. The last argument is an output that receives the headshot flag.
    wound.damage = Damage::CalculatePlayerDamage(rawDamage, zone.Name(), HelmetBallistic, VestBallistic, SuitBallistic,
                                                 wound.headshot);
    return wound;
}

/// Shows the player where a reported hit came from. The shot itself may miss on this client, because the shooter's copy
/// here may still be turning.
void PlayerBehaviour::ShowShooterDirection(const PlayerRef& shooter) {
    if (IsMine() && shooter && !shooter->isLocal) {
        if (const auto soldier = gameController->GetPlayerBehaviourWithPlayer(shooter)) {
            ShotFrom.Call(*soldier->playerObject);
        }
    }
}

void PlayerBehaviour::BulletHit(float damage, Online::MessageInfo info) {
    // Hits by enemies are reported by the soldier's own client. Other clients may report hits only with friendly fire.
    const bool isFriendlyFire = currentPlayerGameMode == GameValues::GameMode::Sandbox && gameController->friendlyFire;
    if (info.sender != onlinePlayer.pw->Controller() && !isFriendlyFire) {
        return;
    }
    // Checked before any effect, so that an invalid figure, or a hit that arrives after death,
    // causes neither a sound nor a loss of health.
    if (Damage::IsValid(damage) && alive) {
        ShowShooterDirection(info.sender);
        playerAudio.characterSound->PlayDamageSound();
        DecreaseHP(damage);
    }
}

void PlayerBehaviour::SyncDamage(float damage, PlayerRef killer, int weaponId, bool headShot,
                                 Online::MessageInfo info) {
    // The killer must be the sender himself, so no client can report a hit in another player's
    // name.
    if (!Damage::IsValid(damage) || !alive || !killer || killer != info.sender ||
        currentPlayerGameMode != GameValues::GameMode::TDM) {
        return;
    }
    // Keeps the mark once it is set: a later hit by somebody else must not clear it, because
    // PlayerDeadBy reads it to decide about the credit.
    wasHitByLocalPlayer |= killer->isLocal;
    ShowShooterDirection(killer);
    playerAudio.characterSound->PlayDamageSound();
    DecreaseHP(damage, killer, weaponId, headShot);
}

void PlayerBehaviour::TakeExplosionDamage(float damage) {
    if (Damage::IsValid(damage)) {
        DecreaseHP(damage);
    }
}

// ---- Death

void PlayerBehaviour::DecreaseHP(float damage) {
    // Only the death is sent from here, not the remaining health. Target::All includes this
    // client, so PlayerDead runs here too and nothing else has to be done locally.
    if (TakesFatalDamage(damage)) {
        onlinePlayer.pw->Call(SoldierCalls::PlayerDead, Target::All);
    }
}

void PlayerBehaviour::DecreaseHP(float damage, const PlayerRef& killer, int weaponId, bool headShot) {
    if (TakesFatalDamage(damage)) {
        onlinePlayer.pw->Call(SoldierCalls::PlayerDeadBy, Target::All, killer, weaponId, headShot);
    }
}

void PlayerBehaviour::Perish() {
    Perishing.Call();
    // Uses the overload without a killer, so nobody is credited. The usual check in
    // TakesFatalDamage still applies.
    DecreaseHP(MaxHP);
}

// Subtracts the damage and returns true if it kills. Exactly zero is death: 30 health minus 30
// damage leaves 0, which is not above 0. PlayerDeadEvent is raised before the caller sends the
// death to the others.
bool PlayerBehaviour::TakesFatalDamage(float damage) {
    if (!CanBeHurt()) {
        return false;
    }
    AddDeltaHP(-damage);
    if (hp > 0) {
        return false;
    }
    PlayerDeadEvent.Call();
    return true;
}

/// Reports the soldier's death again for a player who has just joined. All others ignore it.
void PlayerBehaviour::RepeatDeath() {
    if (IsMine() && !alive) {
        onlinePlayer.pw->Call(SoldierCalls::PlayerDead, Target::Others);
    }
}

void PlayerBehaviour::PlayerDead() {
    // RepeatDeath sends this call again, and without this check clients that know of the death
    // would play it twice.
    if (!alive) {
        return;
    }
    if (IsMine()) {
        DBManager::Instance()->AddDeathStats();
    }
    if (currentPlayerGameMode == GameValues::GameMode::TDM) {
        // A plain call and not a network one, since each receiver of PlayerDead gets here by
        // itself.
        PlayerDeadBy(nullptr, NoWeapon, false);
        return;
    }
    Collapse();
    // Only the owner starts the timer; otherwise each client would send a respawn with its own
    // random place.
    if (IsMine()) {
        Start(RespawnTimer());
    }
}

// Ends a deathmatch life and reports it to the match controller. No respawn timer starts here.
// `wasHitByLocalPlayer` is read and cleared first in its condition, so the clearing happens
// whoever is named as the killer.
void PlayerBehaviour::PlayerDeadBy(PlayerRef killer, int weaponId, bool headShot) {
    Collapse();
    if (IsMine()) {
        playerCompoments.playerCanvasManager->SetAllUIVisibilty(false);
        // Without a killer, or if his soldier is not found, the kill camera is not set.
        if (const Ref<PlayerBehaviour> culprit = gameController->GetPlayerBehaviourWithPlayer(killer)) {
            GameCore::KillCam::Instance()->SetKillCam(culprit->playerObject);
        }
    }
    // A hostile client may name anybody as its killer. The local player is credited only if he has hit that soldier.
    const bool isCredible = std::exchange(wasHitByLocalPlayer, false) || !killer || !killer->isLocal;
    matchController->OnKillPlayer(isCredible ? killer : nullptr, onlinePlayer.pw->Owner(), weaponId, headShot);
}

void PlayerBehaviour::Collapse() {
    alive = false;
    CancelReload();
    // Input, ammunition and aiming are cleaned up by the owner alone, while the animation and the
    // controller below change on all copies.
    if (IsMine()) {
        ResetAmmoLoad();
        OnInteractiveTimeOut();
        DeactivateAiming();
        PlayerDeadHideRifle();
        StopMoving();
    }
    playerAnimation->PlayDieAnim(inVehicle);
    // A soldier who dies in the air needs his controller until he has fallen to the ground.
    SetCharacterController(playerAnimation->IsJumping());
}

void PlayerBehaviour::PlayerDeadHideRifle() {
    if (!IsUnarmedMode()) {
        Hold(NoWeapon);
    }
}

Task<> PlayerBehaviour::RespawnTimer() {
    co_await Delay(GameValues::PLAYER_RESPAWN_TIME);
    // Choose the place only now, or a vehicle might have stopped there meanwhile.
    onlinePlayer.pw->Call(SoldierCalls::ReSpawn, Target::All, matchController->GetRandomSoldierSpawnPoint());
}

void PlayerBehaviour::ReSpawn(Vec3 respawnPosition) {
    // Rejected before anything changes, so a NaN or infinite position cannot leave the soldier
    // half respawned.
    if (!IsFinite(respawnPosition)) {
        return;
    }
    Respawning.Call();
    SetPosition(respawnPosition);
    SetCharacterController(true);
    alive = true;
    // A hit from the previous life must not earn credit for the next death.
    wasHitByLocalPlayer = false;
    playerAnimation->PlayStandingAnim();
    if (IsMine()) {
        Events::Get().ChangeSensivityType.Call(GameValues::SensivitysType::Player_TPS_Free);
        AddDeltaHP(MaxHP);
        PlayerRespawnEvent.Call();
    }
}

void PlayerBehaviour::TDM_ResetPlayer() {
    onlinePlayer.pw->Call(SoldierCalls::RPC_ResetPlayer, Target::All);
}

void PlayerBehaviour::RPC_ResetPlayer() {
    SetPlayingState(false);
    // A victim's kill camera may still follow this soldier, and would go below the map with him.
    GameCore::KillCam::Instance()->StopFollowing(*playerObject);
    // Goes through ReSpawn so that a dead soldier also stands up, and his owner gets his health
    // back, wherever the reset finds him.
    ReSpawn(WaitingPosition);
}

void PlayerBehaviour::CalculateCurrentMapBounds() {
    const auto worldManager = World::WorldManager::Instance();
    if (!worldManager || worldManager->worldBounds.empty()) {
        return;
    }
    // Two opposite corners are enough. Markers at x, z of (-100, 40) and (60, -80) give an area
    // from (-100, -80) to (60, 40). Height is dropped.
    Bounds corners;
    for (const Ref<Entity>& marker : worldManager->worldBounds) {
        corners.Add(marker->Position());
    }
    operationArea = {XZ(corners.min), XZ(corners.max)};
}

void PlayerBehaviour::CheckPlayerMapBounds() {
    const Vec2 place = XZ(playerObject->Position());
    // Clamping moves a point only if it is outside: with a limit of 60, x = 70 becomes 60 and
    // differs, while 60 stays and counts as inside. Without an area nobody is outside.
    const bool isOutside = operationArea && glm::clamp(place, operationArea->min, operationArea->max) != place;
    if (isOutside && IsInPlay()) {
        UpdateLeaveOpAreaTimer();
    } else if (Countdown) {
        // Forgets the time already spent outside, so the next departure starts from the full value
        // again.
        Countdown.reset();
        LeaveAreaTimerChanged.Call("");
    }
}

void PlayerBehaviour::UpdateLeaveOpAreaTimer() {
    // An empty Countdown starts at 10. The cast below cuts off fractions, so 9.98 is shown as 9,
    // and the last second as 0.
    Countdown = Countdown.value_or(CountdownValue) - Time::Delta();
    if (*Countdown > 0) {
        LeaveAreaTimerChanged.Call(FormatPadded(static_cast<int>(*Countdown), 2));
    } else {
        LeaveOpAreaTimeEnd();
    }
}

void PlayerBehaviour::LeaveOpAreaTimeEnd() {
    LeaveAreaTimerChanged.Call("-");
    Perish();
}

}  // namespace Kestrum::Morvask2::Player
