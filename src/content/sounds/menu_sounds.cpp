/*
 * Synthesizes the menu's music and the sounds of its controls. Hertz turns notes into frequencies
 * for Mallet, the struck bar heard in melodies, and for Pad, the chords beneath them. Interface
 * makes its clips from a few recipes: a click, a click with notes, a rustle and coins. Music walks
 * through Score bar by bar, layers chords, drum and tune, and closes the result into a loop, which
 * MenuMusic keeps in a cache.
 */
#include <array>
#include <cmath>

#include "content/sounds/recipe.h"
#include "engine/core/cache.h"

namespace Content::Sounds {
namespace {

/// Returns the frequency of a note, in semitones from middle D. All sounds are in D minor, so they fit the music.
float Hertz(int note) {
    // Twelve semitones double the frequency: 0 gives 293.66 Hz, 12 gives 587.32 and -12 gives
    // 146.83.
    return 293.66f * std::exp2(static_cast<float>(note) / 12);
}

/// A wooden bar that is struck.
Wave Mallet(int note, float halfLife) {
    // After ten half-lives about a thousandth of the level is left, so the tone can end there
    // without a click.
    const float seconds = halfLife * 10;
    Wave bar = Wave::Tone(seconds, Hertz(note)).Decay(halfLife, 0.003f);
    // The overtones die away sooner than the main tone, as they do in wood. Their ratios are
    // slightly off whole numbers.
    bar.Mix(Wave::Tone(seconds, Hertz(note) * 2.003f).Decay(halfLife * 0.6f, 0.002f), 0.3f);
    bar.Mix(Wave::Tone(seconds, Hertz(note) * 3.98f).Decay(halfLife * 0.2f), 0.18f);
    // Seeded by the note, so the same note sounds the same each time.
    return bar.Mix(Burst(Hertz(note) * 3, 1, 0.003f, note + 100), 0.2f);
}

/// A switch being pressed.
Wave Tick(float hertz, std::uint64_t seed) {
    // The third layer comes 28 ms later and higher, like the switch springing back.
    return Burst(hertz, 2.5f, 0.005f, seed)
        .Mix(Thump(hertz / 5, 0.006f), 0.55f)
        .Mix(Burst(hertz * 1.6f, 3, 0.003f, seed + 1), 0.35f, 0.028f);
}

AudioClipRef Click(const char* name, float hertz, float loudness) {
    return OneShot(name, 0.18f, loudness, [hertz](float seconds, std::uint64_t seed) {
        return Tick(hertz, seed).Resize(seconds).Reverb(0.15f, 0.25f);
    });
}

/// A click followed by notes, `gap` seconds apart.
AudioClipRef Phrase(const char* name, std::vector<int> notes, float gap, float loudness) {
    // A note lasts nine gaps, and the last one starts after n - 1 of them. It fits while `gap` is
    // at most 0.125 s: four notes at 0.12 end at 1.44 s of 1.45.
    const float length = 0.25f + gap * (static_cast<float>(notes.size()) + 6);
    // The function owns the notes, because it may run after the parameter is gone.
    return OneShot(name, length, loudness, [notes = std::move(notes), gap](float seconds, std::uint64_t seed) {
        Wave phrase = Tick(1700, seed).Gain(0.6f).Resize(seconds);
        float start = 0;
        for (const int note : notes) {
            // std::exchange returns the old start and moves it on for the next note, so the first
            // note falls at 0.
            phrase.Mix(Mallet(note, gap * 0.9f), 0.6f, std::exchange(start, start + gap));
        }
        return phrase.Reverb(seconds * 0.7f, 0.5f);
    });
}

/// Equipment that is picked up: cloth, then metal.
AudioClipRef Rustle(const char* name, float metalHertz, float metalGain) {
    // The metal and the dull blow fall together at 0.11 s, halfway through the cloth.
    return OneShot(name, 0.42f, -29, [=](float, std::uint64_t seed) {
        return Swish(0.22f, {{0, 800}, {0.2f, 1900}}, seed)
            .Mix(Clink(metalHertz, 0.02f, seed), metalGain, 0.11f)
            .Mix(Blow(110, 0.016f, seed + 1), 0.6f, 0.11f);
    });
}

Wave Coins(float seconds, std::uint64_t seed) {
    Wave coins = Mallet(12, 0.1f).Mix(Mallet(19, 0.12f), 1, 0.1f).Resize(seconds);
    for (const int coin : {0, 1, 2, 3}) {
        const auto order = static_cast<float>(coin);
        // Each coin is higher, quieter and 55 ms later than the one before.
        coins.Mix(Clink(3100 + 370 * order, 0.05f, seed + coin), 0.6f - 0.1f * order, 0.055f * order);
    }
    return coins.Reverb(0.6f, 0.4f);
}

using Chord = std::array<int, 4>;

/// A distant string section: detuned saw waves under a filter that opens and closes.
Wave Pad(const Chord& chord, float seconds) {
    Wave pad(seconds);
    for (const int note : chord) {
        for (const float detune : {0.9965f, 1.f, 1.004f}) {
            // A third for each of the three waves, so that a note keeps roughly the weight of a
            // single one. The small differences in pitch make it shimmer.
            pad.Mix(Wave::Tone(seconds, Hertz(note) * detune, Oscillator::Saw), 0.33f);
        }
    }
    pad.LowPass({{0, 260}, {seconds * 0.45f, 880}, {seconds, 240}});
    return pad.Envelope(Curve::Smooth({{0, 0}, {seconds * 0.3f, 1}, {seconds * 0.62f, 0.85f}, {seconds, 0}}));
}

constexpr float BeatSeconds = 0.9f;
constexpr int BeatsInBar = 8;
// Must lie outside the notes in use, the lowest of which is -28.
constexpr int Rest = -99;

struct Bar {
    Chord chord;
    std::array<int, BeatsInBar> tune;
};

// Notes are counted as in Hertz. The first chord, -24, -12, -5 and 3, is D, D, A and F.
constexpr std::array<Bar, 6> Score{{
    {{-24, -12, -5, 3}, {Rest, Rest, 7, Rest, 3, Rest, 0, Rest}},
    {{-28, -9, -4, 0}, {Rest, Rest, 3, Rest, 5, 7, Rest, Rest}},
    {{-21, -9, -5, -2}, {10, Rest, Rest, 7, Rest, Rest, 3, Rest}},
    {{-26, -10, -7, -2}, {5, Rest, Rest, Rest, 2, Rest, -2, Rest}},
    {{-19, -12, -7, -4}, {Rest, Rest, 8, Rest, 7, 5, Rest, 0}},
    {{-17, -10, -5, -2}, {2, Rest, Rest, Rest, Rest, Rest, Rest, Rest}},
}};
constexpr float BarSeconds = BeatSeconds * BeatsInBar;
// Six bars of 7.2 s make 43.2 s.
constexpr float MusicSeconds = BarSeconds * Score.size();

Wave Music() {
    // Room for what sounds beyond the last bar. Its pad starts at 36 s and lasts 10.44 s, so it
    // ends 3.24 s after the music's length, and the reverb follows.
    constexpr float RingOut = 8;  // s
    const Wave drum = Thump(52, 0.11f).Mix(Burst(160, 1, 0.04f, 1), 0.3f);
    Wave bed(MusicSeconds + RingOut);
    Wave tune(MusicSeconds + RingOut);
    float start = 0;
    for (const Bar& bar : Score) {
        // The pad is longer than its bar, so it fades out beneath the next chord. The pad and the
        // drum must be mixed before the loop over the tune, which moves `start` on.
        bed.Mix(Pad(bar.chord, BarSeconds * 1.45f), 0.2f, start);
        bed.Mix(drum, 0.4f, start)
            .Mix(drum, 0.18f, start + BeatSeconds * 3.5f)
            .Mix(drum, 0.28f, start + BeatSeconds * 4);
        for (const int note : bar.tune) {
            if (note != Rest) {
                tune.Mix(Mallet(note, 0.4f), 0.16f, start);
            }
            // Rests advance the time too. After eight beats `start` is at the next bar.
            start += BeatSeconds;
        }
    }
    // Only the tune has an echo, which is why it is kept apart until here. WrapLoop must come
    // after the echo and the reverb, so that their tails are part of what it closes into a loop.
    return bed.Mix(tune.Echo(BeatSeconds * 0.75f, 0.42f)).Reverb(3.5f, 0.7f).WrapLoop(MusicSeconds).Level(-24);
}

}  // namespace

AudioClipRef MenuMusic() {
    // The music is costly to render, so it is kept under its name for later calls.
    return Cached<AudioClip>(
        "music/menu", [] { return std::make_shared<AudioClip>("music/menu", MusicSeconds, Music, Fidelity::Half); });
}

Variants Interface() {
    // Rising notes stand for success and falling ones for refusal. Logging out plays the notes of
    // logging in backwards.
    return {
        Phrase("ui/MainSelect", {7}, 0.045f, -29),
        Click("ui/SubSelect", 1900, -34),
        Click("ui/Back", 950, -34),
        Phrase("ui/Negative", {3, -2}, 0.04f, -29),
        Phrase("ui/Positive", {7, 12}, 0.04f, -28),
        Click("ui/Tab", 1450, -34),
        Click("ui/ChooseOption", 2500, -35),
        Phrase("ui/Login", {-12, -5, 0, 7}, 0.12f, -22),
        Phrase("ui/Logout", {7, 0, -5, -12}, 0.12f, -23),
        Phrase("ui/Insufficient", {3, 2}, 0.08f, -25),
        Click("ui/SubTab", 2150, -35),
        Phrase("ui/EventNegative", {6, 0, 0}, 0.075f, -24),
        Click("ui/SubTabParent", 1200, -34),
        Rustle("ui/SoldierItem", 2600, 0.25f),
        Rustle("ui/WeaponItem", 1700, 1.4f),
        Rustle("ui/VehicleItem", 420, 1.8f),
        OneShot("ui/Payment", 1, -23, Coins),
        Rustle("ui/EquipSoldierItem", 1250, 0.9f),
    };
}

}  // namespace Content::Sounds
