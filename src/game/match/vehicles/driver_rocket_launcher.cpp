/*
 * Keeps the count of rockets in the pods and fires them one at a time. The owner's copy decides in
 * FireRequest whether a shot is due, then calls RocketFireSync on all copies, which launches the
 * rocket and alerts those nearby. The pads are used from the highest loaded index down, so the
 * count also tells which pad fires next.
 */
#include "game/match/vehicles/driver_rocket_launcher.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/combat/alert_management.h"
#include "game/match/combat/cadence.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/ordnance/projectiles.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/vehicles/vehicle_calls.h"

namespace Kestrum::Morvask2::Vehicle {

using GameManagement::GameController;

void DriverRocketLauncher::OnCreate() {
    SetCurrentAmmo(MaxRocketCount());
    pods.vehicleBehaviour->onlineVehicle.pw->Register(VehicleCalls::RocketFireSync, this,
                                                      &DriverRocketLauncher::RocketFireSync);
}

void DriverRocketLauncher::SetCurrentAmmo(int count) {
    // The clamp keeps the count within the pads, because FireRequest uses the count less one as a
    // pad index.
    currentRocket = std::clamp(count, 0, MaxRocketCount());
    pods.ShowLoaded(currentRocket);
}

Vec3 DriverRocketLauncher::ImpactPoint() const {
    constexpr float Range = 300;  // m
    const Entity& right = pods.Pad(0);
    // Needs at least two pads. The ray starts midway between the first of each pod, but takes its
    // direction from pad 0 alone.
    const Ray way{(right.Position() + pods.Pad(1).Position()) / 2.0f, right.Forward()};
    const auto hit =
        Physics::Raycast(way, Range, {.layers = ShotLayers, .ignore = &pods.vehicleBehaviour->GetEntity()});
    return hit ? hit->point : way.At(Range);
}

void DriverRocketLauncher::Reload() {
    if (pods.vehicleBehaviour->IsMine()) {
        SetCurrentAmmo(MaxRocketCount());
    }
}

void DriverRocketLauncher::FireRequest() {
    const VehicleBehaviour& helicopter = *pods.vehicleBehaviour;
    if (!helicopter.IsMine() || helicopter.IsExploded() || Time::Now() < nextTimeToFire) {
        return;
    }
    // The time moves on before the count is checked, so empty pods keep the same rhythm but send
    // nothing.
    nextTimeToFire = NextShotTime(nextTimeToFire, FireRate);
    if (currentRocket > 0) {
        // With 14 rockets left, pad 13 fires and the count drops to 13, so pad 12 of the other pod
        // is next.
        const Entity& pad = pods.Pad(currentRocket - 1);
        helicopter.onlineVehicle.pw->Call(VehicleCalls::RocketFireSync, Online::Target::All,
                                          GameController::Instance()->GetMyViewId(), pad.Position(), pad.Rotation());
        SetCurrentAmmo(currentRocket - 1);
    }
}

void DriverRocketLauncher::RocketFireSync(int ownerId, Vec3 position, Quat rotation, Online::MessageInfo info) {
    // The round comes from this copy's own count; the message carries only the owner, the pose and
    // its info.
    const int round = currentRocket - 1;
    const auto rocket = pods.Launch(ownerId, {position, rotation}, round, info).As<Ballistic::UnguidedRocket>();
    if (!rocket) {
        return;
    }
    rocket->launcherPoint = pods.Pad(round);
    rocket->collisionActiveMeter = safeCollisionMeter;
    if (const auto alertManager = GameController::Instance()->GetEntity().Get<AlertManagement>()) {
        alertManager->AlertNearby(pods.vehicleBehaviour->GetEntity().Position(),
                                  GameValues::GetWeaponNoise(Item::BulletType::_70mmRocket));
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
