/*
 * Measures the traffic, processor time, delay and fidelity of voice chat in a simulated room. One
 * talker's frames are played and timed by hand, while the last player's chat counts the bytes that
 * arrive. A silent stretch is measured first, then one with speech, and at the end the sound that
 * the listener heard is matched against the first talker's words.
 */
#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include "clocks.h"
#include "support/voice/voice_room.h"

namespace {

using namespace std::chrono_literals;
using namespace Testing;
using Engine::ToSeconds;

constexpr int Players = 12;
constexpr int Talkers = 4;
constexpr float TalkSeconds = 6;

/// Twelve players in a room, four of whom talk at once, at 30 frames a second and with 40 ms of delay each way.
void Voice(benchmark::State& state) {
    VoiceRoom room;
    for (int index = 0; index < Players; ++index) {
        room.Add(fmt::format("player{}", index));
    }
    room.world.network.SetConditions({.delay = 40ms});
    Speaker& talker = room.speakers.front();
    Speaker& listener = room.speakers.back();
    // The benchmark plays this talker's frames itself, to time them.
    talker.isStalled = true;
    double talkerSeconds = 0;
    // Runs the room for the given time and returns the listener's incoming kilobytes per second.
    // As a side effect it adds the talker's processor time to talkerSeconds.
    const auto kilobytesOf = [&](double seconds) {
        const std::int64_t bytesBefore = listener.player.chat->BytesIn();
        const int frames = static_cast<int>(seconds / ToSeconds(VoiceRoom::Frame));
        for (int frame = 0; frame < frames; ++frame) {
            const double start = Bench::ThreadSeconds();
            talker.PlayFrame();
            talkerSeconds += Bench::ThreadSeconds() - start;
            room.RunFor(VoiceRoom::Frame);
        }
        return static_cast<double>(listener.player.chat->BytesIn() - bytesBefore) / 1000 / seconds;
    };

    for ([[maybe_unused]] auto iteration : state) {
        // A first second whose result is dropped, so that the traffic of the start isn't counted
        // as silence.
        kilobytesOf(1);
        state.counters["kbytes_silent"] = kilobytesOf(TalkSeconds);

        const std::vector<float> words = Speech(TalkSeconds, 0);
        for (int index = 0; index < Talkers; ++index) {
            room.speakers[index].Say(index == 0 ? words : Speech(TalkSeconds, index));
        }
        // Drops the sound heard so far, so that the next samples taken start together with the
        // words.
        listener.TakeHeard();
        talkerSeconds = 0;
        state.counters["kbytes_down"] = kilobytesOf(TalkSeconds);
        // The total divided by the number of frames: 0.18 s over 6 s at 30 frames a second gives 1
        // ms.
        state.counters["frame_ms"] = 1000 * talkerSeconds * ToSeconds(VoiceRoom::Frame) / TalkSeconds;

        constexpr std::size_t Second = Engine::Microphone::SampleRate;
        const std::vector<float> heard = listener.TakeHeard();
        // Looks for the fourth second of the words within seconds 3 to 5 of the sound, which
        // leaves room for a delay of up to one second.
        const Recognition found =
            Recognise(std::span(heard).subspan(3 * Second, 2 * Second), std::span(words).subspan(3 * Second, Second));
        state.counters["delay_ms"] = 1000 * found.delay;
        state.counters["likeness"] = found.likeness;
    }
}
BENCHMARK(Voice)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
