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

/// The parts that can be lost: what is seen of them, or their colliders.
struct HelicopterParts {
    std::vector<Ref<Entity>> MainRotor;
    Ref<Entity> TailRotor;
    Ref<Entity> Tail;  ///< Empty where nothing can break off.
};

/// The flight of a helicopter, and what it loses in a crash. Lift, turn and tilt are plain accelerations, which the
/// owner's copy applies; its engine, height and losses are the same on every copy.
///
/// With the collective at 0 it sinks gently, and `CollectiveFor` tells what it takes to hover.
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
    Vec2 Cylics;           ///< to the right and forward

    /// Of a vehicle; empty for one that does not fly.
    static Ref<HelicopterController> Of(const VehicleBehaviour& vehicle);

    /// km/h, whichever way it goes
    float AirSpeed() const;
    /// m above the ground, or -1 when that is out of reach.
    float SensorAltitude() const { return altitudeSensorActive ? altitudeSensorDistance : NoGround; }
    /// The same above whatever it would come down on, for its crew to read: at sea the sensor finds the bottom.
    float HeightAboveSurface() const;
    bool EngineState() const { return isEngineOn; }
    float EnginePower() const { return m_enginePower; }  ///< 0..1
    /// Whether the rotor carries it.
    bool CanFly() const;
    /// The collective's share of the lift that the rotor could give at sea level.
    float TorqueShare() const { return stickyCollective / handling.mainRotorPower; }
    float RotorSpeed() const { return _normalizedRPM; }  ///< 0..1
    bool MainRotorFail() const { return mainRotorFail; }
    bool TailRotorFail() const { return tailRotorFail; }
    bool TailFail() const { return tailFail; }
    /// The collective at which it climbs at that speed in m/s; negative speeds sink.
    float CollectiveFor(float climb) const;
    /// The height of what it will pass over in the next seconds, at the highest; -Infinity while it hovers.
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
    /// Notes how long it has been lying still without a rotor, perhaps on a roof from which it cannot fly down.
    void MeasureRest(float seconds);
    bool IsHeldUp() const;
    void Lift();
    void Turn();
    void Tilt(float seconds);
    void KeepLevel();
    /// Spins and sinks for want of a tail rotor.
    void Spin();
    /// m/s² at full collective, where it is now.
    float LiftHere() const;

    // Engine
    void RunEngine(float seconds);
    void OnChangeEngineState();
    Task<> ChangeEngineStateOnceMine();
    const char* EngineRefusal() const;

    // Crashes and repairs
    /// On its owner's copy all comes back as soon as the pad has made its armour whole. A mirror follows his.
    void UpdateLosses();
    void CrashMainRotor();
    void CrashTailRotor();
    void CrashTail();
    void ShowMainRotor(bool state);
    void DropTail();
    /// Gives back what it has lost, but for what is still `missing`.
    void FixHelikopter(const Losses& missing);
    void LoseArmor(float share);

    float cylicsMultiplier = 0;  ///< m/s² along the ground for each unit of tilt
    float cyclicRamp = 0;        ///< 0..1: how long the stick has been held
    float stickyCollective = 0;  ///< m/s² of lift
    bool altitudeSensorActive = false;
    float altitudeSensorDistance = 0;  ///< m; the last one found
    Ref<World::WaterSurface> water;    ///< The map's, if it has any.
    float strandedSeconds = 0;
    bool isEngineOn = false;
    Routine takingOver;
    float m_enginePower = 0;
    float _normalizedRPM = 0;
    Losses streamedLosses;   ///< its owner's
    Vec3 tailStartPosition;  ///< in its own space
    bool mainRotorFail = false;
    bool tailRotorFail = false;
    bool tailFail = false;
};

}  // namespace Kestrum::Morvask2::Vehicle::Helicopter
