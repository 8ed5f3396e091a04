/*
 * Bakes movements into evenly spaced postures, so that playback only has to mix two neighbouring
 * ones. Keys are first turned into a smooth function of phase, which then takes the same path as
 * any other function given to Sampled. The postures lie end to end in one array, `boneCount` poses
 * each, and Accumulate finds its two by multiplication.
 */
#include "engine/animation/clip.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Engine {
namespace {

constexpr float FramesPerSecond = 30;
constexpr int FewestIntervals = 48;  ///< least number of intervals; fewer would miss a sprinter's short ground contact

/// The slope of a curve at a key: the harmonic mean of the slopes on both sides, which cannot overshoot.
float KeySlope(float before, float after) {
    // Slopes 1 and 3 give 1.5. If they differ in sign or one is flat, the result is 0, which
    // levels the curve at a peak and avoids a division by zero.
    return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

/// Interpolates one number between the middle two of four keys.
float Curve(const std::array<float, 4>& times, const std::array<float, 4>& values, float time) {
    const auto slope = [&](int from) {
        const float span = times[from + 1] - times[from];
        // The span is 0 where an end key stands in for a missing neighbour; slope 0 then lets the
        // movement start or end at rest.
        return span > 0 ? (values[from + 1] - values[from]) / span : 0;
    };
    const float span = times[2] - times[1];
    const float done = (time - times[1]) / span;
    const float left = 1 - done;
    const float bulge = KeySlope(slope(0), slope(1)) * left - KeySlope(slope(1), slope(2)) * done;
    return glm::mix(values[1], values[2], done * done * (3 - 2 * done)) + bulge * span * done * left;
}

Posture PostureBetweenKeys(const std::vector<Keyframe>& keys, Playback playback, float time) {
    const int last = static_cast<int>(keys.size()) - 1;
    int from = 0;
    // Stops at the last interval, so `from + 1` is a valid key as long as there are two or more.
    while (from + 1 < last && keys[from + 1].time < time) {
        ++from;
    }
    std::array<const Posture*, 4> postures{};
    std::array<float, 4> times{};
    for (int slot = 0; slot < 4; ++slot) {
        const int wanted = from - 1 + slot;
        // A loop takes missing neighbours from its other end, shifted by one duration. With `last`
        // = 4, -1 becomes key 3 and 5 becomes key 1; key 4 is passed over because it repeats key
        // 0.
        const int laps = playback == Playback::Loop ? (wanted > last) - (wanted < 0) : 0;
        const Keyframe& key = keys[std::clamp(wanted - laps * last, 0, last)];
        postures[slot] = &key.posture;
        times[slot] = key.time + static_cast<float>(laps) * keys.back().time;
    }

    Posture posture = *postures[1];
    for (std::size_t bone = 0; bone < posture.size(); ++bone) {
        std::array<Pose, 4> near{(*postures[0])[bone], (*postures[1])[bone], (*postures[2])[bone],
                                 (*postures[3])[bone]};
        for (int slot = 1; slot < 4; ++slot) {
            // q and -q are the same rotation, but a curve through their separate numbers would
            // pass near zero. Each is compared with its predecessor after that one's own flip.
            if (glm::dot(near[slot - 1].rotation, near[slot].rotation) < 0) {
                near[slot].rotation = -near[slot].rotation;
            }
        }
        const auto interpolate = [&](auto part) {
            auto& result = posture[bone].*part;
            for (int axis = 0; axis < result.length(); ++axis) {
                result[axis] = Curve(
                    times, {(near[0].*part)[axis], (near[1].*part)[axis], (near[2].*part)[axis], (near[3].*part)[axis]},
                    time);
            }
        };
        interpolate(&Pose::position);
        interpolate(&Pose::rotation);
        posture[bone].rotation = glm::normalize(posture[bone].rotation);
    }
    return posture;
}

}  // namespace

Clip Clip::Sampled(float seconds, Playback playback, const std::function<Posture(float)>& postureAt) {
    Clip clip;
    clip.seconds = seconds;
    clip.playback = playback;
    // A clip of 1 s gets 48 intervals; beyond 1.6 s the frame rate decides, so 2 s gets 60.
    clip.intervals = std::max(FewestIntervals, static_cast<int>(std::ceil(seconds * FramesPerSecond)));
    for (int frame = 0; frame <= clip.intervals; ++frame) {
        const Posture posture = postureAt(static_cast<float>(frame) / static_cast<float>(clip.intervals));
        clip.boneCount = posture.size();
        for (Pose pose : posture) {
            // The array grows with each pose, so this offset from its end is always the same bone
            // one posture earlier.
            if (frame > 0 && glm::dot(clip.frames[clip.frames.size() - posture.size()].rotation, pose.rotation) < 0) {
                pose.rotation = -pose.rotation;
            }
            clip.frames.push_back(pose);
        }
    }
    return clip;
}

Clip Clip::FromKeys(Playback playback, const std::vector<Keyframe>& keys) {
    // A single key spans no time to sample. The list must not be empty.
    if (keys.size() == 1) {
        return Still(keys.front().posture);
    }
    const float seconds = keys.back().time;
    return Sampled(seconds, playback, [&](float phase) { return PostureBetweenKeys(keys, playback, phase * seconds); });
}

Clip Clip::Still(const Posture& posture) {
    Clip clip;
    clip.playback = Playback::Loop;
    clip.boneCount = posture.size();
    clip.frames = posture;
    // The posture is stored twice because Accumulate reads a pair even for the default single
    // interval.
    clip.frames.insert(clip.frames.end(), posture.begin(), posture.end());
    return clip;
}

Clip Clip::Additive() const {
    Clip differences = *this;
    for (std::size_t index = 0; index < frames.size(); ++index) {
        const Pose& first = frames[index % boneCount];
        differences.frames[index] = {frames[index].position - first.position,
                                     glm::conjugate(first.rotation) * frames[index].rotation};
    }
    return differences;
}

void Clip::Accumulate(float phase, float weight, std::span<const int> bones, std::span<Pose> sum) const {
    const float frame = std::clamp(phase, 0.0f, 1.0f) * static_cast<float>(intervals);
    // Phase 1 must still have a later posture: with 48 intervals it uses 47 and 48, the latter at
    // full weight.
    const int earlier = std::min(static_cast<int>(frame), intervals - 1);
    const float laterWeight = (frame - static_cast<float>(earlier)) * weight;
    const float earlierWeight = weight - laterWeight;
    const Pose* from = &frames[earlier * boneCount];
    const Pose* to = from + boneCount;
    for (const int bone : bones) {
        const Quat rotation = from[bone].rotation * earlierWeight + to[bone].rotation * laterWeight;
        sum[bone].position += from[bone].position * earlierWeight + to[bone].position * laterWeight;
        // The sum may hold other clips, whose signs are unrelated; adding opposite signs would
        // cancel the rotations out.
        sum[bone].rotation += glm::dot(sum[bone].rotation, rotation) < 0 ? -rotation : rotation;
    }
}

}  // namespace Engine
