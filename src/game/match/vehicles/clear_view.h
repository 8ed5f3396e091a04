#pragma once

#include <functional>

#include "engine/core/math.h"
#include "engine/scene/entity.h"
#include "game/base/framework/engine.h"

namespace Engine {
class RigidBody;
}

namespace Kestrum::Morvask2::Vehicle {

/// Finds a place for a vehicle's outside camera where nothing stops it or hides the vehicle. The camera rises over
/// walls and awnings, stays on the vehicle's side of a fence, and otherwise comes closer. It glides from one place to
/// the next.
class ClearView {
public:
    enum class Air { Any, Open };
    struct Stand {
        float lift = 0;   ///< m
        float share = 1;  ///< 0..1: the camera's place on the boom from the pivot to the eye
    };

    static constexpr float EnoughShare = 0.7f;  ///< the free share of the boom that makes a good view

    ClearView() = default;
    explicit ClearView(const Ref<RigidBody>& hull) : hull(hull) {}

    /// Returns the share of the way from the pivot to the eye at which something first stops the camera or hides the
    /// vehicle.
    float FreeShare(Vec3 pivot, Vec3 eye) const;
    /// Returns how many metres the camera must rise to look over what is in its way; 0 if that is too high. `Air::Open`
    /// requires that nothing is beside the lens.
    float LeastLift(Vec3 pivot, const std::function<Vec3(float higher)>& eyeAt, Air air) const;
    /// If a fence hides the vehicle or fills the bottom of the picture, returns a place on the vehicle's side of the
    /// fence. If that is too close, returns one that is high enough to show the vehicle over the fence.
    Stand AvoidFence(float least, const std::function<Pose(float lift)>& lensAt, Vec3 pivot) const;

    void GlideTo(const Stand& stand);
    /// How far the camera has risen, in m.
    float Lift() const { return lift; }
    /// Returns the camera's place in this frame. It glides towards `eye`, which must include the lift.
    Vec3 Place(Vec3 pivot, Vec3 eye);

private:
    Ref<RigidBody> hull;
    float lift = 0;
    float fenceShare = 1;  ///< share of the boom that fences leave free
    float wayShare = 1;    ///< share of the boom before the fence that other obstacles leave free
};

}  // namespace Kestrum::Morvask2::Vehicle
