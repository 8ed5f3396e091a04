#pragma once

#include <deque>

#include "engine/audio/audio_mixer.h"
#include "engine/audio/microphone.h"
#include "engine/scene/app.h"
#include "support/chat/chat_world.h"
#include "support/speech/speech.h"

namespace Testing {

/// A member of the room, with a microphone and a loudspeaker.
class Speaker {
public:
    Speaker(ChatWorld& world, const std::string& name, bool hasMicrophone);
    ~Speaker();

    /// Says this from now on, and drops what has not been said yet.
    void Say(std::vector<float> words);
    /// All that has been heard since the last call.
    std::vector<float> TakeHeard();
    Engine::AudioMixer& Mixer() { return app.Shared<Engine::AudioMixer>(); }

    /// A frame of the player's game.
    void PlayFrame();
    /// Lets the loudspeaker play for so long.
    void Listen(Engine::Duration time);

    ChatPlayer& player;
    ChatPlayer::Session room;
    Engine::SimulatedMicrophone microphone;
    bool isStalled = false;  ///< The room runs no frames of this player's game, while the loudspeaker plays on.

private:
    const Engine::Clock& clock;
    const std::unique_ptr<Engine::SoundDevice> device;
    Engine::SimulatedDevice machine;
    Engine::App app;
    std::vector<float> speech;
    std::size_t speechStart = 0;  ///< sample of the clock
    std::vector<Engine::Vec2> heard;
};

/// Players who talk in one room over the real chat server, at 30 frames a second.
class VoiceRoom {
public:
    static constexpr int ServerPumps = 8;  ///< in each frame, so that the server answers at once
    static constexpr Engine::Duration Frame = ServerPumps * std::chrono::microseconds(4'167);

    Speaker& Add(const std::string& name, bool hasMicrophone = true);
    void RunFor(Engine::Duration time);
    /// Has `speaker` say something new, and returns how well and how late `listener` hears it.
    Recognition Hears(Speaker& listener, Speaker& speaker);

    ChatWorld world;
    std::deque<Speaker> speakers;

private:
    int conversations = 0;
};

}  // namespace Testing
