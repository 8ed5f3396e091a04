/*
 * Sends generated speech through the encoder, a simulated network and the talker, then checks how
 * well, how late and at what cost in bytes it arrives. Conversation does this in virtual time,
 * where a step of 10 ms is the unit of capture, travel and playback. Further tests give the
 * encoder noise or silence, and the talker random bytes. The random generators have fixed seeds,
 * so that a failure can be repeated.
 */
#include "support/speech/speech.h"

#include <gtest/gtest.h>

#include "engine/core/random.h"
#include "online/voice/speech_encoder.h"
#include "online/voice/talker.h"

using namespace Engine;
using namespace Online::Voice;
using namespace std::chrono_literals;

namespace {

/// Two games and the network between them, in steps of 10 ms.
struct Conversation {
    // The chance from 0 to 1 that a frame is lost.
    float loss = 0;
    int delay = 4;   ///< steps
    int jitter = 0;  ///< steps
    // The length of a game's picture in steps: 3 is 30 ms, 10 is ten pictures a second.
    int speakerFrame = 3;
    int listenerFrame = 3;
    /// From which step to which each game stands still.
    std::pair<int, int> speakerStall;
    std::pair<int, int> listenerStall;

    static constexpr int Step = SampleRate / 100;

    // Sample positions in the result match those in said, so a shift between the two is the delay.
    // In each step the speaker acts before the listener.
    std::vector<float> Hear(const std::vector<float>& said) {
        Random random(7);
        SpeechEncoder encoder;
        Talker talker;
        std::multimap<int, Online::Chat::VoiceFrame> onTheWay;
        std::vector<float> heard;
        int captured = 0;
        const int steps = static_cast<int>(said.size()) / Step;
        // A game acts when its picture is due and it does not stand still. The end of a stall is
        // exclusive, so the default pair of zeros stalls nothing. With pictures of 3 steps and a
        // stall of {150, 200}, a game acts at step 147 and next at 201.
        const auto runs = [](int step, int frame, std::pair<int, int> stall) {
            return step % frame == 0 && !(step >= stall.first && step < stall.second);
        };
        for (int step = 0; step < steps; ++step) {
            if (runs(step, speakerFrame, speakerStall)) {
                // Hands over all that was captured since the last picture. After the stall above
                // that is 54 steps at once, 540 ms of speech.
                encoder.Add(std::span(said).subspan(captured, step * Step - captured), 1);
                captured = step * Step;
                while (const auto frame = encoder.Take()) {
                    // Counted before the loss is decided, since the speaker has sent lost frames
                    // too.
                    bytes += frame->opus.size();
                    if (!random.Chance(loss)) {
                        // The key is the step of arrival, so jitter can make a later frame
                        // overtake an earlier one. Frames that arrive in the same step keep their
                        // order.
                        onTheWay.emplace(step + delay + random.Int(0, jitter + 1), *frame);
                    }
                }
            }
            if (runs(step, listenerFrame, listenerStall)) {
                while (!onTheWay.empty() && onTheWay.begin()->first <= step) {
                    talker.Receive(onTheWay.begin()->second, step / 100.0);
                    onTheWay.erase(onTheWay.begin());
                }
                // The device plays on while the game stands still, and has nothing to play.
                heard.resize(step * Step);
                // Each picture plays ahead until the next is due, so the resize above adds nothing
                // in steady running. After a stall from 150 to 200, sound written at step 147
                // reaches to 150, and silence fills the gap up to 201.
                std::vector<float> next(listenerFrame * Step);
                talker.Speak(next);
                heard.insert(heard.end(), next.begin(), next.end());
            }
        }
        return heard;
    }

