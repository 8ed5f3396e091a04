#pragma once

#include <map>

#include "engine/core/ref.h"
#include "online/chat/voice_engine.h"
#include "online/voice/speech_encoder.h"
#include "online/voice/talker.h"

namespace Engine {
class App;
class AudioMixer;
}  // namespace Engine

namespace Online::Voice {

/// Lets a chat client speak and hear through an App's microphone and sound device, at the volumes of its mixer:
/// `client.SetVoiceEngine(std::make_unique<Headset>(App::Current()))`.
class Headset final : public Chat::VoiceEngine, public Engine::Object {
public:
    explicit Headset(Engine::App& app);
    ~Headset() override;

    void SetMicrophoneOpen(bool open) override;
    std::optional<Chat::VoiceFrame> TakeFrame() override;
    void Hear(Chat::TalkerId talker, const Chat::VoiceFrame& frame) override;
    void Forget(Chat::TalkerId talker) override;

private:
    void Play();

    Engine::App& app;
    Engine::AudioMixer& mixer;
    bool isOpen = false;
    SpeechEncoder encoder;
    std::map<Chat::TalkerId, Talker> talkers;
    float longestFrame = 0;  ///< of the recent frames (s)
};

}  // namespace Online::Voice
