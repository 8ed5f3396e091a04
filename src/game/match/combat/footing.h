#pragma once

#include <array>
#include <optional>

#include "engine/animation/solvers.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// Fits a figure to slopes and steps, because its clips are made for level ground. Each foot goes to the ground under
/// it, and the hips sink with the lower foot. A figure that lies down tilts as a whole. This costs two rays a frame,
/// and only near the camera. It must run before the figure's other solvers, because it moves the hips.
class Footing final : public Solver {
public:
    /// The ground under a bone, relative to the level on which the figure stands.
    struct Ground {
        float rise = 0;  ///< m
        Vec3 normal = Axis::Up;
    };

    struct Foot {
        Ref<Entity> ankle;
        Ref<Entity> goal;  ///< The ankle's pose in the clip. Not a child of the hips, so it does not sink with them.
        Ground ground;
    };

    Ref<Entity> hips;
    std::array<Foot, 2> feet;
    bool isSettled = false;  ///< The figure lies where it fell, or sits in a vehicle, and needs no fitting.

    /// Returns how far the hips of a standing figure sink for the lower foot to reach the ground, in m.
    float Sink() const;

    void Solve() override;

private:
    std::optional<Ground> GroundUnder(const Entity& bone) const;
    void ProbeGround(float lying);
    void PlaceFeet(float share);
    void TiltBody(float share);
};

}  // namespace Kestrum::Morvask2
