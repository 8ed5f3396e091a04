// Damage, repair and the explosion.

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/scene/scene.h"
#include "game/match/combat/bullet_decals.h"
#include "game/match/combat/damage.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/triggers/falling_trigger.h"
#include "game/match/vehicles/attack_weapon_behaviour.h"
#include "game/match/vehicles/driver_rocket_launcher.h"
#include "game/match/vehicles/hull_contacts.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_calls.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "game/match/vehicles/vehicle_variable_view.h"
#include "online/relay/room_objects.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Vehicle {

using Player::PlayerBehaviour;

namespace {

// Keeps a vehicle's armour and turns its loss into visible damage, an explosion and a wreck. Hits,
// falls, collisions and repairs end in AddArmor, which changes the value on the controlling
// client, while other clients take theirs through UpdateCurrentArmor. Both paths meet in
// SetCurrentArmor, whose call to CheckArmorStatus raises the damage events and, at zero, starts
// VehicleExploded on that client. From then on isExploded blocks further damage, repair and status
// changes.
constexpr float DamagedShare = 0.3f;  ///< of the whole armour
constexpr float BlastFactor = 6;
constexpr double RepairInterval = 0.5;    ///< s
constexpr double WreckRetryInterval = 5;  ///< s

// What the explosion does to the local soldier.
constexpr float OccupantDamage = 500;
constexpr float ShakeRange = 15;  ///< m
constexpr float ShakeForce = 10;
constexpr float HarmRange = 4;  ///< m
constexpr float BystanderDamage = 100;

}  // namespace

float VehicleBehaviour::MaxArmor() const {
    return static_cast<float>(vehicleAbilities->armor);
}

float VehicleBehaviour::DamageLimit() const {
    return MaxArmor() * DamagedShare;
}

bool VehicleBehaviour::IsInitialSync() const {
    return onlineVehicle.vehicleView->IsInitialSync();
}

void VehicleBehaviour::AddArmor(float amount) {
    // The armour does not change while control passes to another player, who would not hear of it. Otherwise he could
    // drive a vehicle that is a wreck on this client.
    const bool isHeard = Id() == 0 || Online::Relay().Objects().HasFullControlOf(Id());
    // Callers need not check who controls the vehicle, because the change is dropped here on every
    // other client. An Id of 0 skips the relay check.
    if (IsMine() && isHeard && !isExploded) {
        SetCurrentArmor(_currentArmor + amount);
    }
}

void VehicleBehaviour::SetCurrentArmor(float amount) {
    constexpr float Rounding = 1.0f / 256;  // A small rise comes from rounding in the stream, not from a repair.
    // The clamp discards any excess: with 50 armour left, a hit of 300 leaves 0, and a repair
    // stops at MaxArmor.
    const float before = std::exchange(_currentArmor, Clamp(amount, 0, MaxArmor()));
    if (_currentArmor > before + Rounding) {
        ArmourRose.Call();
    }
    CheckArmorStatus();
}

void VehicleBehaviour::CheckArmorStatus() {
    if (isExploded) {
        return;
    }
    // The flag is exchanged only when the comparison before it holds, so each crossing of the
    // limit is reported once. With 1000 armour the limit is 300: a fall from 310 to 290 reports
    // damage, further hits do not, and a repair must pass 300 to clear it. Exactly 300 changes
    // nothing.
    if (_currentArmor < DamageLimit() && !std::exchange(isDamaged, true)) {
        compoments.drive->OnDamaged(true);
        VehicleIsDamaged.Call();
    } else if (_currentArmor > DamageLimit() && std::exchange(isDamaged, false)) {
        compoments.drive->OnDamaged(false);
        VehicleIsDamaged.Call();
    }
    // Checked last, so a single hit from full armour to zero still reports the damage before the
    // explosion.
    if (_currentArmor <= 0) {
        VehicleExploded();
    }
}

void VehicleBehaviour::UpdateCurrentArmor(float amount) {
    // The controlling client ignores this value, since its own armour is the one that counts. A
    // NaN must not get through: every comparison with it is false, so the vehicle could neither be
    // damaged nor explode.
    if (!IsMine() && std::isfinite(amount) && amount != _currentArmor) {
        SetCurrentArmor(amount);
    }
}

void VehicleBehaviour::RepairVehicleRequest() {
    if (Time::Now() >= nextTimeToRepair && _currentArmor < MaxArmor()) {
        nextTimeToRepair = Time::Now() + RepairInterval;
        // Each call adds the share for one interval. With 1000 armour and a repairTime of 10, that
        // is 50 every 0.5 s, so calls without a pause repair an empty vehicle in 10 s.
        AddArmor(MaxArmor() / repairTime * static_cast<float>(RepairInterval));
    }
}

void VehicleBehaviour::RequestRefreshAmmo() {
    if (compoments.driverWeapon) {
        compoments.driverWeapon->Reload();
    }
    if (compoments.attackWeaponBehaviour) {
        compoments.attackWeaponBehaviour->Reload();
    }
}

// ---- Hits

int VehicleBehaviour::BulletMark() const {
    return BulletDecals::Vehicle;
}

Harm VehicleBehaviour::TakeBullet(const PlayerBullet& bullet, const Entity&) {
    // Only the shooter's client reports the hit, or it would be counted once per client. The call
    // goes to all, and AddArmor lets it take effect where the vehicle is controlled.
    if (bullet.isMine && gameController->friendlyFire && (IsMine() || !Damage::AreTargetsStale())) {
        onlineVehicle.pw->Call(VehicleCalls::HitBulletVehicle, Online::Target::All, bullet.damage);
    }
    return Harm::None;
}

