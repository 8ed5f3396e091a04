#pragma once

#include <cstddef>
#include <vector>

#include "engine/core/math.h"

namespace Engine {

struct LocalLight;

/// Which lamps shine in a camera's picture, as only a few can. One that gives up its place to a nearer one fades before
/// that takes over.
class LampPlaces {
public:
    static constexpr std::size_t Count = 4;

    /// After a pause all change places at once.
    void BeginFrame(double seconds);
    /// Leaves the lights that have a place. The most wanted come first. A flash takes a free one, or comes as one more.
    void Choose(std::vector<LocalLight>& lights);

private:
    struct Place {
        const void* lamp = nullptr;
        float share = 1;  ///< of its light
    };

    std::vector<Place> places;
    std::vector<const void*> known;  ///< From the last frame, whether they had a place or not.
    double now = -Infinity;
    float step = 1;  ///< What a fade adds in this frame.
};

}  // namespace Engine
