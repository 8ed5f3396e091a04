#pragma once

#include <optional>

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "online/replication/lateness.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::Vehicle {
class VehicleBehaviour;
}

namespace Kestrum::Morvask2::Network {

/// What leads a mirror to where its owner has the vehicle.
struct Course {
    Vec3 velocity;  ///< m/s of its owner's copy
    Vec3 spin;      ///< rad/s about the world's axes
    Vec3 gap;       ///< m from here to there
    Vec3 turn;      ///< rad, likewise
    Pose goal;      ///< there
};

/// A vehicle's state stream, and how its mirrors move.
///
///     float armour | the drive's controls | with rocket pods: int rockets | Vec3 position | Quat rotation | land
///     vehicles: bool lights | int signal
///         | int doors
///
/// A mirror goes on at the pace of the last two poses, and is drawn towards where that leads. So it trails its owner by
/// no more than the link's delay, and rides smoothly although poses come ten times a second and some are lost.
class VehicleVariableView final : public Component, public Online::Streamed {
public:
    Ref<Vehicle::VehicleBehaviour> vehicle;

    /// Nothing until its owner has been heard.
    std::optional<Course> StreamedCourse() const;
    /// Whether its owner has only now been heard for the first time: what it then shows has happened before.
    bool WasJustFound() const;
    /// Whether it has come to where it is faster than any vehicle goes.
    bool HasJumpedHere() const;

    void WriteState(Online::StreamWriter& stream) override;
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void TakePose(const Pose& pose, const Online::MessageInfo& info);
    Pose PoseOnBeat() const;
    void KeepOwnPose();
    void NoteJump(Vec3 position, float seconds);

    std::optional<Pose> target;  ///< Where it should be now. Nothing until the first message.
    Pose lastPose;               ///< As it came last.
    double sentAt = 0;           ///< server time of `target`
    Online::PlayerRef sender;    ///< Empty after one's own.
    Online::Lateness lateness;
    std::optional<double> foundAt;  ///< game time of the first message
    float age = 0;                  ///< s since it came
    Vec3 velocity;                  ///< m/s
    Vec3 spin;                      ///< rad/s about the world's axes
    std::optional<Vec3> landing;    ///< Where its last jump led.
    bool hasDriversWord = false;    ///< on handbrake, lights and signals
};

}  // namespace Kestrum::Morvask2::Network
