#include "online/voice/headset.h"

#include <algorithm>

#include "engine/audio/audio_mixer.h"
#include "engine/audio/microphone.h"
#include "engine/scene/app.h"

namespace Online::Voice {

using Engine::Microphone;
using Engine::SoundDevice;

Headset::Headset(Engine::App& app) : app(app), mixer(app.Shared<Engine::AudioMixer>()) {
    app.On(Engine::Phase::Present).Add(this, &Headset::Play);
}

Headset::~Headset() {
    SetMicrophoneOpen(false);
}

void Headset::SetMicrophoneOpen(bool open) {
    Microphone* const microphone = mixer.GetMicrophone();
    if (!microphone || open == isOpen) {
        return;
    }
    encoder.Clear();
    if (open) {
        isOpen = microphone->Open();
    } else {
        microphone->Close();
        isOpen = false;
    }
}

std::optional<Chat::VoiceFrame> Headset::TakeFrame() {
    if (isOpen) {
        encoder.Add(mixer.GetMicrophone()->Read(), mixer.MicrophoneGain());
    }
    return encoder.Take();
}

void Headset::Hear(Chat::TalkerId talker, const Chat::VoiceFrame& frame) {
    if (mixer.GetDevice()) {
        talkers[talker].Receive(frame, app.GetTime().realNow);
    }
}

void Headset::Forget(Chat::TalkerId talker) {
    talkers.erase(talker);
}

/// Gives the device enough sound to last until the next frame. More than that would only delay the voices.
void Headset::Play() {
    constexpr float LongestLead = 0.12f;   // in s; a longer frame is a stall, and leaves a gap in the sound
    constexpr float DevicePeriod = 0.02f;  // in s; about as much sound as the device reads at a time
    constexpr float Tolerance = 0.005f;    // in s
    constexpr float Forgetting = 0.5f;     // how fast `longestFrame` shrinks, per second

    SoundDevice* const device = mixer.GetDevice();
    const float frameTime = app.GetTime().realDelta;
    if (frameTime < LongestLead) {
        longestFrame = std::max(frameTime, longestFrame * (1 - Forgetting * frameTime));
    }
    if (!device || std::ranges::none_of(talkers, [](const auto& entry) { return entry.second.IsSpeaking(); })) {
        return;
    }
    const float lead = longestFrame + DevicePeriod;
    const float pending = device->Pending();
    const int missing = Engine::RoundToInt((lead - pending) * SampleRate);
    if (missing <= 0) {
        return;
    }
    std::vector<float> mix(missing);
    // Usually the device still has `lead - frameTime` of sound. If it has less, add silence for the difference.
    // Otherwise the next frame would have to play speech that has not arrived yet.
    const float gap = lead - frameTime - pending;
    const int silence = gap > Tolerance ? std::min(Engine::RoundToInt(gap * SampleRate), missing) : 0;
    for (auto& [id, talker] : talkers) {
        talker.Speak(std::span(mix).subspan(silence));
    }
    for (float& sample : mix) {
        sample = std::clamp(sample, -1.f, 1.f);
    }
    device->Append(mix, SampleRate);
}

}  // namespace Online::Voice
