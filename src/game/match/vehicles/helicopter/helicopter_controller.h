#pragma once

#include <vector>

#include "engine/physics/contacts.h"
#include "game/match/vehicles/helicopter/helicopter_handling.h"
#include "game/match/vehicles/vehicle_drive.h"

namespace Kestrum::Morvask2::Vehicle {
class VehicleBehaviour;
}

namespace Kestrum::Morvask2::World {
class WaterSurface;
}

namespace Kestrum::Morvask2::Vehicle::Helicopter {

/// The parts that can be lost, as models or as colliders.
struct HelicopterParts {
    std::vector<Ref<Entity>> MainRotor;
    Ref<Entity> TailRotor;
    Ref<Entity> Tail;  ///< Empty if the tail can't break off.
};

/// The flight of a helicopter, and what it loses in a crash. Lift, turn and tilt are plain accelerations, which the
/// owner's copy applies; its engine, height and losses are the same on every copy.
///
/// With the collective at 0, the helicopter sinks gently. `CollectiveFor` tells what it takes to hover.
class HelicopterController final : public VehicleDrive, public ContactListener {
public:
    // ---- Set by content
    Ref<VehicleBehaviour> vehicleBehaviour;
    HelicopterHandling handling;
    float topSpeed = 250;          ///< km/h
    float engineStartSeconds = 6;  ///< to full power
    float engineStopSeconds = 5;
    HelicopterParts visiualParts;
    HelicopterParts colliders;

    // ---- The pilot's inputs, each -1..1
    float Collective = 0;  ///< up
    float Pedal = 0;       ///< to the right
    Vec2 Cylics;           ///< the stick: x to the right, y forward

    /// Returns the flight of a vehicle; empty for one that does not fly.
    static Ref<HelicopterController> Of(const VehicleBehaviour& vehicle);

    /// Returns the speed in whatever direction, in km/h.
    float AirSpeed() const;
    /// Returns the height above the ground in m, or -1 if that is out of reach.
    float SensorAltitude() const { return altitudeSensorActive ? altitudeSensorDistance : NoGround; }
    /// Returns the height for the crew's instruments, in m. Over water it is measured from the surface, and not from
    /// the bottom.
    float HeightAboveSurface() const;
    bool EngineState() const { return isEngineOn; }
    float EnginePower() const { return m_enginePower; }  ///< 0..1
    /// Whether the rotor can carry the helicopter.
    bool CanFly() const;
    /// Returns the present lift as a share of the greatest one at sea level.
    float TorqueShare() const { return stickyCollective / handling.mainRotorPower; }
    float RotorSpeed() const { return _normalizedRPM; }  ///< 0..1
    bool MainRotorFail() const { return mainRotorFail; }
    bool TailRotorFail() const { return tailRotorFail; }
    bool TailFail() const { return tailFail; }
    /// Returns the collective for climbing at that speed in m/s. Negative speeds sink.
    float CollectiveFor(float climb) const;
    /// The highest point that the helicopter will pass over in the next seconds, in m; -infinity while it hovers.
    float HighestAhead(float seconds) const;

    void ReadInput(const InputSystem::InputController& hub) override;
    void ReleaseControls() override;
    void OnExplosion() override;
    const char* ExitRefusal() const override;
    void WriteControls(Online::StreamWriter& stream) const override;
    bool ReadControls(Online::StreamReader& stream) override;

    void OnCreate() override;
    void OnStart() override;
    void OnFixedUpdate() override;
    void OnCollisionStart(const Collision& collision) override;
    void OnDestroy() override;

private:
    static constexpr float NoGround = -1;

    struct Losses {
        bool mainRotor = false;
        bool tailRotor = false;
        bool tail = false;
    };

    // Flight
    void MeasureAltitude();
    /// Measures how long the helicopter has lain still without a rotor. The crew may then get out, even on a roof.
    void MeasureRest(float seconds);
    bool IsHeldUp() const;
    void Lift();
    void Turn();
    void Tilt(float seconds);
    void KeepLevel();
    /// Makes the helicopter spin and sink, because it has lost its tail rotor.
    void Spin();
    /// Returns the lift at full collective and the present height, in m/s².
    float LiftHere() const;

    // Engine
    void RunEngine(float seconds);
    void OnChangeEngineState();
    Task<> ChangeEngineStateOnceMine();
    const char* EngineRefusal() const;

    // Crashes and repairs
    /// On the owner's copy, all parts come back as soon as a repair has made the armour whole. A mirror follows the
    /// stream.
    void UpdateLosses();
    void CrashMainRotor();
    void CrashTailRotor();
    void CrashTail();
    void ShowMainRotor(bool state);
    void DropTail();
    /// Gives back the lost parts, except those that are still `missing`.
    void FixHelikopter(const Losses& missing);
    void LoseArmor(float share);

    float cylicsMultiplier = 0;  ///< m/s² along the ground for each unit of tilt
    float cyclicRamp = 0;        ///< 0..1: how long the stick has been held
    float stickyCollective = 0;  ///< m/s² of lift
    bool altitudeSensorActive = false;
    float altitudeSensorDistance = 0;  ///< m; the last height found
    Ref<World::WaterSurface> water;    ///< Empty on a map without water.
    float strandedSeconds = 0;
    bool isEngineOn = false;
    Routine takingOver;
    float m_enginePower = 0;
    float _normalizedRPM = 0;
    Losses streamedLosses;   ///< What the owner's copy has lost.
    Vec3 tailStartPosition;  ///< in the helicopter's space
    bool mainRotorFail = false;
    bool tailRotorFail = false;
    bool tailFail = false;
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
