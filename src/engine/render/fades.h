#pragma once

#include <vector>

#include "engine/core/math.h"

namespace Engine {

/// What a camera looks past, because it would hide what the camera is there to show. Each thing goes within a moment
/// and comes back as fast, so that no picture at rest shows half of one.
class Fades {
public:
    /// After a pause the next things go at once.
    void BeginFrame(double seconds);

    bool IsEmpty() const { return fades.empty(); }
    /// Whether it was in the way when last asked about.
    bool IsInWay(const void* thing) const;
    /// How much of it is left, 0..1. A frame may ask more than once.
    float ShareLeft(const void* thing, bool isInWay);

private:
    struct Fade {
        const void* thing = nullptr;
        bool isInWay = true;
        double since = 0;  ///< s, when it began to go or to come back
        double asked = 0;  ///< s
    };

    std::vector<Fade> fades;  ///< Hardly ever more than ten.
    double now = -Infinity;
    bool isAfterPause = true;
};

}  // namespace Engine
