#include "online/voice/speech_encoder.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include <opus.h>

#include "engine/core/math.h"
#include "online/voice/sound_format.h"

namespace Online::Voice {
namespace {

constexpr float Silence = -80;  // dB relative to the loudest possible sound

float LoudnessOf(std::span<const float> samples) {
    const float power = std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.f);
    return std::max(10 * std::log10(power / static_cast<float>(samples.size()) + 1e-12f), Silence);
}

}  // namespace

bool SpeechGate::Passes(float decibels) {
    constexpr float Faintest = -52;       // in dB; nothing quieter is ever speech
    constexpr float AboveNoise = 9;       // in dB
    constexpr float NoiseRise = 0.12f;    // in dB per frame; a steady hum counts as noise after some seconds
    constexpr float NoiseFall = 0.3f;     // fraction of the difference per frame; short pauses must show the noise
    constexpr int FramesAfterSpeech = 8;  // 0.32 s

    const bool isSpeech = decibels > std::max(noise + AboveNoise, Faintest);
    noise = decibels < noise ? Engine::Lerp(noise, decibels, NoiseFall) : std::min(noise + NoiseRise, decibels);
    framesLeft = isSpeech ? FramesAfterSpeech : std::max(framesLeft - 1, 0);
    return framesLeft > 0;
}

void SpeechEncoder::Release::operator()(OpusEncoder* encoder) const {
    opus_encoder_destroy(encoder);
}

SpeechEncoder::SpeechEncoder() : encoder(opus_encoder_create(SampleRate, 1, OPUS_APPLICATION_VOIP, nullptr)) {
    constexpr int BitsPerSecond = 17'500;  // the least at which Opus adds a copy of each frame to the next
    constexpr int ExpectedLoss = 25;       // percent
    constexpr int Effort = 5;              // of 10; more would take time and not be heard

    opus_encoder_ctl(encoder.get(), OPUS_SET_BITRATE(BitsPerSecond));
    opus_encoder_ctl(encoder.get(), OPUS_SET_INBAND_FEC(1));
    opus_encoder_ctl(encoder.get(), OPUS_SET_PACKET_LOSS_PERC(ExpectedLoss));
    opus_encoder_ctl(encoder.get(), OPUS_SET_COMPLEXITY(Effort));
}

SpeechEncoder::~SpeechEncoder() = default;

void SpeechEncoder::Add(std::span<const float> samples, float gain) {
    for (const float sample : samples) {
        waiting.push_back(sample * gain);
    }
}

std::optional<Chat::VoiceFrame> SpeechEncoder::Take() {
    constexpr int LongestBacklog = 5;  // frames
    constexpr int KeptOfBacklog = 2;

    int skipped = static_cast<int>(waiting.size()) / FrameSamples;
    skipped = skipped > LongestBacklog ? skipped - KeptOfBacklog : 0;
    nextNumber += skipped;
    auto frame = waiting.begin() + skipped * FrameSamples;

    std::optional<Chat::VoiceFrame> speech;
    for (; !speech && waiting.end() - frame >= FrameSamples; frame += FrameSamples, ++nextNumber) {
        const std::span samples(frame, FrameSamples);
        const float loudness = LoudnessOf(samples);
        if (gate.Passes(loudness)) {
            speech = {.number = nextNumber,
                      .loudness = static_cast<std::uint8_t>(255 * Engine::InverseLerp(Silence, 0, loudness)),
                      .opus = std::string(Chat::LongestVoiceFrame, '\0')};
            const int length =
                opus_encode_float(encoder.get(), samples.data(), FrameSamples,
                                  reinterpret_cast<unsigned char*>(speech->opus.data()), Chat::LongestVoiceFrame);
            speech->opus.resize(std::max(length, 0));
        }
    }
    waiting.erase(waiting.begin(), frame);
    return speech;
}

}  // namespace Online::Voice
