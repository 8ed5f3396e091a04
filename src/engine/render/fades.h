#pragma once

#include <vector>

#include "engine/core/math.h"

namespace Engine {

/// Hides things that stand between a camera and its subject. They fade out and in again within a moment.
class Fades {
public:
    /// Begins a frame at this time. After a pause in drawing, things are hidden without a fade.
    void BeginFrame(double seconds);

    bool IsEmpty() const { return fades.empty(); }
    /// Whether the thing was in the way when VisibleShare was last called.
    bool IsInWay(const void* thing) const;
    /// Returns how much of the thing still shows, 0..1. A frame may ask more than once.
    float VisibleShare(const void* thing, bool isInWay);

private:
    struct Fade {
        const void* thing = nullptr;
        bool isInWay = true;
        double since = 0;  ///< when the fade began (s)
        double asked = 0;  ///< s
    };

    std::vector<Fade> fades;  ///< Hardly ever more than ten.
    double now = -Infinity;
    bool isAfterPause = true;
};

}  // namespace Engine
