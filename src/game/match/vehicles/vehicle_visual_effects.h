#pragma once

#include <vector>

#include "engine/core/color.h"
#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Light;
class MeshRenderer;
class ParticleSystem;
}  // namespace Engine

namespace Kestrum::Morvask2::Vehicle {

class LandDrive;
class VehicleBehaviour;

/// A land vehicle's lamps, dials and steering wheel. All but the lights and signals follow from the drive, so that
/// every copy agrees.
class VehicleVisualEffects final : public Component {
public:
    Ref<VehicleBehaviour> vehicleBehaviour;
    Ref<LandDrive> drive;
    Ref<Entity> steeringWheel;
    float degreesOfRotation = 180;  ///< of the steering wheel, from lock to lock
    Ref<MeshRenderer> brakesRenderer;
    Ref<MeshRenderer> mainLightRenderer;
    Ref<MeshRenderer> leftSignalRenderer;
    Ref<MeshRenderer> rightSignalRenderer;
    Ref<MeshRenderer> interiorRenderer;
    std::vector<Ref<Light>> mainLights;
    float signalSpeed = 2;  ///< half blinks in a second

    bool MainLightsIsOn() const { return mainLightsIsOn; }
    /// 0 off, 1 left, 2 right, 3 both.
    int SignalIndex() const { return signalIndex; }
    /// 1 while a signal that is on is at its brightest, and 0 while it is dark.
    float Blink() const;
    /// Gives a mirror the lights and signals of its owner's copy.
    void Show(bool lightsOn, int signal);
    void TurnOffAllLights() { Show(false, 0); }

    void OnStart() override;
    void OnUpdate() override;

private:
    void SetMainLights(bool state);
    void SignalRequest(int index);
    void Glow(const Ref<MeshRenderer>& lamp, Color& shown, Color wanted) const;

    bool mainLightsIsOn = false;
    int signalIndex = 0;
    Color headerLightsEmissionColor{0, 0, 0, 0};
    Color breakeLightEmissionColor{0, 0, 0, 0};
};

/// Smoke from the exhaust, thicker and faster while the throttle is open, with a dark puff as it opens. It is on the
/// exhaust's own particle system.
class VehicleExhaust final : public Component {
public:
    Ref<VehicleBehaviour> vehicleBehavior;
    Ref<LandDrive> drive;
    Ref<ParticleSystem> particle;
    Ref<ParticleSystem> burstParticle;
    // The least from an idling engine, and the most with the throttle open.
    float minEmission = 5;  ///< puffs in a second
    float maxEmission = 50;
    float minSpeed = 0.5f;  ///< m/s
    float maxSpeed = 5;
    float minSize = 0.4f;  ///< m
    float maxSize = 0.8f;

    void OnUpdate() override;

private:
    bool wasOpen = false;
};

/// Smoke from a damaged vehicle, and the fire and the burst of one that explodes.
class VehicleParticleManager final : public Component {
public:
    Ref<VehicleBehaviour> vehicleBehaviour;
    Ref<Entity> blackSmoke;
    Ref<Entity> flame;  ///< This and the smoke start hidden.
    Template expolision;
    Ref<Entity> engine;  ///< Where the explosion starts.

    void OnStart() override;
};

/// The needles that show a driver or a pilot how fast the vehicle goes.
class Speedometer final : public Component {
public:
    Ref<VehicleBehaviour> vehicleBehaviour;
    std::vector<Ref<Entity>> needles;
    float lastMark = 180;  ///< km/h

    void OnStart() override;
    void OnUpdate() override;

private:
    std::vector<Quat> upright;
};

/// The flag on the mast: it hangs while the vehicle stands, and waves faster the faster it goes.
class VehicleFlagPhysics final : public Component {
public:
    Ref<VehicleBehaviour> vehicleBehaviour;

    void OnUpdate() override;

private:
    float calculatedSpeed = 0;
    float currentBlendshapeValue = 100;
};

}  // namespace Kestrum::Morvask2::Vehicle
