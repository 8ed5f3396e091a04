#pragma once

#include "engine/physics/collider.h"

namespace Engine {

/// An upright capsule that walks: it slides along walls and round their ends, follows slopes and takes stairs. It has
/// no gravity of its own. It is a solid collider to everything else, and setting its entity's position teleports it.
/// The result does not depend on how a way is cut into moves, so Move may be called each frame or each physics step.
class CharacterController final : public Collider {
public:
    /// `height` is from the soles to the crown. The soles start at the entity's origin. Its rotation is ignored.
    explicit CharacterController(float radius = 0.3f, float height = 1.8f);

    /// Moves as far as it can, against every solid collider whose layer collides with its own, except those below its
    /// own entity. A move with any downward part also follows the ground down slopes and steps.
    /// Does nothing while the controller is off.
    void Move(Vec3 motion);
    /// Whether the last move ended on something that holds it. A slope that it slides down does not.
    bool IsGrounded() const { return grounded; }

    float Radius() const { return GetShape().radius; }
    float Height() const { return GetShape().height; }
    Vec3 Center() const { return GetShape().center; }
    void SetHeight(float height);
    void SetCenter(Vec3 center);

    float stepHeight = 0.4f;  ///< m: the highest ledge that it walks onto
    float slopeLimit = 50;    ///< degrees: the steepest ground that it walks up

private:
    bool grounded = false;
};

}  // namespace Engine
