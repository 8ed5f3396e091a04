/*
 * Runs the games of several players and a chat server on one simulated clock, so that voice
 * travels from one player's microphone to another's loudspeaker. Say sets what the microphone
 * gives out, and Listen collects what the loopback device played. RunFor alternates a frame for
 * each speaker with small steps of clock and server.
 */
#include "support/voice/voice_room.h"

#include "online/voice/headset.h"

namespace Testing {

using namespace std::chrono_literals;
using Engine::ToSeconds;

namespace {

std::size_t SampleAt(double seconds) {
    return std::llround(seconds * Engine::Microphone::SampleRate);
}

}  // namespace

Speaker::Speaker(ChatWorld& world, const std::string& name, bool hasMicrophone)
    : player(world.SignedIn(name)),
      microphone(world.Clock(),
                 [this](double seconds) {
                     // Unsigned, so a time before speechStart wraps to a huge index and reads as
                     // silence.
                     const std::size_t sample = SampleAt(seconds) - speechStart;
                     return sample < speech.size() ? speech[sample] : 0;
                 }),
      clock(world.Clock()),
      device(std::move(*Engine::SoundDevice::OpenLoopback())),
      app({.clock = clock, .device = machine, .storageFolder = world.folder.Path() / (name + "_game")}) {
    constexpr const char* Room = "123456";
    Mixer().SetDevice(device.get());
    Mixer().SetMicrophone(hasMicrophone ? &microphone : nullptr);
    player.chat->SetVoiceEngine(std::make_unique<Online::Voice::Headset>(app));
    world.EnterRoom(player, Room);
    room = world.Join(player, Room, true, world.RoomPass(player));
}

Speaker::~Speaker() {
    // The player outlives this Speaker, but the headset was built on `app`, which is about to go,
    // so it must be removed first.
    player.chat->SetVoiceEngine(nullptr);
}

void Speaker::Say(std::vector<float> words) {
    speech = std::move(words);
    speechStart = SampleAt(ToSeconds(clock.Now()));
}

std::vector<float> Speaker::TakeHeard() {
    return HeardBy(std::exchange(heard, {}));
}

void Speaker::PlayFrame() {
    player.relay->Pump();
    player.relay->Flush();
    player.chat->Pump();
    app.Tick();
    player.chat->Flush();
}

void Speaker::Listen(Engine::Duration time) {
    const std::vector<Engine::Vec2> sound = device->Record(static_cast<float>(ToSeconds(time)));
    heard.insert(heard.end(), sound.begin(), sound.end());
}

Speaker& VoiceRoom::Add(const std::string& name, bool hasMicrophone) {
    // The microphone's signal holds a pointer to its Speaker. A deque leaves the earlier ones in
    // place when it grows at the end.
    return speakers.emplace_back(world, name, hasMicrophone);
}

void VoiceRoom::RunFor(Engine::Duration time) {
    for (const Engine::Duration end = world.Clock().Now() + time; world.Clock().Now() < end;) {
        for (Speaker& speaker : speakers) {
            if (!speaker.isStalled) {
                speaker.PlayFrame();
            }
            // A stalled speaker listens too, so every recording keeps pace with the clock.
            speaker.Listen(Frame);
        }
        for (int pump = 0; pump < ServerPumps; ++pump) {
            world.simulatedClock.Advance(Frame / ServerPumps);
            world.host.Pump();
        }
    }
}

Recognition VoiceRoom::Hears(Speaker& listener, Speaker& speaker) {
    // A new seed each time, so that an echo of earlier words is not taken for these.
    const std::vector<float> words = Speech(0.8f, ++conversations);
    listener.TakeHeard();
    speaker.Say(words);
    // The words last 0.8 s, which leaves 0.6 s for the delay. Anything later is missing from the
    // recording.
    RunFor(1400ms);
    return Recognise(listener.TakeHeard(), words);
}

}  // namespace Testing
