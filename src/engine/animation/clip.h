#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "engine/animation/skeleton.h"

namespace Engine {

/// A named moment of a clip, announced to the components of the animated entity.
struct ClipEvent {
    float phase = 0;  ///< 0 to 1; 1 is the end of a clip that does not loop
    std::string name;
};

struct Keyframe {
    float time = 0;  ///< s
    Posture posture;
};

enum class Playback { Once, Loop };

/// One movement of a skeleton, baked into evenly spaced postures. It is addressed by phase: 0 at the start, 1 at the
/// end.
class Clip {
public:
    /// Bakes a movement that is a formula.
    static Clip Sampled(float seconds, Playback playback, const std::function<Posture(float phase)>& postureAt);

    /// Bakes a smooth curve through key postures, the first at time 0. It never overshoots a key, and so rests between
    /// two equal ones. A loop's last key repeats its first.
    static Clip FromKeys(Playback playback, const std::vector<Keyframe>& keys);

    /// One posture, held. It counts as one second long.
    static Clip Still(const Posture& posture);

    /// The same movement as differences from its first posture, for an additive layer.
    Clip Additive() const;

    float Seconds() const { return seconds; }
    bool Loops() const { return playback == Playback::Loop; }

    /// Adds `weight` times the posture at `phase` to a running sum, for the listed bones. Rotations are left
    /// unnormalised.
    void Accumulate(float phase, float weight, std::span<const int> bones, std::span<Pose> sum) const;

    Vec3 velocity{0};    ///< root motion: m/s in the figure's own space
    float turnRate = 0;  ///< root motion: radians a second to the right
    std::vector<ClipEvent> events;

    /// A gait. The gaits of a blend share one phase, so that their footfalls coincide; other loops in it, such as the
    /// breathing of a figure at rest, keep their own time.
    bool inStep = false;

private:
    float seconds = 1;
    Playback playback = Playback::Once;
    std::size_t boneCount = 0;
    int intervals = 1;
    std::vector<Pose> frames;  ///< `intervals` + 1 postures, neighbouring rotations in the same hemisphere
};

}  // namespace Engine
