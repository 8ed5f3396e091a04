#pragma once

#include <cstddef>
#include <vector>

#include "engine/core/math.h"

namespace Engine {

struct LocalLight;

/// Chooses the lamps that shine in a camera's picture, because shaders support only a few. A lamp that a more important
/// one replaces fades out first.
class LampSelector {
public:
    static constexpr std::size_t Count = 4;

    /// Begins a frame at this time. After a pause in drawing, lamps are replaced without a fade.
    void BeginFrame(double seconds);
    /// Keeps at most `Count` lights. The most important must come first. Flashes get the places that are free. If none
    /// is, a single flash is kept in addition.
    void Choose(std::vector<LocalLight>& lights);

private:
    struct Place {
        const void* lamp = nullptr;
        float share = 1;  ///< fraction of its light that shows
    };

    std::vector<Place> places;
    std::vector<const void*> known;  ///< All lamps of the last frame, with or without a place.
    double now = -Infinity;
    float step = 1;  ///< How much a fade changes in this frame.
};

}  // namespace Engine
