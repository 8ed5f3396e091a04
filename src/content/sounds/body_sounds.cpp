/*
 * Synthesizes the sounds of a soldier's body and gear, and of what he touches: steps, bullet
 * impacts, voice, breath, switches and doors. The public functions pass a name, a length, a
 * loudness and a generator to Takes or OneShot. A generator layers short noises and tones into a
 * Wave, and draws its variation from the seed, so a seed stands for one particular take. Steps,
 * impacts and the door share Contact, which gives a surface the same character wherever it is
 * struck.
 */
#include <array>

#include <fmt/format.h>

#include "content/sounds/recipe.h"
#include "engine/core/random.h"

namespace Content::Sounds {
namespace {

// Indexed by the value of Surface, so the order must follow the enum. A name left out at the end
// would be a null pointer when the sound's name is formatted.
constexpr std::array<const char*, static_cast<int>(Surface::Count)> SurfaceNames{"dirt", "grass", "gravel", "concrete",
                                                                                 "wood", "metal", "flesh"};

/// Something striking the surface. `tuning` is near 1 for a boot and higher for a bullet.
Wave Contact(Surface surface, float tuning, std::uint64_t seed) {
    // Most surfaces are a burst for the body of the sound and a second layer for its texture, such
    // as loose grains. `tuning` scales the frequencies, not the lengths.
    switch (surface) {
        case Surface::Dirt:
            return Burst(420 * tuning, 0.7f, 0.016f, seed, 0.003f).Mix(Grit(1900 * tuning, 2200, 0.024f, seed), 0.45f);
        case Surface::Grass:
            return Swish(0.15f, 3200 * tuning, seed)
                .Gain(0.45f)
                .Mix(Burst(260 * tuning, 0.8f, 0.018f, seed, 0.005f), 0.75f);
        case Surface::Gravel:
            return Grit(2500 * tuning, 2800, 0.034f, seed).Mix(Burst(520 * tuning, 0.8f, 0.014f, seed, 0.003f), 0.55f);
        case Surface::Concrete:
            return Burst(1150 * tuning, 1.1f, 0.007f, seed).Mix(Grit(4200 * tuning, 1400, 0.016f, seed), 0.25f);
        case Surface::Wood:
            return Burst(210 * tuning, 5, 0.02f, seed)
                .Mix(Burst(640 * tuning, 4, 0.012f, seed + 1), 0.8f)
                .Mix(Burst(1800 * tuning, 1.5f, 0.005f, seed + 2), 0.6f);
        case Surface::Metal:
            // The ring rises with the square of the tuning: a boot at 1 gives 390 Hz, a bullet at
            // 2 gives 1560 Hz. The burst below it rises only in proportion.
            return Clink(390 * tuning * tuning, 0.05f, seed).Mix(Burst(240 * tuning, 3, 0.02f, seed), 0.6f);
        default:
            // Flesh ends up here. Only the start of the falling burst follows the tuning; its end
            // at 180 and the blow at 95 stay low even for a bullet.
            return Burst({{0, 700 * tuning}, {0.05f, 180}}, 1.2f, 0.014f, seed).Mix(Blow(95, 0.016f, seed + 1), 0.7f);
    }
}

/// Heel, then toe, with the soldier's weight and the rustle of his kit.
Wave Step(Surface surface, float /*seconds*/, std::uint64_t seed) {
    // The length is not needed, since the layers decide how long a step lasts. Contact uses the
    // seeds up to seed + 2, so the other layers take later ones and do not repeat its noise.
    Random random(seed);
    const float tuning = random.Float(0.88f, 1.12f);
    Wave step = Contact(surface, tuning, seed).Mix(Blow(85 * tuning, 0.014f, seed + 5), 0.9f);
    // The toe lands 45 to 75 ms after the heel, at half the strength and a fifth higher in
    // frequency.
    step.Mix(Contact(surface, tuning * 1.2f, seed + 7), 0.5f, random.Float(0.045f, 0.075f));
    return step.Mix(Swish(0.2f, 1300, seed + 3), 0.07f, 0.03f);
}

Wave Impact(Surface surface, float /*seconds*/, std::uint64_t seed) {
    Random random(seed);
    Wave impact = Contact(surface, random.Float(1.5f, 2), seed)
                      .Mix(Burst(3000, 0.5f, 0.003f, seed + 1), 0.8f)
                      .Mix(Blow(120, 0.012f, seed + 5), 0.5f);
    const bool hard = surface == Surface::Concrete || surface == Surface::Metal;
    // The chance is drawn only for hard surfaces, and about half of their takes get a ricochet.
    // Its whine sinks to 45 percent, for example from 4000 to 1800 Hz.
    if (hard && random.Chance(0.5f)) {
        const float whine = random.Float(3200, 4600);
        impact.Mix(Burst({{0, whine}, {0.35f, whine * 0.45f}}, 28, 0.07f, seed + 2, 0.01f), 0.3f);
    }
    // Debris trickles down after the hit, except from flesh and metal, which do not crumble.
    if (surface != Surface::Flesh && surface != Surface::Metal) {
        impact.Mix(Grit(3000, 260, 0.07f, seed + 3), 0.2f, 0.05f);
    }
    return impact;
}

/// Turns a buzz or a breath into an open vowel, which is brighter if `mouth` is above 1.
Wave Vowel(const Wave& source, float mouth) {
    // BandPass changes the wave it is called on, so each band starts from a fresh copy of the
    // source. `mouth` moves the lower two bands only: at 1.45 they lie near 899 and 1639 Hz, while
    // the third stays at 2500.
    Wave vowel = Wave(source).BandPass(620 * mouth, 5);
    return vowel.Mix(Wave(source).BandPass(1130 * mouth, 7), 0.6f)
        .Mix(Wave(source).BandPass(2500, 9), 0.25f)
        .Normalize();
}

Wave Grunt(float seconds, std::uint64_t seed) {
    Random random(seed);
    const float pitch = random.Float(105, 140);
    // The voice stops after 50 to 70 percent of the time, and the breath goes on to the end. The
    // pitch curve has a key at 0.04 s before this one, so `seconds` must be above 0.08 to keep the
    // keys in order.
    const float voiced = seconds * random.Float(0.5f, 0.7f);
    Wave throat = Wave::Tone(seconds, Curve::Smooth({{0, pitch}, {0.04f, pitch * 1.3f}, {voiced, pitch * 0.72f}}),
                             Oscillator::Saw);
    throat.Flutter(90, 0.55f, seed).Envelope({{0, 0}, {0.015f, 1}, {voiced * 0.5f, 0.7f}, {voiced, 0}});
    throat.Mix(Wave::Noise(seconds, seed).Envelope({{0, 0}, {0.01f, 0.6f}, {voiced, 0.35f}, {seconds, 0}}));
    return Vowel(throat, random.Float(0.85f, 1.1f)).Drive(1.6f);
}

Wave Panting(float seconds, std::uint64_t seed) {
    constexpr int Breaths = 3;
    // With 2.7 s a period lasts 0.9 s. The first breath takes 0.45 s; the brighter, quieter one
    // starts at 0.495 s and ends at 0.837 s, before the next period.
    const float period = seconds / Breaths;
    Wave panting(seconds);
    for (int breath = 0; breath < Breaths; ++breath) {
        const float start = period * static_cast<float>(breath);
        // The breaths calm down: 1, 0.85, then 0.7.
        const float effort = 1 - 0.15f * static_cast<float>(breath);
        panting.Mix(Vowel(Swish(period * 0.5f, 1100, seed + breath), 1), effort, start);
        panting.Mix(Vowel(Swish(period * 0.38f, 2200, seed + breath + 9), 1.45f), effort * 0.45f,
                    start + period * 0.55f);
    }
    return panting;
}

}  // namespace

Variants Footsteps(Surface surface) {
    // Binding the surface leaves a function of length and seed, which is the form the other
    // generators have too.
    return Takes(fmt::format("step/{}", SurfaceNames[static_cast<int>(surface)]), 5, 0.34f, -32,
                 std::bind_front(Step, surface));
}

Variants BulletImpacts(Surface surface) {
    return Takes(fmt::format("impact/{}", SurfaceNames[static_cast<int>(surface)]), 4, 0.5f, -27,
                 std::bind_front(Impact, surface));
}

Variants Pain() {
    return Takes("body/pain", 5, 0.42f, -21, Grunt);
}

AudioClipRef Tired() {
    return OneShot("body/tired", 2.7f, -25, Panting);
}

/// A switch clicks, and a picture tube charges with a rising whine and a hiss.
AudioClipRef NightVision() {
    return OneShot("gear/night_vision", 1.1f, -30, [](float seconds, std::uint64_t seed) {
        const Sweep charging = Curve::Smooth({{0, 1500}, {0.35f, 5200}, {seconds, 7400}});
        const Sweep humming = Curve::Smooth({{0, 420}, {0.35f, 1180}, {seconds, 1240}});
        Wave tube = Wave::Tone(seconds, charging).Mix(Wave::Tone(seconds, humming, Oscillator::Triangle), 0.9f);
        // The hiss is filtered along the same sweep as the whine, so the two rise together.
        tube.Mix(Wave::Noise(seconds, seed).BandPass(charging, 0.8f).Normalize(), 4);
        return Clink(1900, 0.008f, seed)
            .Mix(Thump(150, 0.012f), 0.5f)
            .Mix(tube.Flutter(30, 0.4f, seed).Decay(0.2f, 0.1f).Normalize(), 0.3f, 0.03f);
    });
}

/// Two bright ticks. They come just after the shot's own crack, which would drown them.
AudioClipRef HitMarker() {
    return OneShot("gear/hit_marker", 0.2f, -25.5f, [](float, std::uint64_t seed) {
        // Rendered once and mixed in twice, so both ticks are alike but for their strength. They
        // are 35 ms apart.
        const Wave tick = Clink(4300, 0.006f, seed).Mix(Burst(6200, 2, 0.005f, seed + 1), 0.7f);
        return Wave().Mix(tick, 1, 0.06f).Mix(tick, 0.7f, 0.095f);
    });
}

AudioClipRef Door() {
    return OneShot("world/door", 0.8f, -29, [](float, std::uint64_t seed) {
        // The tone itself is only 38 to 70 Hz. The filter around 820 Hz lets its overtones
        // through, and their slow pulses make the creak.
        Wave hinge = Wave::Tone(0.5f, {{0, 38}, {0.25f, 70}, {0.5f, 45}}, Oscillator::Saw).BandPass(820, 7);
        hinge.Envelope({{0, 0}, {0.15f, 1}, {0.5f, 0}}).Normalize();
        return Clink(1100, 0.015f, seed).Mix(Contact(Surface::Wood, 0.8f, seed), 0.6f).Mix(hinge, 0.3f, 0.1f);
    });
}

}  // namespace Content::Sounds
