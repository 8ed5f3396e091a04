#pragma once

#include <vector>

#include "engine/core/clock.h"
#include "engine/physics/facet.h"
#include "engine/physics/internal/collider_index.h"
#include "engine/physics/internal/dynamics.h"
#include "engine/physics/internal/triggers.h"

namespace Engine {

/// One App's physics. It comes to life with the first collider, body or query.
class PhysicsWorld final : public Object {
public:
    explicit PhysicsWorld(App& app);

    static PhysicsWorld& Of(const Component& component);
    static ColliderIndex& IndexOf(const Component& component) { return Of(component).index; }

    ColliderIndex index;
    Dynamics dynamics{index};
    Triggers triggers{index};
    std::vector<Facet> nearbyFacets;  ///< Working space of the characters' moves.

private:
    void Step(const FrameTime& time);

    double movedAt = 0;  ///< time of the last moves by game code that a step has seen (s)
};

}  // namespace Engine
