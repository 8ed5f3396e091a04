#include <array>
#include <cmath>

#include <fmt/format.h>

#include "content/sounds/recipe.h"
#include "engine/core/random.h"

namespace Content::Sounds {
namespace {

struct MotorVoice {
    const char* name;
    int cylinders;
    float firing;     ///< strokes of all cylinders together at pitch 1 (Hz)
    float body;       ///< the exhaust's own note at pitch 1 (Hz)
    float knock;      ///< the hard beginning of each stroke at pitch 1 (Hz)
    float edge;       ///< how loud the knock is
    float idlePitch;  ///< the loop's pitch at idle; the sounds of starting and stopping are matched to it
    float cranking;   ///< how long the starter turns (s)
    float horn;       ///< Hz
};

constexpr std::array<MotorVoice, static_cast<int>(Motor::Count)> Voices{{
    {"light", 4, 104, 290, 5200, 0.35f, 0.25f, 0.5f, 415},
    {"heavy", 6, 78, 210, 3400, 0.6f, 0.25f, 0.8f, 185},
    {"tracked", 12, 96, 150, 2400, 0.5f, 0.5f, 1.3f, 147},
}};

/// The strokes of an engine. Its cylinders sound slightly different, so that one can hear them fire in turn.
class Strokes {
public:
    Strokes(const MotorVoice& motor, float pitch, std::uint64_t seed) : random(seed) {
        for (int index = 0; index < motor.cylinders; ++index) {
            const float tuning = pitch * random.Float(0.9f, 1.1f);
            Wave stroke = Thump(motor.body * tuning, 0.6f / motor.body / pitch);
            stroke.Mix(Burst(motor.body * 4 * tuning, 0.8f, 0.004f / pitch, random.Bits(), 0.001f / pitch), 0.95f);
            stroke.Mix(Burst(motor.knock * tuning, 1.4f, 0.0012f / pitch, random.Bits()), motor.edge);
            cylinders.push_back(stroke.Gain(random.Float(0.7f, 1)));
        }
    }

