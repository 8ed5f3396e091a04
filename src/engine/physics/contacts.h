#pragma once

#include <vector>

#include "engine/core/math.h"
#include "engine/core/ref.h"

namespace Engine {

class Collider;

struct ContactPoint {
    Vec3 point;
    Vec3 normal;  ///< Points away from the other collider, towards our own.
};

/// Two colliders that touch, as one of them sees it.
struct Collision {
    Ref<Collider> own;
    Ref<Collider> other;
    std::vector<ContactPoint> contacts;  ///< Never empty.
    Vec3 relativeVelocity;               ///< velocity of `other` relative to `own`, just before they met (m/s)
    Vec3 impulse;                        ///< impulse that `own` received (N s)
};

/// Lets a component hear of contacts after each physics step, while it is live. They are those of its entity's
/// colliders, and of all that belong to a RigidBody on its entity.
class ContactListener {
public:
    /// Two colliders begin to touch. At least one side is a dynamic body.
    virtual void OnCollisionStart(const Collision& /*collision*/) {}
    /// Runs in every later step, as long as the colliders touch and one of them belongs to an awake body that
    /// `raisesCollisionStay`.
    virtual void OnCollisionStay(const Collision& /*collision*/) {}

    // Both the trigger and the collider inside it get these events. A collider that is switched off leaves the trigger;
    // one that is destroyed raises no event.

    virtual void OnTriggerEnter(Collider& /*other*/) {}
    /// Runs in every step while the collider is inside, the first included.
    virtual void OnTriggerStay(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}

protected:
    ~ContactListener() = default;
};

}  // namespace Engine
