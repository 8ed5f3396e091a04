/*
 * Synthesises the looping backgrounds for day, night, rain, storm and wind out of noise, tones and
 * crackle. The helpers each return a wave, and the loop functions layer them inside a callable
 * that Surroundings receives with a name. Randomness comes from the seed or from one Random passed
 * by reference, so adding or reordering a draw changes all the sound drawn after it.
 */
#include "content/sounds/recipe.h"
#include "engine/core/random.h"

namespace Content::Sounds {
namespace {

/// Gusts rise in pitch as they rise in strength. `force` is 1 for a gale.
Wave Wind(float seconds, float force, std::uint64_t seed) {
    Random random(seed);
    std::vector<Curve::Key> pitch;
    std::vector<Curve::Key> level;
    // Steps are at most 3 seconds, so running 3 past the end puts the last key at or beyond
    // `seconds`, and both curves cover the whole wave.
    for (float time = 0; time < seconds + 3; time += random.Float(1.2f, 3)) {
        // One draw sets both curves, which keeps pitch and loudness together. A gust of 0.5 at
        // force 1 gives 540 and 0.7.
        const float gust = random.Float();
        pitch.push_back({time, 230 + 620 * gust * force});
        level.push_back({time, 0.4f + 0.6f * gust});
    }
    Wave wind = Wave::Noise(seconds, seed).BandPass(Curve::Smooth(pitch), 1 + 2.5f * force).LowPass(1800).Normalize();
    wind.Mix(Wave::Noise(seconds, seed + 1).LowPass(130).Normalize(), 0.6f);
    return wind.Envelope(Curve::Smooth(level)).Normalize();
}

Wave Rain(float seconds, std::uint64_t seed) {
    Wave rain =
        Wave::Noise(seconds, seed).BandPass(3400, 0.4f).LowPass(7000).Flutter(0.7f, 0.25f, seed).Normalize(0.5f);
    rain.Mix(Wave::Crackle(seconds, 700, seed + 1).BandPass(2300, 1.6f).Normalize(), 0.8f);
    rain.Mix(Wave::Crackle(seconds, 35, seed + 2).BandPass(950, 5).Normalize(), 0.45f);
    return rain.Mix(Wave::Noise(seconds, seed + 3).LowPass(420).Normalize(), 0.25f).Normalize();
}

Wave Thunder(std::uint64_t seed) {
    constexpr float Seconds = 8;
    // The cutoff falls from 900 to 240 within 0.8 seconds and then sinks to 70, turning a crack
    // into a rumble. Normalising before Drive gives the distortion the same input level for every
    // seed.
    return Wave::Noise(Seconds, seed)
        .LowPass({{0, 900}, {0.8f, 240}, {Seconds, 70}})
        .Flutter(7, 0.8f, seed)
        .Decay(1.3f, 0.12f)
        .FadeOut(2)
        .Normalize()
        .Drive(1.6f);
}

/// A bird's call: a few quick notes that slide.
Wave BirdCall(Random& random) {
    const float pitch = random.Float(2500, 4300);
    const float slur = random.Float(0.7f, 1.4f);
    const float note = random.Float(0.05f, 0.13f);
    Wave call;
    for (int index = random.Int(2, 6); index > 0; --index) {
        const float start = pitch * random.Float(0.94f, 1.06f);
        const Sweep song = Curve::Smooth({{0, start}, {note * 0.4f, start * 1.15f}, {note, start * slur}});
        // Each note starts 0.6 of a note after the current end, so this relies on Mix lengthening
        // the call.
        call.Mix(Wave::Tone(note, song).Envelope(Curve::Smooth({{0, 0}, {note * 0.3f, 1}, {note, 0}})), 1,
                 call.Seconds() + note * 0.6f);
    }
    return call;
}

/// A cricket that chirps three times in a row.
Wave Cricket(float seconds, Random& random) {
    const Wave pulse =
        Wave::Tone(0.022f, random.Float(3900, 5000)).Envelope(Curve::Smooth({{0, 0}, {0.008f, 1}, {0.022f, 0}}));
    // Mix changes its wave in place, hence the copy. Pulses of 22 ms start at 0, 34 and 68 ms,
    // leaving 12 ms of silence between them.
    const Wave chirp = Wave(pulse).Mix(pulse, 1, 0.034f).Mix(pulse, 0.8f, 0.068f);
    const float period = random.Float(0.38f, 0.7f);
    Wave cricket(seconds);
    for (float time = random.Float(0, period); time < seconds; time += period * random.Float(0.95f, 1.05f)) {
        cricket.Mix(chirp, 1, time);
    }
    return cricket.Flutter(0.3f, 0.9f, random.Bits());
}

}  // namespace

AudioClipRef DayLoop() {
    return Surroundings("weather/day", 22, -34, [](float seconds, std::uint64_t seed) {
        Random random(seed);
        Wave birds(seconds);
        for (float time = 1; time < seconds; time += random.Float(0.9f, 3.4f)) {
            const Wave call = BirdCall(random);
            birds.Mix(call, random.Float(0.08f, 0.35f), time);
        }
        return Wind(seconds, 0.3f, seed).Mix(birds.Reverb(1.4f, 0.8f));
    });
}

AudioClipRef NightLoop() {
    return Surroundings("weather/night", 14, -37, [](float seconds, std::uint64_t seed) {
        Random random(seed);
        Wave crickets(seconds);
        // The shared Random gives each cricket its own pitch and period, while the falling gain
        // places it further off.
        for (const float nearness : {0.4f, 0.25f, 0.16f, 0.1f}) {
            crickets.Mix(Cricket(seconds, random), nearness);
        }
        return Wind(seconds, 0.12f, seed).Mix(crickets.Reverb(0.9f, 0.6f));
    });
}

AudioClipRef RainLoop() {
    return Surroundings("weather/rain", 10, -29, Rain, Fidelity::Full);
}

AudioClipRef StormLoop() {
    return Surroundings("weather/storm", 26, -20, [](float seconds, std::uint64_t seed) {
        Wave storm = Rain(seconds, seed).Gain(0.6f).Mix(Wind(seconds, 0.8f, seed), 0.4f);
        // Each clap lasts 8 seconds, so they sound from 4 to 12 and from 16.5 to 24.5 without
        // overlapping. The second is duller and quieter.
        return storm.Mix(Thunder(seed), 1, 4).Mix(Thunder(seed + 1).LowPass(220), 0.7f, 16.5f);
    });
}

AudioClipRef WindLoop() {
    return Surroundings("weather/wind", 16, -28,
                        [](float seconds, std::uint64_t seed) { return Wind(seconds, 1, seed); });
}

}  // namespace Content::Sounds
