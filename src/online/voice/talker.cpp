#include "online/voice/talker.h"

#include <algorithm>

#include <opus.h>

#include "engine/core/math.h"

namespace Online::Voice {
namespace {

constexpr double FrameSeconds = static_cast<double>(FrameSamples) / SampleRate;
/// The range of `jitter` (s). Frames arrive unevenly, because both games send and receive them only when they draw a
/// picture, and the network adds to that. A delay of more than `MostJitter` has another cause and is not counted.
constexpr double LeastJitter = 0.034;
constexpr double MostJitter = 0.15;
constexpr double JitterKept = 0.999;  // factor by which the jitter shrinks with each frame
constexpr double ClockDrift = 2e-5;   // how far two machines' clocks may drift apart in a frame (s)
constexpr double Margin = 0.007;      // s
/// When more frames are waiting, the network has held them up, and the oldest are dropped.
constexpr int MostWaiting = 8;
/// How many blocks in a row can be made up before they sound like a drone.
constexpr int MostBridged = 3;
constexpr int BlocksBetweenReviews = 25;

}  // namespace

void Talker::Release::operator()(OpusDecoder* decoder) const {
    opus_decoder_destroy(decoder);
}

Talker::Talker() : decoder(opus_decoder_create(SampleRate, 1, nullptr)), jitter(LeastJitter) {}

Talker::~Talker() = default;

void Talker::Receive(const Chat::VoiceFrame& frame, double now) {
    if (frame.number < next) {
        return;
    }
    const double lateness = NoteArrival(frame.number, now);
    waiting.try_emplace(frame.number, frame.opus);
    if (waiting.size() > MostWaiting) {
        waiting.erase(waiting.begin());
        next = waiting.begin()->first;
    }
    if (!isSpeaking) {
        isSpeaking = true;
        next = waiting.begin()->first;
        spoken = FrameSamples;
        pause = static_cast<int>((std::max(jitter - lateness, 0.0) + Margin) * SampleRate);
        bridged = 0;
        leastWaiting = MostWaiting;
        untilReview = BlocksBetweenReviews;
    }
}

/// Returns how much longer this frame was under way than the quickest one (s).
double Talker::NoteArrival(int number, double now) {
    const double transit = now - number * FrameSeconds;
    quickest += ClockDrift;
    // A much longer delay means that the microphone was closed for a while, because frames are not numbered then.
    // Measure from this frame on.
    if (transit < quickest || transit > quickest + MostJitter) {
        quickest = transit;
    }
    const double lateness = transit - quickest;
    jitter = std::max({jitter * JitterKept, lateness, LeastJitter});
    return lateness;
}

void Talker::Speak(std::span<float> mix) {
    while (!mix.empty() && isSpeaking) {
        if (pause == 0 && spoken == FrameSamples) {
            NextBlock();
            continue;
        }
        const int count = std::min(pause > 0 ? pause : FrameSamples - spoken, static_cast<int>(mix.size()));
        if (pause > 0) {
            pause -= count;
        } else {
            std::transform(mix.begin(), mix.begin() + count, block.begin() + spoken, mix.begin(), std::plus());
            spoken += count;
        }
        mix = mix.subspan(count);
    }
}

void Talker::NextBlock() {
    spoken = 0;
    if (waiting.empty()) {
        // The next frame is late or lost, or the speech has ended. Bridge the gap until that is clear.
        isSpeaking = bridged < MostBridged;
        block = isSpeaking ? Conceal(nullptr) : Block();
        ++bridged;
        return;
    }

    const auto& [number, opus] = *waiting.begin();
    // Skip the frames that made-up blocks have replaced. But if such a frame has arrived by now, play it, which makes
    // the delay longer.
    next = std::min<std::int64_t>(next + std::exchange(bridged, 0), number);
    const std::int64_t missing = number - next;
    if (missing > 0 && missing <= MostBridged) {
        block = Conceal(missing == 1 ? &opus : nullptr);
        ++next;
        return;
    }
    PlayFirstWaiting();
    CatchUp();
}

void Talker::PlayFirstWaiting() {
    const auto first = waiting.begin();
    block = Decode(first->second);
    next = std::int64_t{first->first} + 1;
    waiting.erase(first);
}

/// Every `BlocksBetweenReviews` blocks, drops as many frames as were waiting all the time since the last review. They
/// only add delay.
void Talker::CatchUp() {
    leastWaiting = std::min(leastWaiting, static_cast<int>(waiting.size()));
    if (--untilReview > 0) {
        return;
    }
    untilReview = BlocksBetweenReviews;
    const int surplus = std::exchange(leastWaiting, MostWaiting);
    if (surplus == 0) {
        return;
    }
    waiting.erase(waiting.begin(), std::next(waiting.begin(), surplus - 1));
    const Block left = block;
    PlayFirstWaiting();
    for (int index = 0; index < FrameSamples; ++index) {
        block[index] = Engine::Lerp(left[index], block[index], static_cast<float>(index) / FrameSamples);
    }
}

Talker::Block Talker::Decode(const std::string& opus) {
    Block samples{};
    const auto* bytes = reinterpret_cast<const unsigned char*>(opus.data());
    const auto length = static_cast<opus_int32>(opus.size());
    if (opus_packet_get_nb_samples(bytes, length, SampleRate) != FrameSamples ||
        opus_decode_float(decoder.get(), bytes, length, samples.data(), FrameSamples, 0) != FrameSamples) {
        return {};
    }
    return samples;
}

Talker::Block Talker::Conceal(const std::string* following) {
    Block samples{};
    const auto* bytes = following ? reinterpret_cast<const unsigned char*>(following->data()) : nullptr;
    const auto length = following ? static_cast<opus_int32>(following->size()) : 0;
    if (opus_decode_float(decoder.get(), bytes, length, samples.data(), FrameSamples, following ? 1 : 0) < 0) {
        return {};
    }
    return samples;
}

}  // namespace Online::Voice
