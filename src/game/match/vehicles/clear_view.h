#pragma once

#include <functional>

#include "engine/core/math.h"
#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Engine {
class RigidBody;
}

namespace Kestrum::Morvask2::Vehicle {

/// Keeps the view of a vehicle from outside clear of what would stop the camera or hide the vehicle. The camera rises
/// over walls and awnings, stays on this side of a fence, and else comes closer. It glides from one place to the next.
class ClearView {
public:
    enum class Air { Any, Open };
    struct Stand {
        float lift = 0;   ///< m
        float share = 1;  ///< of the way out
    };

    static constexpr float EnoughShare = 0.7f;  ///< of the way out: a good view

    ClearView() = default;
    explicit ClearView(const Ref<RigidBody>& hull) : hull(hull) {}

    /// The share of the way from the pivot to the eye, at which something first stops the camera or hides the vehicle.
    float Outlook(Vec3 pivot, Vec3 eye) const;
    /// m by which it must rise to look over what is in its way; 0 if that is too high. Open air has nothing beside the
    /// lens.
    float LeastLift(Vec3 pivot, const std::function<Vec3(float higher)>& eyeAt, Air air) const;
    /// On this side of a fence that hides the vehicle or fills the foot of the picture. Where that is too close, at a
    /// lift that shows the vehicle over it.
    Stand AvoidFence(float least, const std::function<Pose(float lift)>& lensAt, Vec3 pivot) const;

    void GlideTo(const Stand& stand);
    /// m by which it has risen.
    float Lift() const { return lift; }
    /// Where the camera is on its way to an eye that has risen so far.
    Vec3 Place(Vec3 pivot, Vec3 eye);

private:
    Ref<RigidBody> hull;
    float lift = 0;
    float fenceShare = 1;  ///< of the way out, that keeps it on this side of a fence
    float wayShare = 1;    ///< of the rest, that it goes
};

}  // namespace Kestrum::Morvask2::Vehicle
