#pragma once

#include <array>

#include "game/match/vehicles/land_drive.h"

namespace Engine {
class MeshRenderer;
}

namespace Kestrum::Morvask2::Vehicle {

/// The visible parts of one side's track.
struct TrackedVehicle_Track {
    Ref<MeshRenderer> mesh;          ///< Its texture scrolls along u.
    std::vector<Ref<Entity>> bones;  ///< One below each road wheel.
    std::vector<Ref<Entity>> gears;  ///< They turn with the middle wheel.
    float travelled = 0;             ///< distance that it has run (m)
};

/// The drive of a vehicle on tracks, which steers by running them at different speeds. Its wheels are the road wheels
/// of both sides.
class TrackedVehicle_Controller final : public LandDrive {
public:
    std::array<TrackedVehicle_Track, 2> tracks;  ///< left, right
    float linkLength = 0.64f;                    ///< m of track for each repeat of its texture
    float steerTorque = 5;                       ///< rad/s² that turn the hull, against the grip of its long tracks

    float gasInput = 0;    ///< -1..1; negative while the brake pedal asks for reverse
    float brakeInput = 0;  ///< 0..1
    float steerInput = 0;  ///< -1..1, to the right

    float Throttle() const override;
    float Brake() const override { return direction > 0 ? brakeInput : 0; }
    float Steering() const override { return steerInput; }

    void TakeControls(float steer, float forward, float reverse) override;
    void ReleaseControls() override;
    void WriteControls(Online::StreamWriter& stream) const override;
    bool ReadControls(Online::StreamReader& stream) override;

    void OnFixedUpdate() override;
    void OnLateUpdate() override;

private:
    void ChooseDirection(float seconds);
    void Drive();
    /// Returns the factor by which each wheel on the ground pulls harder because others hang free. A track is one belt:
    /// on a boulder or over a ditch, a few wheels do the work of all.
    float BeltShare(std::size_t side) const;
    void TurnHull();
    const Wheel& MiddleWheel(std::size_t side) const;

    float direction = 1;     ///< -1 backwards
    float reverseDelay = 0;  ///< how long the brake has been held while the vehicle nearly stood (s)
    bool isParked = true;    ///< Nobody drives.
};

}  // namespace Kestrum::Morvask2::Vehicle
