#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/audio/audio_clip.h"
#include "engine/core/math.h"
#include "engine/core/result.h"

namespace Engine {

/// How one channel sounds at present.
struct ChannelMix {
    float gain = 0;
    float pitch = 1;
    Vec3 direction;    ///< In the listener's space.
    float muffle = 0;  ///< 0..1
    bool loop = false;
};

/// The seam through which sound goes out: the machine's speakers, or a loopback whose samples can be read.
class SoundDevice {
public:
    static constexpr int ChannelCount = 64;

    /// Lets the sound server move sound and microphone to another device when a headset goes or comes. It sets an
    /// environment variable, so call it before any thread begins.
    static void FollowHeadsets();
    static Result<std::unique_ptr<SoundDevice>> OpenSpeakers();
    static Result<std::unique_ptr<SoundDevice>> OpenLoopback();
    SoundDevice(const SoundDevice&) = delete;
    SoundDevice& operator=(const SoundDevice&) = delete;
    ~SoundDevice();

    void Play(int channel, const AudioClipRef& clip, float fromSeconds, const ChannelMix& mix);
    void Adjust(int channel, const ChannelMix& mix);
    void Stop(int channel);

    /// Continues the stream: mono sound that is made while it plays, and heard alike from everywhere. Its channel is
    /// its own, so no clip can take it. It falls silent when nothing more comes.
    void Append(std::span<const float> samples, int sampleRate);
    /// How much of the stream is still to be heard, in seconds.
    float Pending() const;
    void SetStreamGain(float gain);

    /// The next stretch of a loopback's output, with left in x and right in y.
    std::vector<Vec2> Record(float seconds);

private:
    struct State;

    explicit SoundDevice(std::unique_ptr<State> state);

    std::unique_ptr<State> state;
};

}  // namespace Engine