    // Grows with every call of Hear, so a rate needs a fresh Conversation.
    std::size_t bytes = 0;
};

/// Finds the half second of speech that was said from `second` on.
Testing::Recognition HeardOf(const std::vector<float>& said, const std::vector<float>& heard, double second) {
    // What is heard must reach a full second beyond `second`, and what is said half a second, or
    // the spans would run past the end.
    const auto from = static_cast<std::size_t>(second * SampleRate);
    return Testing::Recognise(std::span(heard).subspan(from, SampleRate),
                              std::span(said).subspan(from, SampleRate / 2));
}

TEST(Speech, IsUnderstoodOverAnyUsualNetwork) {
    const std::vector<float> said = Testing::Speech(4, 1);
    struct Network {
        const char* name;
        Conversation conversation;
        float likeness;
        double delay;
    };
    // The limits loosen as the network gets worse: the least likeness falls and the greatest delay
    // in seconds grows.
    for (const Network& network : std::initializer_list<Network>{
             {"steady", {}, 0.9f, 0.2},
             {"5 % lost, 40 ms of jitter", {.loss = 0.05f, .jitter = 4}, 0.85f, 0.25},
             {"a fifth lost, 80 ms of jitter", {.loss = 0.2f, .jitter = 8}, 0.7f, 0.26},
             {"ten pictures a second", {.speakerFrame = 10, .listenerFrame = 10}, 0.9f, 0.3},
         }) {
        SCOPED_TRACE(network.name);
        Conversation conversation = network.conversation;
        const std::vector<float> heard = conversation.Hear(said);
        for (const double second : {0.5, 1.5, 2.8}) {
            const Testing::Recognition found = HeardOf(said, heard, second);
            EXPECT_GT(found.likeness, network.likeness) << second;
            EXPECT_LT(found.delay, network.delay) << second;
        }
        // 17,500 bits a second are 2,187 bytes, averaged over the four seconds of speech.
        EXPECT_LT(conversation.bytes / 4, 17'500u / 8);
    }
}

TEST(Speech, IsInTimeAgainTwoSecondsAfterAStall) {
    const std::vector<float> said = Testing::Speech(5, 2);
    // The stall lasts from 1.5 s to 2 s, on the speaker's side in one case and on the listener's
    // in the other.
    for (Conversation conversation :
         {Conversation{.speakerStall = {150, 200}}, Conversation{.listenerStall = {150, 200}}}) {
        const std::vector<float> heard = conversation.Hear(said);
        // The half second said from 0.9 s on ends before the stall, which gives the delay to
        // return to. The second measurement starts at 4 s, two seconds after the stall.
        const Testing::Recognition before = HeardOf(said, heard, 0.9);
        const Testing::Recognition after = HeardOf(said, heard, 4);
        EXPECT_GT(after.likeness, 0.9f);
        EXPECT_NEAR(after.delay, before.delay, 0.05);
    }
}

TEST(Speech, SilenceAndNoiseSendNothing) {
    Random random(3);
    std::vector<float> room(8 * SampleRate);
    for (float& sample : room) {
        sample = random.Float(-0.01f, 0.01f);
    }
    // Expects a whole number of frames, as the last subspan would otherwise reach past the end.
    // After each Add it takes one frame at most.
    const auto framesOf = [](std::span<const float> samples, float gain) {
        SpeechEncoder encoder;
        int frames = 0;
        for (std::size_t start = 0; start < samples.size(); start += FrameSamples) {
            encoder.Add(samples.subspan(start, FrameSamples), gain);
            frames += encoder.Take() ? 1 : 0;
        }
        return frames;
    };
    // Steady noise, as of a fan, is taken for speech only at its beginning.
    EXPECT_LT(framesOf(room, 1), 75);
    // At a tenth of the gain the noise stays within 0.001, and not even its beginning may be sent.
    EXPECT_EQ(framesOf(std::span(room).subspan(0, SampleRate), 0.1f), 0);

    std::vector<float> speech = Testing::Speech(8, 4);
    // Lays the noise over the speech, so the encoder has to find speech in a room that is not
    // silent.
    std::ranges::transform(speech, room, speech.begin(), std::plus());
    EXPECT_GT(framesOf(speech, 1), 150);
    EXPECT_EQ(framesOf(speech, 0), 0);
}

TEST(Speech, NoBytesFromOutsideDoHarm) {
    Random random(5);
    Talker talker;
    std::vector<float> heard(FrameSamples);
    for (int count = 0; count < 20'000; ++count) {
        std::string bytes(random.Int(0, 300), 0);
        std::ranges::generate(bytes, [&] { return static_cast<char>(random.Bits()); });
        // The number mostly stays within about five of the count, as if frames came late, early or
        // twice. About one in a hundred is any int, negative ones included.
        const int number = random.Chance(0.01f) ? static_cast<int>(random.Bits()) : count + random.Int(-5, 5);
        talker.Receive({.number = number, .opus = bytes}, count / 25.0);
        talker.Speak(heard);
    }
    for (const float sample : heard) {
        ASSERT_TRUE(std::isfinite(sample));
    }
}

}  // namespace
