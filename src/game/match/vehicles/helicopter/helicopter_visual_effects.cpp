#include "game/match/vehicles/helicopter/helicopter_visual_effects.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/base/framework/game_layers.h"
#include "game/match/vehicles/helicopter/helicopter_controller.h"

namespace Kestrum::Morvask2::Vehicle::Helicopter {

void HelicopterVisualEffects::OnStart() {
    water = GroundWater::Find();
}

void HelicopterVisualEffects::OnUpdate() {
    constexpr float StickTurn = 10;  // degrees
    if (cylicsJoystick) {
        cylicsJoystick->SetLocalEulerAngles({StickTurn * flight->Cylics.y, 0, -StickTurn * flight->Cylics.x});
    }
    if (std::exchange(engineCache, flight->EngineState()) != flight->EngineState()) {
        if (interiorRenderer) {
            interiorRenderer->OwnMaterial()->SetFloat("_EMISSION", engineCache ? 1 : 0);
        }
        if (lamps) {
            lamps->SetActive(engineCache);
        }
    }
    FoldGear();
    RaiseDust();
}

void HelicopterVisualEffects::FoldGear() {
    constexpr float Seconds = 1.5f;
    // The legs fold higher above the ground than they come out. Otherwise each hump in the ground would move them on a
    // low flight.
    constexpr float Clear = 3;
    const float height = flight->SensorAltitude();
    const float limit = flight->handling.cylicsDeadHeight * (folded < 1 ? Clear : 1);
    // A helicopter that sinks fast needs its legs by the time it is down.
    const float nextHeight = height + Seconds * std::min(flight->Velocity().y, 0.0f);
    const bool isAloft = flight->EngineState() && (height < 0 || nextHeight > limit);
    folded = MoveTowards(folded, isAloft ? 1 : 0, Time::Delta() / Seconds);
    for (const FoldingLeg& leg : gear) {
        leg.Fold(folded);
    }
}

/// Raises dust from the ground below the rotor where it is dry and soft, or spray where it is wet.
void HelicopterVisualEffects::RaiseDust() {
    constexpr float DustPower = 0.5f;  // of the engine
    constexpr float DustHeight = 6;    // m
    const Ray down{GetEntity().Position() + Axis::Up, -Axis::Up};
    const bool blows = flight->EnginePower() > DustPower && !flight->MainRotorFail();
    const auto ground =
        blows ? Physics::Raycast(down, DustHeight + 1, {.layers = MaskOf(GameLayers::TERRAIN, GameLayers::DEFAULT)})
              : std::nullopt;
    if (!ground) {
        dustParticle->SetEmitting(false);
        sprayParticle->SetEmitting(false);
        return;
    }
    const bool isWet = water.At(ground->point) > GroundWater::Damp;
    const GroundDust dust = isWet ? GroundDust() : GroundDust::At(*ground->collider, ground->point);
    if (dust.amount > 0) {
        dust.Tint(dustParticle->settings);
    }
    const Quat away = FromToRotation(Axis::Forward, ground->normal);
    dustParticle->GetEntity().SetPose(ground->point, away);
    sprayParticle->GetEntity().SetPose(ground->point, away);
    dustParticle->SetEmitting(dust.amount > 0);
    sprayParticle->SetEmitting(isWet);
}

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
