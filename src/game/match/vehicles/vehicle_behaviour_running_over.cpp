// What happens to enemies in the way of a vehicle. Soldiers are only pushed aside.

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_drive.h"
#include "rules/catalogue.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

using DamageReason = GameValues::SandboxEnemyDamageReason;

constexpr float DeadlySpeed = 4;  ///< m/s
constexpr float Reach = 0.4f;     ///< m beyond the hull at which a figure is touched
constexpr float DeadlyDamage = 1000;
constexpr double AnswerSeconds = 1;  ///< how long the master may take to confirm a death

}  // namespace

void VehicleBehaviour::OnFixedUpdate() {
    if (!IsMine() || std::abs(compoments.drive->Speed()) < DeadlySpeed) {
        return;
    }
    if (const Ref<Player::PlayerBehaviour> driver = Occupant(SoldierSeat::Driver); driver && driver->IsMine()) {
        RunOver(*driver);
    }
}

/// Kills enemies whom the hull touches, as if the driver had shot them from the vehicle.
void VehicleBehaviour::RunOver(Player::PlayerBehaviour& driver) {
    std::erase_if(casualties, [](const Casualty& casualty) { return Time::Now() > casualty.until; });
    const Entity& root = GetEntity();
    const Vec3 half = hull.Size() / 2.0f + Reach;
    for (const Ref<Collider>& zone : Physics::OverlapSphere(root.TransformPoint(hull.Center()), glm::length(half),
                                                            {.layers = MaskOf(GameLayers::ENEMY)})) {
        const Vec3 place = glm::abs(root.InverseTransformPoint(zone->GetEntity().Position()) - hull.Center());
        const Ref<Vulnerable> figure = Vulnerable::Of(zone->GetEntity());
        if (!figure || glm::any(glm::greaterThan(place, half)) ||
            std::ranges::find(casualties, figure, &Casualty::figure) != casualties.end()) {
            continue;
        }
        casualties.push_back({figure, Time::Now() + AnswerSeconds});
        figure->TakeBullet(
            {.isMine = true,
             .damage = DeadlyDamage,
             .reason = vehicleAbilities->IsHelicopter() ? DamageReason::HelicopterWeapon : DamageReason::VehicleWeapon,
             .weaponId = vehicleAbilities->id,
             .shooter = driver.onlinePlayer.pw->Owner(),
             .shooterView = driver.onlinePlayer.pw->Id(),
             .origin = driver.playerObject},
            figure->GetEntity());
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
