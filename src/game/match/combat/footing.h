#pragma once

#include <array>
#include <optional>

#include "engine/animation/solvers.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// Fits a figure, whose clips are made for level ground, to slopes and steps: each foot goes to the ground under it
/// and the hips sink with the lower one, and a figure that lies down tilts as a whole. It costs two rays a frame, and
/// only near the camera. It must be the figure's first solver.
class Footing final : public Solver {
public:
    /// The ground under a bone, against the level on which the figure stands.
    struct Ground {
        float rise = 0;  ///< m
        Vec3 normal = Axis::Up;
    };

    struct Foot {
        Ref<Entity> ankle;
        Ref<Entity> goal;  ///< where the clips have the ankle; it does not hang from the hips
        Ground ground;
    };

    Ref<Entity> hips;
    std::array<Foot, 2> feet;
    bool isSettled = false;  ///< It lies where it fell, or sits in a vehicle, and needs no fitting.

    /// m by which the hips of a standing figure sink, so that the lower foot reaches the ground.
    float Sink() const;

    void Solve() override;

private:
    std::optional<Ground> GroundUnder(const Entity& bone) const;
    void FeelForGround(float lying);
    void PlaceFeet(float share);
    void TiltBody(float share);
};

}  // namespace Kestrum::Morvask2