    /// Adds strokes from `start` until `end`, `rate` a second.
    Wave& Fire(Wave& wave, float start, float end, const Sweep& rate) {
        // Ends half a stroke early, so that rounding never adds a stroke to a loop.
        for (float time = start; time < end - 0.5f / rate.At(end); time += 1 / rate.At(time)) {
            wave.Mix(cylinders[count++ % cylinders.size()], random.Float(0.88f, 1), time);
        }
        return wave;
    }

private:
    Random random;
    std::vector<Wave> cylinders;
    std::size_t count = 0;
};

/// Tones that last for a whole loop. Each frequency times `seconds` must be a whole number.
Wave Chord(float seconds, std::initializer_list<float> tones, Oscillator shape) {
    Wave chord(seconds);
    for (const float hertz : tones) {
        chord.Mix(Wave::Tone(seconds, hertz, shape));
    }
    return chord.Normalize();
}

Wave Running(const MotorVoice& motor, float seconds, std::uint64_t seed) {
    Wave engine(seconds);
    Strokes(motor, 1, seed).Fire(engine, 0, seconds, motor.firing).Normalize().Drive(1.8f);
    return engine.Mix(SteadyNoise(seconds, motor.body * 6, 0.5f, seed + 1), 0.12f);
}

/// A tracked vehicle's engine under load, and its tracks: links that hit the ground and pins that squeal.
Wave Pulling(const MotorVoice& motor, float seconds, std::uint64_t seed) {
    Wave tracks(seconds);
    Random random(seed);
    const int links = static_cast<int>(std::round(seconds * 15));
    for (int link = 0; link < links; ++link) {
        const float time = seconds * static_cast<float>(link) / static_cast<float>(links);
        tracks.Mix(Clink(random.Float(380, 520), 0.016f, seed + link % 5), random.Float(0.5f, 1), time);
        tracks.Mix(Thump(82, 0.02f), 0.6f, time);
    }
    tracks.Mix(SteadyNoise(seconds, 1730, 22, seed + 1), 0.22f);
    return Running(motor, seconds, seed).Drive(3).Mix(tracks.Normalize(), 0.55f);
}

/// The starter's gears whirr until the engine catches, speeds up and settles.
Wave Start(const MotorVoice& motor, float seconds, std::uint64_t seed) {
    constexpr float Labouring = 8;  // strokes a second
    const float idling = motor.firing * motor.idlePitch;
    const float caught = motor.cranking;
    const float letGo = caught + 0.12f;
    Wave starter = Wave::Tone(letGo, {{0, 90}, {0.08f, 210}, {letGo, 235}}, Oscillator::Saw).BandPass(900, 0.8f);
    starter.Mix(Wave::Noise(letGo, seed).BandPass(2400, 1.5f), 0.5f).Normalize();
    Strokes strokes(motor, motor.idlePitch * 1.3f, seed);
    Wave engine(seconds);
    strokes.Fire(engine, 0.06f, caught, Labouring).Gain(0.5f);
    strokes.Fire(engine, caught, seconds,
                 {{caught, idling * 0.8f}, {caught + 0.25f, idling * 2}, {caught + 0.9f, idling}, {seconds, idling}});
    return engine.Normalize().Drive(1.5f).Mix(starter.FadeOut(0.1f), 0.3f);
}

/// The last strokes, a shudder, and the exhaust's sigh.
Wave Stop(const MotorVoice& motor, float seconds, std::uint64_t seed) {
    const float idling = motor.firing * motor.idlePitch;
    const float still = seconds * 0.55f;
    Wave engine(seconds);
    Strokes(motor, motor.idlePitch * 1.3f, seed).Fire(engine, 0, still, {{0, idling}, {still, idling * 0.3f}});
    engine.Envelope({{0, 1}, {still, 0.5f}, {seconds, 0.3f}}).Normalize();
    engine.Mix(Blow(60, 0.04f, seed + 2), 0.7f, still).Mix(Clink(300, 0.02f, seed), 0.12f, still + 0.03f);
    return engine.Mix(Burst({{0, 1400}, {0.5f, 300}}, 0.6f, 0.12f, seed + 1, 0.1f), 0.2f, still);
}

/// A damaged engine: missing strokes, a bearing that knocks, and steam.
Wave Broken(float seconds, std::uint64_t seed) {
    Random random(seed);
    Wave noise = SteadyNoise(seconds, 5200, 0.8f, seed).Gain(0.16f);
    for (float time = 0.05f; time < seconds; time += random.Float(0.09f, 0.34f)) {
        noise.Mix(Clink(random.Float(240, 420), 0.02f, random.Bits()), random.Float(0.3f, 0.8f), time);
        if (random.Chance(0.3f)) {
            noise.Mix(Burst(520, 0.7f, 0.018f, random.Bits()).Mix(Blow(75, 0.025f, random.Bits())), 0.8f, time + 0.05f);
        }
    }
    return noise;
}

Wave Horn(const MotorVoice& motor, float seconds, std::uint64_t seed) {
    Wave horn(seconds);
    for (const float interval : {1.f, 1.005f, 1.26f}) {
        const float hertz = motor.horn * interval;
        horn.Mix(Wave::Tone(seconds, {{0, hertz * 0.94f}, {0.05f, hertz}}, Oscillator::Saw));
    }
    horn.BandPass(motor.horn * 3.5f, 0.6f).Normalize().Drive(2);
    horn.Mix(Wave::Noise(seconds, seed).BandPass(motor.horn * 6, 1), 0.05f);
    return horn.Envelope(Curve::Smooth({{0, 0}, {0.04f, 1}, {seconds - 0.35f, 1}, {seconds - 0.25f, 0}}))
        .Reverb(0.6f, 0.25f);
}

}  // namespace

EngineSounds OfMotor(Motor which) {
    const MotorVoice& motor = Voices[static_cast<int>(which)];
    const auto name = [&motor](const char* part) { return fmt::format("vehicle/{}/{}", motor.name, part); };
    // A loop must end when all cylinders have fired equally often.
    const float round = static_cast<float>(motor.cylinders) / motor.firing;
    const float loop = std::round(1.6f / round) * round;
    const float gearHertz = std::round(motor.body * 2.6f);

    EngineSounds sounds{
        .engineStart = OneShot(name("engine_start"), motor.cranking + 1.5f, -16, std::bind_front(Start, motor)),
        .engineStop = OneShot(name("engine_stop"), 1.5f, -19, std::bind_front(Stop, motor)),
        .brake =
            Cycle("vehicle/brake", 1, -22,
                  [](float seconds, std::uint64_t seed) {
                      return SteadyNoise(seconds, 2300, 25, seed).Mix(SteadyNoise(seconds, 900, 1, seed + 1), 0.4f);
                  }),
        .damaged = Cycle("vehicle/damaged", 2.6f, -24, Broken),
        .horn = OneShot(name("horn"), 1.1f, -16, std::bind_front(Horn, motor)),
    };
    if (which == Motor::Tracked) {
        sounds.engineIdle = Cycle(name("engine_idle"), loop, -22, std::bind_front(Running, motor));
        sounds.engineRunning = Cycle(name("engine_running"), loop, -18, std::bind_front(Pulling, motor));
        return sounds;
    }
    sounds.engine = Cycle(name("engine"), loop, -19.5f, std::bind_front(Running, motor));
    sounds.turbo = Cycle("vehicle/turbo", 1, -29, [](float seconds, std::uint64_t seed) {
        return Chord(seconds, {2210, 3317, 4421}, Oscillator::Sine).Mix(SteadyNoise(seconds, 3600, 2.5f, seed), 0.8f);
    });
    sounds.turboDump = OneShot("vehicle/turbo_dump", 0.5f, -27, [](float, std::uint64_t seed) {
        return Burst({{0, 5200}, {0.3f, 1500}}, 0.9f, 0.06f, seed, 0.008f).Flutter(38, 0.7f, seed);
    });
    sounds.transmission = Cycle(name("transmission"), 1, -24, [gearHertz](float seconds, std::uint64_t seed) {
        return Chord(seconds, {gearHertz, std::round(gearHertz * 1.5f), gearHertz * 2}, Oscillator::Triangle)
            .Mix(SteadyNoise(seconds, gearHertz * 2, 3, seed), 0.5f);
    });
    return sounds;
}

}  // namespace Content::Sounds
