#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/core/ref.h"

namespace Engine {

class Collider;
class ColliderIndex;

/// Finds, after each step, which movers are in which triggers, and raises the events.
class Triggers {
public:
    explicit Triggers(ColliderIndex& index) : index(index) {}

    void Step();

private:
    struct Overlap {
        std::pair<std::uint32_t, std::uint32_t> ids;  ///< The lower first.
        Ref<Collider> trigger;
        Ref<Collider> visitor;
    };

    void FindOverlaps();

    ColliderIndex& index;
    std::vector<Overlap> present;  ///< In the order of their ids.
    std::vector<Overlap> previous;
};

}  // namespace Engine
