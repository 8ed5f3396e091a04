#pragma once

#include <map>
#include <string>

#include "apps/viewer/exhibits.h"

namespace Viewer {

struct StageOptions {
    float hour = 10;
    float bearing = 25;                       ///< degrees around the exhibit; 0 shows its front
    std::map<std::string, float> parameters;  ///< for the exhibit's animator
};

/// Circles the exhibit: drag to turn, scroll to come closer.
class OrbitCamera final : public Engine::Component {
public:
    Engine::Vec3 focus;
    float distance = 1;  ///< m
    float bearing = 0;   ///< degrees
    float pitch = 8;     ///< degrees

    void OnUpdate() override;
};

/// Puts the exhibit on a plain under the sky, in the current App, and starts its clip.
OrbitCamera& SetStage(const Exhibit& exhibit, const StageOptions& options);

}  // namespace Viewer