void VehicleBehaviour::TakeEnemyBullet(float damage, const Entity&, Entity&) {
    // Nothing is sent here, so the hit counts only if it is also simulated on the controlling
    // client.
    AddArmor(-damage * GameValues::VEHICLE_BULLET_IMPACT * vehicleAbilities->armorMultiplier);
}

/// However many colliders the blast reaches, only the one with the greatest damage counts.
void VehicleBehaviour::UpdateBlastDamage(const Blast& blast, const Collider& zone, float& damage) const {
    if (blast.HurtsPlayers()) {
        const float here =
            blast.DamageAt(zone.GetEntity().Position()) * BlastFactor * vehicleAbilities->armorMultiplier;
        damage = std::max(damage, here);
    }
}

void VehicleBehaviour::TakeBlast(float damage, const Shooter&) {
    if (IsMine() || !Damage::AreTargetsStale()) {
        onlineVehicle.pw->Call(VehicleCalls::HitRawDamage, Online::Target::AllViaServer, damage);
    }
}

void VehicleBehaviour::HitBulletVehicle(float hitDamage, Online::MessageInfo) {
    if (Damage::IsValid(hitDamage) && gameController->friendlyFire) {
        AddArmor(-hitDamage * GameValues::VEHICLE_BULLET_IMPACT * vehicleAbilities->armorMultiplier);
    }
}

void VehicleBehaviour::HitRawDamage(float damage) {
    if (Damage::IsValid(damage)) {
        // Taken as it comes, unlike in HitBulletVehicle, because UpdateBlastDamage has already
        // applied armorMultiplier to a blast.
        AddArmor(-damage);
    }
}

void VehicleBehaviour::OnCollisionStart(const Collision& collision) {
    if (HullContacts::IsFelt(*compoments.body, *collision.other)) {
        ImpactVehicle(glm::length(collision.relativeVelocity));
    }
}

/// Destroys a vehicle that has fallen off the map's edge or into deep water.
void VehicleBehaviour::OnTriggerEnter(Collider& other) {
    if (other.GetEntity().Get<GameCore::FallingTrigger>()) {
        // The whole armour is taken off, so the clamp gives zero whatever was left, and the
        // vehicle explodes by the usual path.
        AddArmor(-MaxArmor());
    }
}

void VehicleBehaviour::ImpactVehicle(float speed) {
    const float damage = speed * GameValues::VEHICLE_IMPACT_MULTIPLIER * vehicleAbilities->armorMultiplier;
    // The threshold applies after the multipliers, so a lower armorMultiplier also raises the
    // speed at which a collision starts to hurt.
    if (damage > GameValues::VEHICLE_MIN_TAKE_IMPACT_DAMAGE) {
        AddArmor(-damage);
    }
}

// ---- The end

void VehicleBehaviour::VehicleExploded() {
    // Set before anything else, so that armour changes set off by the steps below cannot start a
    // second explosion.
    isExploded = true;
    // A player who has just joined may receive a vehicle that is already a wreck, and that old
    // explosion must not hurt him.
    if (!IsInitialSync()) {
        HurtLocalSoldier();
    }
    VehicleIsExpoleded.Call();
    compoments.drive->OnExplosion();
    SetVehicleExpolisionTexture();
    for (const Ref<Entity>& part : {parts.Window, parts.Props, parts.DoorColliders, parts.LightsRoot}) {
        if (part) {
            part->SetActive(false);
        }
    }
    owner.clear();
    // This repeats, because the master who has to do it may be leaving just then.
    Every(GameValues::VEHICLE_DESTROY_TIME, WreckRetryInterval, [this] { DestroyVehicle(); });
}

/// Every client hurts only its own soldier.
void VehicleBehaviour::HurtLocalSoldier() {
    const Ref<PlayerBehaviour> soldier = gameController ? gameController->LocalPlayerBehaviour() : nullptr;
    if (!soldier) {
        return;
    }
    // The occupant takes this damage even without friendly fire, and returns so that he is not
    // also hurt as a bystander.
    if (SoldierSeat::Of(*soldier).CurrentVehicleBehaviour().Get() == this) {
        soldier->DecreaseHP(OccupantDamage);
        return;
    }
    const float distance = glm::distance(soldier->playerObject->Position(), GetEntity().Position());
    // The two ranges overlap: at 3 m a soldier is shaken and may lose 100 HP, at 10 m he is only
    // shaken.
    if (distance < ShakeRange) {
        soldier->PlayerCameraShake(ShakeForce);
    }
    // Without friendly fire, a vehicle that has jumped here does no harm. Otherwise a hostile client could let it
    // explode beside others.
    const bool isHarmful = gameController->friendlyFire || !onlineVehicle.vehicleView->HasJumpedHere();
    if (distance < HarmRange && isHarmful) {
        soldier->DecreaseHP(BystanderDamage);
    }
}

void VehicleBehaviour::SetVehicleExpolisionTexture() {
    for (const Ref<MeshRenderer>& renderer : vehicleRenderer.ExpolisionRenderer) {
        renderer->tint = vehicleRenderer.ScrapTint;
        for (const std::shared_ptr<Material>& cover : renderer->OwnMaterials()) {
            cover->SetTexture("Texture2D_70DA62D3", vehicleRenderer.ScrapTexture).SetFloat("Enable_Specular", 0);
        }
    }
}

void VehicleBehaviour::DestroyVehicle() {
    // The timer runs on every client and the master is looked up at each try, so a new master
    // takes over without being told.
    if (Online::Relay().IsMaster()) {
        onlineVehicle.pw->DestroyObject();
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
