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
    Vec3 relativeVelocity;               ///< m/s: the other's velocity less our own, just before they met
    Vec3 impulse;                        ///< N s, as applied to our side
};

/// A live component that also derives from this hears, after each physics step, about the colliders on its entity and
/// about those that belong to a RigidBody on its entity.
class ContactListener {
public:
    /// At least one side is a dynamic body.
    virtual void OnCollisionStart(const Collision& /*collision*/) {}
    /// In every later step, as long as they touch and are awake. Only for a body that `hearsLastingTouch`.
    virtual void OnCollisionStay(const Collision& /*collision*/) {}

    // Both the trigger and what is in it hear these. A collider that is switched off leaves; one that is destroyed
    // leaves in silence.

    virtual void OnTriggerEnter(Collider& /*other*/) {}
    /// In every step, the first included.
    virtual void OnTriggerStay(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}

protected:
    ~ContactListener() = default;
};

}  // namespace Engine
