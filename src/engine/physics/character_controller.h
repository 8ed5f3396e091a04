#pragma once

#include "engine/physics/collider.h"

namespace Engine {

/// An upright capsule that walks: it slides along walls and round their ends, follows slopes and takes stairs. It has
/// no gravity of its own. It is a solid collider to everything else, and setting its entity's position teleports it.
/// The result is the same however a path is split into moves, so Move may be called each frame or each physics step.
class CharacterController final : public Collider {
public:
    /// `height` is from the soles to the crown. The soles start at the entity's origin. Its rotation is ignored.
    explicit CharacterController(float radius = 0.3f, float height = 1.8f);

    /// Moves the character as far as solid colliders allow. Those below its own entity, and on layers that do not
    /// collide with its layer, do not count. A move with any downward part also follows the ground down slopes and
    /// steps. Does nothing while the controller is off.
    void Move(Vec3 motion);
    /// Whether the last move ended on ground on which the character can stand, and not on a slope that he slides down.
    bool IsGrounded() const { return grounded; }

    float Radius() const { return GetShape().radius; }
    float Height() const { return GetShape().height; }
    Vec3 Center() const { return GetShape().center; }
    void SetHeight(float height);
    void SetCenter(Vec3 center);

    float stepHeight = 0.4f;  ///< the highest ledge that the character walks onto (m)
    float slopeLimit = 50;    ///< the steepest ground that the character walks up (degrees)

private:
    bool grounded = false;
};

}  // namespace Engine
