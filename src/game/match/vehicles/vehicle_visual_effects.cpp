/*
 * Turns a vehicle's state into what players see of it: lamps, steering wheel, exhaust smoke, fire,
 * needles and flag. The main lights and signals change through the vehicle's events or through
 * Show(), which sets both at once. The rest of the moving parts read the drive in every frame, so
 * they keep no state beyond what easing and edge detection need. The handlers and the needles'
 * rest positions are set up in OnStart(), on which the later updates build.
 */
#include "game/match/vehicles/vehicle_visual_effects.h"

#include <algorithm>
#include <cmath>

#include "engine/core/easing.h"
#include "engine/render/light.h"
#include "engine/render/material.h"
#include "engine/render/mesh_renderer.h"
#include "engine/render/particles.h"
#include "engine/scene/scene.h"
#include "game/match/vehicles/land_drive.h"
#include "game/match/vehicles/vehicle_behaviour.h"

namespace Kestrum::Morvask2::Vehicle {
namespace {

constexpr const char* EMISSION_COLOR = "Color_F3342F14";
constexpr Color LampOn{1.5f, 1.5f, 1.5f, 0};
constexpr Color SignalOn{2, 2, 2, 0};
constexpr Color Dark{0, 0, 0, 0};

// 1/s, see ShareCovered.
constexpr float LampRate = 19;
constexpr float FlagRate = 2.1f;

constexpr float PressedPedal = 0.1f;
constexpr float ExhaustSpeed = 8.3f;  ///< m/s, above which the wind takes the smoke away
constexpr float FlagPeriod = 12.6f;
constexpr float FlatFlagSpeed = 10;  ///< m/s

// Show() clamps to this range, so BothSignals has to stay the highest value.
enum : int { SignalsOff, LeftSignal, RightSignal, BothSignals };

}  // namespace

void VehicleVisualEffects::OnStart() {
    vehicleBehaviour->VehicleLightRequest.Add(this, [this] { SetMainLights(!mainLightsIsOn); });
    vehicleBehaviour->VehicleSignalEvent.Add(this, &VehicleVisualEffects::SignalRequest);
    vehicleBehaviour->VehicleIsExpoleded.Add(this, &VehicleVisualEffects::TurnOffAllLights);
}

void VehicleVisualEffects::Show(bool lightsOn, int signal) {
    SetMainLights(lightsOn);
    // An index from outside is forced into the range: 7 becomes 3, and -1 becomes 0.
    signalIndex = std::clamp(signal, 0, static_cast<int>(BothSignals));
}

void VehicleVisualEffects::SetMainLights(bool state) {
    // The exchange stores the new state and yields the old one. Show() may repeat the same state
    // many times, and without this return each repeat would raise MainLightButtonEvent again.
    if (std::exchange(mainLightsIsOn, state) == state) {
        return;
    }
    if (interiorRenderer) {
        interiorRenderer->OwnMaterial()->SetFloat("_EMISSION", state ? 1 : 0);
    }
    for (const Ref<Light>& light : mainLights) {
        light->GetEntity().SetActive(state);
    }
    vehicleBehaviour->MainLightButtonEvent.Call();
}

/// Switches a signal on, or off if it is on already. Tracked vehicles have no signals.
void VehicleVisualEffects::SignalRequest(int index) {
    if (leftSignalRenderer) {
        // With the left signal on (1), a request for 2 changes straight to the right one, and a
        // second request for 2 gives 0.
        signalIndex = signalIndex == index ? SignalsOff : index;
    }
}

float VehicleVisualEffects::Blink() const {
    // A triangle wave over game time. With a signalSpeed of 2 it is 1 at 0 s, 0.5 at 0.25 s, 0 at
    // 0.5 s and 1 again at 1 s.
    return static_cast<float>(std::abs(1 - std::fmod(Time::Now() * signalSpeed, 2.0)));
}

/// Writes a lamp's material only while it changes. A dark lamp costs no draw call.
void VehicleVisualEffects::Glow(const Ref<MeshRenderer>& lamp, Color& shown, Color wanted) const {
    constexpr float Imperceptible = 0.01f;
    if (!lamp || shown == wanted) {
        return;
    }
    shown = Lerp(shown, wanted, ShareCovered(LampRate, Time::Delta()));
    // Red can stand for all channels because LampOn and Dark are both grey. The last step sets the
    // exact colour, so that the comparison above ends the writes.
    if (std::abs(shown.r - wanted.r) < Imperceptible) {
        shown = wanted;
    }
    lamp->OwnMaterial()->SetColor(EMISSION_COLOR, shown);
}

void VehicleVisualEffects::OnUpdate() {
    if (steeringWheel) {
        Vec3 angles = steeringWheel->LocalEulerAngles();
        // Half the range lies on either side of the middle: with 180 degrees, a steering of 1
        // turns the wheel to -90.
        angles.z = -degreesOfRotation / 2 * drive->Steering();
        steeringWheel->SetLocalEulerAngles(angles);
    }
    Glow(mainLightRenderer, headerLightsEmissionColor, mainLightsIsOn ? LampOn : Dark);
    Glow(brakesRenderer, breakeLightEmissionColor, drive->Brake() > PressedPedal ? LampOn : Dark);

    const Color blink = Lerp(Dark, SignalOn, Blink());
    const auto signal = [&](const Ref<MeshRenderer>& lamp, int own) {
        if (lamp) {
            lamp->OwnMaterial()->SetColor(EMISSION_COLOR,
                                          signalIndex == own || signalIndex == BothSignals ? blink : Dark);
        }
    };
    signal(leftSignalRenderer, LeftSignal);
    signal(rightSignalRenderer, RightSignal);
}

void VehicleExhaust::OnUpdate() {
    const bool smokes =
        vehicleBehavior->EngineIsRunning() && !vehicleBehavior->IsExploded() && std::abs(drive->Speed()) < ExhaustSpeed;
    const bool isOpen = drive->Throttle() > PressedPedal;
    // The exchange has to come first, so that wasOpen is updated even while nothing smokes.
    // Otherwise a throttle opened at speed would give its puff only later, when the vehicle slows
    // down.
    if (!std::exchange(wasOpen, isOpen) && isOpen && smokes) {
        burstParticle->Play();
    }
    ParticleSettings& smoke = particle->settings;
    smoke.rate = !smokes ? 0 : isOpen ? maxEmission : minEmission;
    smoke.speed = {isOpen ? maxSpeed : minSpeed};
    const float size = isOpen ? maxSize : minSize;
    // Puffs vary by a quarter around the size: 0.8 gives 0.6 to 1.
    smoke.size = {0.75f * size, 1.25f * size};
}

void VehicleParticleManager::OnStart() {
    vehicleBehaviour->VehicleIsDamaged.Add(this, [this] { blackSmoke->SetActive(vehicleBehaviour->IsDamaged()); });
    vehicleBehaviour->VehicleIsExpoleded.Add(this, [this] {
        flame->SetActive(true);
        // A wreck that was already there when this client first saw it burns, but does not burst
        // again.
        if (!vehicleBehaviour->IsInitialSync()) {
            Instantiate(expolision, engine->Position(), Quat());
        }
    });
}

void Speedometer::OnStart() {
    for (const Ref<Entity>& needle : needles) {
        // OnUpdate() uses the same index for both lists, so needles must not grow after this.
        upright.push_back(needle->LocalRotation());
    }
}

void Speedometer::OnUpdate() {
    constexpr float KilometresPerHour = 3.6f;
    constexpr float HalfScale = 135;  // degrees from the middle of the dial's scale to either end
    const float speed = std::abs(vehicleBehaviour->compoments.drive->Speed()) * KilometresPerHour;
    // With a lastMark of 180, a standing vehicle gives 135 degrees, 25 m/s (90 km/h) gives 0, and
    // anything from 180 km/h stays at -135.
    const Quat turn = Euler(0, 0, Lerp(HalfScale, -HalfScale, Clamp01(speed / lastMark)));
    for (std::size_t index = 0; index < needles.size(); ++index) {
        needles[index]->SetLocalRotation(upright[index] * turn);
    }
}

void VehicleFlagPhysics::OnUpdate() {
    const Ref<SkinnedMeshRenderer> cloth = GetEntity().Get<SkinnedMeshRenderer>();
    const float speed = std::abs(vehicleBehaviour->compoments.drive->Speed());
    // Adding up the distance covered, instead of multiplying time by speed, keeps the wave from
    // jumping when the speed changes.
    calculatedSpeed = std::fmod(calculatedSpeed + speed * 2 * Time::Delta(), FlagPeriod);
    cloth->OwnMaterial()->SetFloat("_Speed", calculatedSpeed);

    // The weight is 100 at rest, 50 at 5 m/s and 0 from 10 m/s on.
    const float hanging = Clamp01(1 - speed / FlatFlagSpeed) * 100;
    currentBlendshapeValue = Lerp(currentBlendshapeValue, hanging, ShareCovered(FlagRate, Time::Delta()));
    cloth->SetBlendShapeWeight(0, currentBlendshapeValue);
}

}  // namespace Kestrum::Morvask2::Vehicle
