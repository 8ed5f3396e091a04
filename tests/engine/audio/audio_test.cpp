/*
 * Plays sounds through the mixer into a loopback device, records what would be heard and compares
 * loudness or waveform between situations. Two clocks take part: stepping the app updates the
 * sources, while recording moves the device's sound on, so most tests do both in turn. The tests
 * after the fixture's need no device; they cover a simulated microphone, timekeeping without
 * output, the loudness meter and the wave filters.
 */
#include <gtest/gtest.h>

#include "engine/audio/audio_mixer.h"
#include "engine/audio/microphone.h"
#include "engine/audio/sound_meter.h"
#include "engine/audio/wave.h"
#include "support/basics/test_app.h"

using namespace Engine;

namespace {

AudioClipRef ToneClip(float hertz, float seconds = 1) {
    // The clip is given its length and a function that makes its samples, so the sound can be
    // timed without being made.
    return std::make_shared<AudioClip>("tone", seconds, [=] { return Wave::Tone(seconds, hertz).Gain(0.5f); });
}

class Loopback : public testing::Test {
protected:
    Loopback() : device(std::move(*SoundDevice::OpenLoopback())) { mixer.SetDevice(device.get()); }

    AudioSource& Play(Vec3 position, AudioSettings settings) {
        // The source starts as soon as it is added and never runs out, which gives a steady level
        // to measure.
        settings.playOnEnable = true;
        settings.loop = true;
        return CreateEntity("source").SetPosition(position).Add<AudioSource>(settings);
    }

    /// The loudness of each ear, once changes have settled.
    Vec2 Level() {
        test.Frame();
        // This first recording is dropped: the mixer glides to new settings, and the glide would
        // blur the measurement.
        device->Record(0.1f);
        return LevelOf(device->Record(0.1f));
    }

    static Vec2 LevelOf(std::span<const Vec2> frames) {
        Vec2 power;
        for (const Vec2& frame : frames) {
            power += frame * frame;
        }
        // The root of the mean square, taken for each ear. A steady tone with a peak of 0.5 gives
        // about 0.35.
        return glm::sqrt(power / static_cast<float>(frames.size()));
    }

