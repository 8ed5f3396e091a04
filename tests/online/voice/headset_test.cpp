/*
 * Lets a simulated microphone say known speech, feeds the headset's outgoing frames back to it as
 * the voice of player 1, and records the mix from a loopback device. The recording is then
 * compared with what was said, or its loudness is measured. Game, microphone and device advance
 * together, at 30 frames a second.
 */
#include "online/voice/headset.h"

#include <gtest/gtest.h>

#include "engine/audio/audio_mixer.h"
#include "online/voice/sound_format.h"
#include "support/basics/test_app.h"
#include "support/speech/speech.h"

using namespace Engine;
using namespace Online::Voice;

namespace {

/// A player who hears everything that he says himself, a moment later.
class HeadsetTest : public testing::Test {
protected:
    // The frame time must match the 30 frames a second that Listen counts with.
    HeadsetTest() {
        mixer.SetDevice(device.get());
        mixer.SetMicrophone(&microphone);
        test.frameTime = 1.0 / 30;
        headset.SetMicrophoneOpen(true);
    }

    // Three seconds make 90 frames. Each passes on the finished speech, runs the game and records
    // the same stretch of time. A further call goes on where the last one ended.
    std::vector<float> Listen(double seconds) {
        std::vector<Vec2> recording;
        for (int frame = 0; frame < std::lround(seconds * 30); ++frame) {
            while (const auto speech = headset.TakeFrame()) {
                headset.Hear(1, *speech);
            }
            test.Frame();
            const std::vector<Vec2> heard = device->Record(static_cast<float>(test.frameTime));
            recording.insert(recording.end(), heard.begin(), heard.end());
        }
        return Testing::HeardBy(recording);
    }

    // The order of these members matters: the microphone is built from the clock of test and from
    // said, and the headset from the app.
    std::unique_ptr<SoundDevice> device = std::move(*SoundDevice::OpenLoopback());
    Testing::TestApp test;
    AudioMixer& mixer = Shared<AudioMixer>();
    std::vector<float> said = Testing::Speech(16, 1);
    SimulatedMicrophone microphone{test.clock, Testing::Saying(said)};
    Headset headset{test.app};
};

TEST_F(HeadsetTest, SpeechIsHeardAtOnceAndWithoutGaps) {
    const std::vector<float> heard = Listen(3);
    // Half a second of speech is sought in the full second heard from the same moment, which
    // leaves room for a delay. The last window ends at 3 s, just where the recording does.
    for (const double second : {0.3, 1.0, 2.0}) {
        const auto from = static_cast<std::size_t>(second * SampleRate);
        const Testing::Recognition found = Testing::Recognise(std::span(heard).subspan(from, SampleRate),
                                                              std::span(said).subspan(from, SampleRate / 2));
        EXPECT_GT(found.likeness, 0.9f);
        EXPECT_LT(found.delay, 0.2);
    }
}

TEST_F(HeadsetTest, EachVolumeAndEachMuteSilences) {
    // The first 0.7 s are thrown away, so that sound already under way does not count. Eight calls
    // of 1.7 s take 13.6 s, which the 16 s of speech must cover.
    const auto level = [&] {
        Listen(0.7);
        return Testing::Loudness(Listen(1));
    };
    const float full = level();
    EXPECT_GT(full, 0.03f);
    for (const char* volume : {"MasterVolume", "VoiceVolume", "MicrophoneVolume"}) {
        mixer.SetFloat(volume, -80);
        EXPECT_LT(level(), full / 1000) << volume;
        mixer.SetFloat(volume, 0);
        // A third is enough, because each measurement hears another stretch of the speech.
        EXPECT_GT(level(), full / 3) << volume;
    }
    headset.SetMicrophoneOpen(false);
    EXPECT_FALSE(microphone.IsOpen());
    EXPECT_LT(level(), full / 1000);
}

}  // namespace
