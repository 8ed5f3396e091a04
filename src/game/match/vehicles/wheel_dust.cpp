#include "game/match/vehicles/wheel_dust.h"

#include "engine/physics/physics.h"
#include "engine/physics/wheel.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/land_drive.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr float DustSpeed = 7;       ///< m/s; slower wheels throw nothing up
constexpr float FullDustSpeed = 16;  ///< m/s
// Particles.
constexpr float DustForEachMetre = 1.2f;
constexpr float SprayForEachMetre = 2.4f;
constexpr float DustRate = 30;  ///< 1/s; how fast the particles adapt to the ground

constexpr float Soaked = 0.6f;       ///< The wetness from which a wheel throws the most spray.
constexpr float HopSeconds = 0.35f;  ///< A wheel that leaps from bump to bump for so long still leaves a whole trail.

/// Moves the number of particles that a layer emits for each metre towards `wanted`. A layer that emits none is
/// switched off.
void Throw(ParticleSystem& layer, float& ratio, float wanted) {
    constexpr float Imperceptible = 0.01f;
    ratio = Lerp(ratio, wanted, Clamp01(DustRate * Time::Delta()));
    layer.settings.ratePerMetre = ratio;
    layer.SetEmitting(ratio > Imperceptible);
}

}  // namespace

void WheelDust::OnStart() {
    water = GroundWater::Find();
}

void WheelDust::OnLateUpdate() {
    aloft = wheel->IsGrounded() ? 0 : aloft + Time::Delta();
    if (drive->Speed() < DustSpeed || aloft > HopSeconds) {
        dust = spray = 0;
    } else if (wheel->IsGrounded()) {
        Stir();
    }
    if (dust + spray > 0) {
        const Quat hull = drive->GetEntity().Rotation();
        const Vec3 tread = wheel->WorldPose().position - hull * Axis::Up * wheel->radius;
        GetEntity().SetPose(tread, hull * FromToRotation(Axis::Forward, Axis::Up));
    }
    Throw(*offroadDustEmitter, m_offroadDustRatio, dust);
    Throw(*sprayEmitter, sprayRatio, spray);
}

void WheelDust::Stir() {
    const float wetness = water.At(wheel->ContactPoint());
    spray = SmoothStep(GroundWater::Damp, Soaked, wetness) * SprayForEachMetre;
    dust = 0;
    if (wetness < GroundWater::Damp) {
        const GroundDust ground = GroundDust::At(*wheel->Ground(), wheel->ContactPoint());
        if (ground.amount > 0) {
            ground.Tint(offroadDustEmitter->settings, force * SmoothStep(0, FullDustSpeed, drive->Speed()));
            dust = DustForEachMetre;
        }
    }
}

}  // namespace Kestrum::Morvask2::Vehicle
