#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "online/chat/protocol.h"

struct OpusEncoder;

namespace Online::Voice {

/// Tells speech from the room's own noise, frame by frame. It stays open for a moment after each word, so that soft
/// endings get through.
class SpeechGate {
public:
    bool Passes(float decibels);

private:
    float noise = -60;  ///< dB
    int framesLeft = 0;
};

/// Makes frames for the wire from what a microphone hears.
class SpeechEncoder {
public:
    SpeechEncoder();
    ~SpeechEncoder();

    void Add(std::span<const float> samples, float gain);
    /// The next frame that holds speech. Only the end of a long backlog is kept, so a stall leaves a gap but no delay.
    std::optional<Chat::VoiceFrame> Take();
    /// Drops what has not been taken.
    void Clear() { waiting.clear(); }

private:
    struct Release {
        void operator()(OpusEncoder* encoder) const;
    };

    std::unique_ptr<OpusEncoder, Release> encoder;
    SpeechGate gate;
    std::vector<float> waiting;  ///< samples
    int nextNumber = 0;
};

}  // namespace Online::Voice
