/*
 * Passes a contact event to the listeners on a collider's entity, then to those on its body's
 * entity.
 */
#pragma once

#include "engine/core/guard.h"
#include "engine/physics/collider.h"
#include "engine/physics/contacts.h"
#include "engine/physics/rigid_body.h"
#include "engine/scene/entity.h"

namespace Engine {

/// Calls `tell(ContactListener&)` for the listeners on a collider's entity and on its body's entity.
template <class Tell>
void NotifyListeners(const Collider& collider, Tell tell) {
    const auto tellEntity = [&](const Entity& entity) {
        entity.ForEach<ContactListener>([&](ContactListener& listener) {
            // Checked before each call, because an earlier listener may have disabled this one.
            if (dynamic_cast<Component&>(listener).IsLive() && !entity.IsDoomed()) {
                Guarded([&] { tell(listener); }, &typeid(listener));
            }
        });
    };
    const Ref<RigidBody> body = collider.Body();
    tellEntity(collider.GetEntity());
    // A body on the collider's own entity would otherwise be told twice.
    if (body && &body->GetEntity() != &collider.GetEntity()) {
        tellEntity(body->GetEntity());
    }
}

}  // namespace Engine
