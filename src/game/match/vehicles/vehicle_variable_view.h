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

/// How a mirror gets to where the vehicle is on the client that controls it.
struct Course {
    Vec3 velocity;  ///< m/s, on the controlling client
    Vec3 spin;      ///< rad/s about the world's axes
    Vec3 gap;       ///< m from the mirror to the goal
    Vec3 turn;      ///< rad from the mirror to the goal
    Pose goal;      ///< the vehicle's pose on the controlling client
};

/// A vehicle's state stream, and how its mirrors move.
///
///     float armour | the drive's controls | int rockets, if it has pods | Vec3 position | Quat rotation |
///     bool lights, int signal, if it is a land vehicle | int doors
///
/// A mirror keeps the velocity between the last two poses, and is pulled towards the place that they predict. So it is
/// behind the controlling client by no more than the connection's delay. It moves smoothly, although only ten poses
/// come in a second and some are lost.
class VehicleVariableView final : public Component, public Online::Streamed {
public:
    Ref<Vehicle::VehicleBehaviour> vehicle;

    /// Empty until the first message.
    std::optional<Course> StreamedCourse() const;
    /// Whether the first message has only just come. It may tell of things that happened long before.
    bool IsInitialSync() const;
    /// Whether the vehicle has come to this place faster than any vehicle can.
    bool HasJumpedHere() const;

    void WriteState(Online::StreamWriter& stream) override;
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;
    void OnStart() override;
    void OnUpdate() override;

private:
    void TakePose(const Pose& pose, const Online::MessageInfo& info);
    Pose PoseAtSendTime() const;
    void KeepOwnPose();
    void NoteJump(Vec3 position, float seconds);

    std::optional<Pose> target;  ///< Where the mirror should be now. Empty until the first message.
    Pose lastPose;               ///< The last one that was received.
    double sentAt = 0;           ///< server time of `target`
    Online::PlayerRef sender;    ///< Empty if the last pose is this client's own.
    Online::Lateness lateness;
    std::optional<double> foundAt;    ///< game time of the first message
    float age = 0;                    ///< s since the last pose came
    Vec3 velocity;                    ///< m/s
    Vec3 spin;                        ///< rad/s about the world's axes
    std::optional<Vec3> landing;      ///< Where the last jump led.
    bool keepsLocalSwitches = false;  ///< Handbrake, lights and signals are as the local driver has set them.
};

}  // namespace Kestrum::Morvask2::Network
