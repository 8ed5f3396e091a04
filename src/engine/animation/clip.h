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
    /// Bakes a movement that a function describes.
    static Clip Sampled(float seconds, Playback playback, const std::function<Posture(float phase)>& postureAt);

    /// Bakes a smooth curve through key postures, the first at time 0. It never overshoots a key, so it holds still
    /// between two equal keys. A loop's last key repeats its first.
    static Clip FromKeys(Playback playback, const std::vector<Keyframe>& keys);

    /// A clip of one second that holds a single posture.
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

    /// True for a gait. The gaits of a blend play at one phase, so that their footsteps coincide. Other loops, such as
    /// the breathing of a figure at rest, keep their own timing.
    bool inStep = false;

private:
    float seconds = 1;
    Playback playback = Playback::Once;
    std::size_t boneCount = 0;
    int intervals = 1;
    /// `intervals` + 1 postures. A bone's quaternions have matching signs from one posture to the next, so that they
    /// can be blended.
    std::vector<Pose> frames;
};

}  // namespace Engine