    // The fixture owns the device and the mixer gets a bare pointer. Being declared before the
    // app, the device is destroyed after it.
    std::unique_ptr<SoundDevice> device;
    Testing::TestApp test;
    AudioMixer& mixer = Shared<AudioMixer>();
};

TEST_F(Loopback, ASoundComesFromItsSideAndFadesWithDistance) {
    AudioSource& source = Play({2, 0, 0}, {.clip = ToneClip(440), .spatialBlend = 1, .maxDistance = 100});
    const Vec2 near = Level();
    // The source is on the right, and y is the right ear.
    EXPECT_GT(near.y, near.x * 2);

    // The listener turns round, so the left ear must now hear what the right one heard. The checks
    // that follow therefore read x.
    mixer.SetListener({.rotation = Euler(0, 180, 0)});
    EXPECT_NEAR(Level().x, near.y, near.y * 0.05f);

    source.GetEntity().SetPosition({20, 0, 0});
    // Ten times the distance, from 2 to 20, leaves a tenth of the level.
    EXPECT_NEAR(Level().x, near.y / 10, near.y * 0.01f);

    // A source as wide as this surrounds the listener.
    source.width = 200;
    EXPECT_NEAR(Level().x, Level().y, near.y * 0.02f);

    source.GetEntity().SetPosition({101, 0, 0});
    EXPECT_LT(Level().x, 1e-4f);
    // Beyond its greatest distance a source is silent but goes on playing, so it can be heard
    // again when it comes closer.
    EXPECT_TRUE(source.IsPlaying());
}

TEST_F(Loopback, TheLowPassMufflesOnlyTheExterior) {
    AudioSource& source = Play({}, {.clip = ToneClip(6000), .group = AudioGroup::Exterior});
    const float open = Level().x;
    // Setting this to 0 is what muffles: the 6000 Hz tone drops below a fifth of its level.
    mixer.SetFloat("ExteriorLowpassWet", 0);
    EXPECT_LT(Level().x, open / 5);

    source.group = AudioGroup::Effects;
    EXPECT_NEAR(Level().x, open, open * 0.05f);
}

TEST_F(Loopback, GroupsHangUnderEffectsAndMaster) {
    Play({}, {.clip = ToneClip(440), .group = AudioGroup::Exterior});
    const float full = Level().x;
    mixer.SetFloat("MusicVolume", -80);
    mixer.SetFloat("SfxVolume", -6);
    mixer.SetFloat("MasterVolume", -6);
    // -6 dB is about half. The effects and the master volume both apply to the exterior group,
    // which makes a quarter, and the music volume must not count.
    EXPECT_NEAR(Level().x, full / 4, full * 0.02f);

    mixer.SetFloat("ExteriorVolume", -80);
    EXPECT_LT(Level().x, 1e-4f);
}

TEST_F(Loopback, ALoudSoundIsHeardAmongHundredsOfFaintOnes) {
    const AudioClipRef hum = ToneClip(100);
    for (int count = 0; count < 300; ++count) {
        // The faint sources are all on the left, so the right ear, which is measured, hears little
        // of them.
        Play({-400, 0, 0}, {.clip = hum, .spatialBlend = 1});
    }
    const float crowd = Level().y;
    // The loud source arrives last. If the mixer limits how many sounds it renders, it must choose
    // by loudness and not by age.
    Play({1, 0, 0}, {.clip = ToneClip(440), .spatialBlend = 1});
    EXPECT_GT(Level().y, crowd + 0.1f);
}

TEST_F(Loopback, ANewSoundIsHeardAmongTheTailsOfLouderOnes) {
    // The clip counts as 1 s long, but its tone lasts just 0.1 s. After 0.6 s the hundred old
    // shots are still playing and have nothing left to be heard.
    const auto shot = std::make_shared<AudioClip>("shot", 1, [] { return Wave::Tone(0.1f, 440).Gain(0.5f); });
    AudioSource& old = CreateEntity("gun").Add<AudioSource>();
    for (int count = 0; count < 100; ++count) {
        old.PlayOneShot(shot);
    }
    test.RunFor(0.6);
    // The device has to advance by the same 0.6 s as the app, or its recording would still contain
    // the old shots.
    device->Record(0.6f);
    CreateEntity("new gun").Add<AudioSource>().PlayOneShot(shot, 0.5f);
    test.Frame();
    // The new shot is played at half volume. Ranking sounds by volume alone would put the hundred
    // silent tails before it.
    EXPECT_GT(LevelOf(device->Record(0.05f)).x, 0.05f);
}

TEST_F(Loopback, SurroundingsReachEachEarFromAnotherPartOfTheLoop) {
    const auto rain = std::make_shared<AudioClip>("rain", 1, [] { return Wave::Tone(0.5f, 440).Gain(0.5f); });
    // Such a clip is read from two places half a loop apart, one for each ear. As its first half
    // is a tone and the second is silent, the ears take turns.
    rain->surrounds = true;
    Play({}, {.clip = rain});
    test.Frame();
    const Vec2 first = LevelOf(device->Record(0.45f));
    // With the 0.45 s before it this completes the first half of the loop, so the next recording
    // begins where the ears swap.
    device->Record(0.05f);
    const Vec2 second = LevelOf(device->Record(0.45f));
    EXPECT_GT(first.x, first.y * 2);
    EXPECT_NEAR(second.y, first.x, first.x * 0.02f);
    EXPECT_NEAR(second.x, first.y, first.x * 0.02f);
}

TEST_F(Loopback, ALoopNeverClicks) {
    test.frameTime = 1.0 / 30;
    AudioSource& source = Play({0, 0, 1}, {.clip = ToneClip(200), .spatialBlend = 1});
    // How sharply the sound's wave bends at worst while `happen` changes the source in each frame. A sharp bend is a
    // click.
    const auto sharpest = [&](const std::function<void(int frame)>& happen) {
        float worst = 0;
        std::array<float, 2> last{};
        for (int frame = 0; frame < 30; ++frame) {
            happen(frame);
            test.Frame();
            for (const Vec2& ears : device->Record(static_cast<float>(test.frameTime))) {
                // The difference between two neighbouring steps of the wave. It is small along a
                // smooth tone, however loud, and large where the wave jumps or kinks.
                worst = std::max(worst, std::abs(ears.x - 2 * last[1] + last[0]));
                last = {last[1], ears.x};
            }
        }
        // Each run has to leave normal pitch and volume behind, or the next would start with a
        // change of its own.
        source.pitch = source.volume = 1;
        return worst;
    };
    // The result is dropped, as this run takes in the start of the sound. The one after it
    // measures the undisturbed tone, and five times its bend is the limit for the others.
    sharpest([](int) {});
    const float smooth = sharpest([](int) {}) * 5;
    EXPECT_LT(sharpest([&](int frame) { source.volume = frame % 2 == 0 ? 0.4f : 1; }), smooth);
    EXPECT_LT(sharpest([&](int frame) { source.pitch = frame % 2 == 0 ? 0.9f : 1; }), smooth);
    EXPECT_LT(sharpest([&](int frame) { source.volume = frame % 10 < 5 ? 0 : 1; }), smooth);
    EXPECT_LT(sharpest([&](int frame) { source.GetEntity().SetPosition({frame % 2 == 0 ? 1 : -1, 0, 1}); }), smooth);
    // Stopping in the middle of the wave must fade the sound out, not cut it.
    EXPECT_LT(sharpest([&](int frame) { frame == 3 ? source.Stop() : void(); }), smooth);
}

TEST_F(Loopback, AStreamIsHeardWithoutGapsWhateverElsePlays) {
    constexpr int Rate = 16'000;
    constexpr float Piece = 0.03f;  // s
    // A hundred quiet tones crowd the mixer, so the stream would drop out if it had to compete
    // with them for a place.
    for (int count = 0; count < 100; ++count) {
        Play({0, 0, 1}, {.clip = ToneClip(100), .volume = 0.01f});
    }
    int spoken = 0;
    const auto feed = [&] {
        test.Frame();
        std::vector<float> samples(static_cast<int>(Piece * Rate));
        for (float& sample : samples) {
            // The count runs on from piece to piece, so the tone continues across each join and a
            // gap can come only from the playback.
            sample = 0.5f * std::sin(2 * Pi * 1000 * static_cast<float>(spoken++) / Rate);
        }
        device->Append(samples, Rate);
    };
    // Two pieces are queued in advance. From then on each round adds one and plays one, which
    // keeps 0.06 s waiting.
    feed();
    feed();
    EXPECT_NEAR(device->Pending(), 2 * Piece, 1e-3f);
    float faintest = 1;
    for (int round = 0; round < 20; ++round) {
        feed();
        const std::vector<Vec2> heard = device->Record(Piece);
        // Short windows are measured one by one, because a brief gap would hardly show in the
        // level of a whole piece. The first round is left out, as the stream is only starting
        // there.
        for (std::size_t start = 0; start + 88 <= heard.size() && round > 0; start += 88) {
            faintest = std::min(faintest, LevelOf(std::span(heard).subspan(start, 88)).x);
        }
        EXPECT_NEAR(device->Pending(), 2 * Piece, 0.005f);
    }
    EXPECT_GT(faintest, 0.15f);

    mixer.SetFloat("VoiceVolume", -80);
    feed();
    device->Record(0.02f);
    // The hundred tones can still be heard, so the check is for a clear drop and not for silence.
    EXPECT_LT(LevelOf(device->Record(0.02f)).x, faintest / 2);
    device->Record(1);
    EXPECT_EQ(device->Pending(), 0);
}

TEST(Audio, AMicrophoneHearsOnlyWhileItIsOpen) {
    SimulatedClock clock;
    // Each sample's value is the time at which it was taken, so the test can tell when a recording
    // began.
    SimulatedMicrophone microphone(clock, [](double seconds) { return static_cast<float>(seconds); });
    clock.Advance(std::chrono::seconds(1));
    EXPECT_TRUE(microphone.Read().empty());
    EXPECT_TRUE(microphone.Open());
    clock.Advance(std::chrono::milliseconds(50));
    const std::vector<float> heard = microphone.Read();
    ASSERT_EQ(heard.size(), 800u);
    // The recording starts at 1 s, when the microphone was opened; the second before that is not
    // delivered. 50 ms at 16,000 samples per second are 800.
    EXPECT_NEAR(heard.front(), 1, 1e-3f);
    clock.Advance(std::chrono::seconds(10));
    // After 10 s without reading, no more than one second of samples is handed over, so a slow
    // reader cannot pile up an endless backlog.
    EXPECT_EQ(microphone.Read().size(), 16'000u);
    microphone.Close();
    clock.Advance(std::chrono::seconds(1));
    EXPECT_TRUE(microphone.Read().empty());
}

TEST(Audio, PlayingKeepsTimeWithoutADeviceOrAnySynthesis) {
    Testing::TestApp test;
    bool synthesised = false;
    const auto clip = std::make_shared<AudioClip>("step", 1, [&] {
        synthesised = true;
        return Wave(1);
    });
    AudioSource& source = CreateEntity("source").Add<AudioSource>(AudioSettings{.clip = clip, .pitch = 2});

    source.Play();
    source.Play();
    source.PlayOneShot(clip);
    // The second Play restarts the source's own sound instead of adding one, while the one-shot
    // runs beside it: two in all.
    EXPECT_EQ(Shared<AudioMixer>().PlayingSounds().size(), 2u);
    test.RunFor(0.4);
    // At pitch 2, 0.4 s have used up 0.8 s of the 1 s clip. At pitch 0 the sound stands still, and
    // is still playing 5 s later.
    source.pitch = 0;
    test.RunFor(5);
    EXPECT_TRUE(source.IsPlaying());

    source.pitch = 1;
    // 0.2 s of the clip are left, so 0.3 s at normal pitch pass its end.
    test.RunFor(0.3);
    EXPECT_FALSE(source.IsPlaying());
    // Nobody listened, so the samples were never made; the clip's stated length was enough to keep
    // time.
    EXPECT_FALSE(synthesised);

    source.Play();
    source.GetEntity().Destroy();
    test.Frame();
    EXPECT_TRUE(Shared<AudioMixer>().PlayingSounds().empty());
}

TEST(SoundMeter, JudgesAsTheStandardDoes) {
    // One ear carries the tone and the other is silent. A full-scale sine has a mean square of one
    // half, which is -3.01 dB.
    const auto leftEar = [](float hertz) {
        const Wave tone = Wave::Tone(1, hertz);
        std::vector<Vec2> frames;
        for (const float sample : tone.Samples()) {
            frames.emplace_back(sample, 0);
        }
        return Measure(frames);
    };
    // By ITU-R BS.1770, a full-scale tone of 997 Hz in one ear measures -3.01 LUFS.
    EXPECT_NEAR(leftEar(997).loudest, -3.01f, 0.1f);
    EXPECT_NEAR(leftEar(997).mean, -3.01f, 0.1f);
    EXPECT_NEAR(leftEar(997).onPhone, leftEar(997).loudest, 1);
    EXPECT_GT(leftEar(997).bands[2], 0.99f);
    // A phone's loudspeaker hardly gives back a low tone: 80 Hz must lose at least 25 there, while
    // 997 Hz above stays within 1.
    EXPECT_LT(leftEar(80).onPhone, leftEar(80).loudest - 25);
    EXPECT_GT(leftEar(80).bands[0], 0.95f);
}

TEST(Wave, FiltersPassTheirBand) {
    // The envelope silences the first 0.1 s and then opens, so the peak is taken after the filter
    // has settled and not from its start.
    const auto peak = [](Wave wave) { return wave.Envelope({{0.1f, 0}, {0.15f, 1}}).Peak(); };
    EXPECT_GT(peak(Wave::Tone(0.3f, 100).LowPass(1000)), 0.95f);
    EXPECT_LT(peak(Wave::Tone(0.3f, 8000).LowPass(1000)), 0.03f);
    EXPECT_LT(peak(Wave::Tone(0.3f, 100).HighPass(1000)), 0.03f);
    EXPECT_NEAR(peak(Wave::Tone(0.3f, 1000).BandPass(1000, 5)), 1, 0.02f);
}

}  // namespace
