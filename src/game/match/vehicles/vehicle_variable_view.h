#pragma once

#include <optional>

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"
#include "online/replication/network_view.h"

namespace Kestrum::Morvask2::Vehicle {
class VehicleBehaviour;
}

namespace Kestrum::Morvask2::Network {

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

    /// Nothing that came for an earlier owner's mirror counts any more.
    void Forget();

    void WriteState(Online::StreamWriter& stream) override;
    void ReadState(Online::StreamReader& stream, const Online::MessageInfo& info) override;
    void OnUpdate() override;

private:
    void TakePose(const Pose& pose, double sendTime);

    std::optional<Pose> target;  ///< Where it should be now. Nothing until the first message.
    Pose lastPose;               ///< As it came last.
    double sentAt = 0;           ///< server time of `target`
    float age = 0;               ///< s since it came
    Vec3 velocity;               ///< m/s
    Vec3 spin;                   ///< rad/s about the world's axes
};

}  // namespace Kestrum::Morvask2::Network
