/*
 * Synthesises the sounds of a land vehicle apart from its running motor: tyres on the ground,
 * collisions, the cabin, levers, doors and repairs. The small functions are recipes or layers of
 * them, which mix noise, tones and clicks at chosen gains and times. OfVehicles hands the recipes
 * to Cycle, OneShot or Takes, each under its own name. Layers of noise count their seeds up from
 * the recipe's seed, so that they differ from each other. A recipe need not normalise its result,
 * because those functions set the loudness at the end.
 */
#include "content/sounds/recipe.h"
#include "engine/core/random.h"

namespace Content::Sounds {
namespace {

/// Repeats a sound at random times during a loop.
Wave Scatter(float seconds, float perSecond, std::uint64_t seed, const std::function<Wave(Random&)>& thing) {
    Random random(seed);
    Wave wave(seconds);
    // The gaps vary from 0.4 to 1.6 times the mean, so 26 per second gives gaps of 15 to 62 ms.
    // `perSecond` must be above 0, as it is a divisor. A sound that starts just before the end may
    // run past it; Cycle carries the rest over to the beginning.
    for (float time = random.Float(0, 1 / perSecond); time < seconds; time += random.Float(0.4f, 1.6f) / perSecond) {
        // The sound is made in a statement of its own, so that it draws its random numbers before
        // the gain is drawn. Both use the same generator, and C++ does not fix the order in which
        // arguments are evaluated.
        const Wave one = thing(random);
        wave.Mix(one, random.Float(0.3f, 1), time);
    }
    return wave.Normalize();
}

Wave Stones(float seconds, float hertz, float perSecond, std::uint64_t seed) {
    // For 2400 Hz the stones lie between 1440 and 4320 Hz. Each lasts 20 to 60 ms, which is ten
    // half-lives, so 120 per second merge into a rush while 7 per second are heard singly.
    return Scatter(seconds, perSecond, seed, [hertz](Random& random) {
        return Burst(hertz * random.Float(0.6f, 1.8f), 2, random.Float(0.002f, 0.006f), random.Bits());
    });
}

Wave Squeal(float seconds, std::uint64_t seed) {
    // Cycle does not cross-fade, so the noise must already repeat without a seam; plain
    // Wave::Noise would jump at the end of the loop. Three narrow bands give the notes, and a
    // broad one below them gives the body.
    Wave squeal = SteadyNoise(seconds, 940, 16, seed);
    squeal.Mix(SteadyNoise(seconds, 1390, 20, seed + 1), 0.6f).Mix(SteadyNoise(seconds, 1910, 12, seed + 2), 0.3f);
    return squeal.Mix(SteadyNoise(seconds, 420, 0.8f, seed + 3), 0.35f);
}

/// A collision. It is bright and short, because it is played at half speed or less.
Wave Crash(float, std::uint64_t seed) {
    // Drive depends on the level, so the peak is brought to 1 first. The clinks and the grit are
    // added afterwards and stay undistorted. The longest part, the second clink, ends at 0.03 +
    // 0.7 = 0.73 s, within the clip's 0.8 s.
    Wave crash = Burst(2600, 0.4f, 0.02f, seed).Mix(Blow(140, 0.045f, seed + 4), 1).Normalize().Drive(2.5f);
    crash.Mix(Clink(640, 0.05f, seed + 1), 0.5f).Mix(Clink(910, 0.07f, seed + 2), 0.35f, 0.03f);
    return crash.Mix(Grit(5200, 240, 0.06f, seed + 3), 0.3f, 0.05f);
}

Wave Thud(float, std::uint64_t seed) {
    // The grit would end at 0.52 s, just after the clip's 0.5 s, where the fade of OneShot has
    // already silenced it.
    Wave thud = Blow(150, 0.04f, seed + 2).Mix(Burst(700, 0.6f, 0.02f, seed), 0.7f);
    return thud.Mix(Grit(2800, 260, 0.05f, seed + 1), 0.3f, 0.02f);
}

/// Sheet metal that is dragged, with the notes of the panel coming and going.
Wave ScrapingMetal(float seconds, std::uint64_t seed) {
    Wave metal = SteadyNoise(seconds, 1600, 0.6f, seed);
    for (const float hertz : {1130.f, 1840.f, 2970.f, 4310.f}) {
        // Adding the frequency to the seed gives each note its own noise and keeps clear of `seed
        // + 1`, which the stones use.
        metal.Mix(SteadyNoise(seconds, hertz, 14, seed + static_cast<std::uint64_t>(hertz)), 0.5f);
    }
    return metal.Mix(Stones(seconds, 2400, 30, seed + 1), 0.5f);
}

Wave Scratch(float seconds, std::uint64_t seed) {
    // Plain noise is enough here, because a one-shot has no seam. The rise always takes 0.03 s, so
    // `seconds` must be longer than that.
    return Wave::Noise(seconds, seed)
        .BandPass({{0, 2100}, {seconds * 0.4f, 3300}, {seconds, 2500}}, 7)
        .Flutter(60, 0.8f, seed)
        .Envelope(Curve::Smooth({{0, 0}, {0.03f, 1}, {seconds, 0}}));
}

/// A part that snaps into another.
Wave Latch(float hertz, std::uint64_t seed) {
    // The peak is brought back to 1, so that callers can choose gains without knowing how the two
    // parts add up.
    return Clink(hertz, 0.009f, seed).Mix(Burst(hertz * 0.5f, 1.5f, 0.006f, seed + 1), 0.7f).Normalize();
}

Wave Ratchet(float seconds, std::uint64_t seed) {
    Wave ratchet(seconds);
    for (int tooth = 0; tooth < 6; ++tooth) {
        const auto order = static_cast<float>(tooth);
        // The teeth follow every 45 ms, each higher and louder than the last: from 1500 Hz and 0.5
        // at the start to 1850 Hz and 0.9 at 0.225 s. The thump at 0.24 s then marks the stop.
        ratchet.Mix(Latch(1500 + 70 * order, seed + tooth), 0.5f + 0.08f * order, 0.045f * order);
    }
    return ratchet.Mix(Thump(130, 0.012f), 0.4f, 0.24f);
}

Wave GearLever(float, std::uint64_t seed) {
    // The swish peaks at about 0.03 s, so the latch at 0.07 s and the thump at 0.075 s land while
    // it dies away.
    return Swish(0.09f, 1300, seed).Gain(0.25f).Mix(Latch(820, seed), 1, 0.07f).Mix(Thump(105, 0.014f), 0.6f, 0.075f);
}

/// The latch, the hinge, and the weight of the door as it falls shut.
Wave CarDoor(float seconds, std::uint64_t seed) {
    // The latch alone lasts only about 0.09 s, so the wave gets its full length before the later
    // parts are placed in it. The door falls shut at 0.55 s, and the second latch catches 0.02 s
    // later. The reverb comes last, so that all parts share one room.
    Wave door = Latch(1250, seed).Gain(0.5f).Resize(seconds);
    door.Mix(Swish(0.4f, {{0, 500}, {0.4f, 900}}, seed), 0.14f, 0.08f);
    door.Mix(Blow(90, 0.03f, seed + 3), 1, 0.55f).Mix(Burst(480, 0.6f, 0.014f, seed + 1), 0.7f, 0.55f);
    return door.Mix(Latch(900, seed + 2), 0.45f, 0.57f).Reverb(0.25f, 0.2f);
}

/// A ratchet spanner, a hammer, and an air gun that drives the last bolt home.
Wave Repair(float seconds, std::uint64_t seed) {
    Wave repair(seconds);
    // The times are laid out so that the tools do not cover each other: the ratchet at 0 and 0.42
    // s, the hammer at 1 and 1.27 s, and the air gun from 1.65 to 2.25 s, which leaves room for
    // the reverb within 2.6 s.
    for (const float start : {0.f, 0.42f}) {
        repair.Mix(Ratchet(0.3f, seed + 1), 0.45f, start);
    }
    for (const float start : {1.f, 1.27f}) {
        repair.Mix(Clink(760, 0.05f, seed + 2).Mix(Thump(140, 0.02f), 0.6f), 0.8f, start);
    }
    Wave airGun = Wave::Tone(0.6f, {{0, 240}, {0.5f, 330}}, Oscillator::Saw).BandPass(1500, 1);
    // Normalised after the flutter and before the fade, so that the gain of 0.45 below applies to
    // the full run of the motor. The fade covers the last 0.12 s of 0.6 s.
    airGun.Mix(Wave::Noise(0.6f, seed).BandPass(3800, 0.7f), 0.6f).Flutter(70, 0.7f, seed).Normalize().FadeOut(0.12f);
    return repair.Mix(airGun, 0.45f, 1.65f).Reverb(0.5f, 0.25f);
}

Wave Indicator(float seconds, std::uint64_t seed) {
    // The second click comes at exactly half of the loop, so the ticking stays even across the
    // seam: 0.36 s between clicks in a loop of 0.72 s.
    return Latch(2300, seed).Resize(seconds).Mix(Latch(1750, seed + 1), 0.8f, seconds / 2);
}

Wave Fire(float seconds, std::uint64_t seed) {
    Wave fire = SteadyNoise(seconds, 190, 0.5f, seed).Mix(SteadyNoise(seconds, 720, 0.6f, seed + 1), 0.4f);
    return fire.Mix(Stones(seconds, 2600, 22, seed + 2), 0.7f);
}

Wave Splashing(float seconds, std::uint64_t seed) {
    Wave water = SteadyNoise(seconds, 1100, 0.4f, seed).Mix(SteadyNoise(seconds, 3600, 0.6f, seed + 1), 0.4f);
    return water.Mix(Scatter(seconds, 26, seed + 2,
                             [](Random& random) {
                                 // Drawn once and kept, because the pitch rises from this value to
                                 // 1.7 times as much, for example from 1000 to 1700 Hz.
                                 const float hertz = random.Float(350, 1300);
                                 return Wave::Tone(0.07f, {{0, hertz}, {0.06f, hertz * 1.7f}}).Decay(0.014f, 0.006f);
                             }),
                     0.4f);
}

}  // namespace

// Every clip comes from the cache, so repeated calls share the same clips, and `explosion` is the
// one that Explosion returns elsewhere. The names also determine the seeds, so renaming a clip
// changes how it sounds.
VehicleSounds OfVehicles() {
    return {
        .skid = Cycle("vehicle/skid", 1.8f, -20, Squeal),
        .offroadSkid = Cycle("vehicle/offroad_skid", 1.9f, -21,
                             [](float seconds, std::uint64_t seed) {
                                 return SteadyNoise(seconds, 680, 0.5f, seed).Mix(Stones(seconds, 2300, 120, seed + 1));
                             }),
        .offroad =
            Cycle("vehicle/offroad", 2.3f, -25,
                  [](float seconds, std::uint64_t seed) {
                      return SteadyNoise(seconds, 130, 0.6f, seed).Mix(Stones(seconds, 1500, 55, seed + 1), 0.7f);
                  }),
        .water = Cycle("vehicle/water", 2.1f, -21, Splashing),
        .bump = OneShot("vehicle/bump", 0.45f, -24,
                        [](float, std::uint64_t seed) {
                            return Blow(75, 0.028f, seed + 1)
                                .Mix(Burst(260, 0.8f, 0.016f, seed), 0.5f)
                                .Mix(Clink(430, 0.02f, seed), 0.15f, 0.02f);
                        }),
        .hardImpact = OneShot("vehicle/hard_impact", 0.8f, -16, Crash),
        .softImpact = OneShot("vehicle/soft_impact", 0.5f, -21, Thud),
        .hardDrag = Cycle("vehicle/hard_drag", 1.7f, -20, ScrapingMetal),
        .softDrag =
            Cycle("vehicle/soft_drag", 2, -22,
                  [](float seconds, std::uint64_t seed) {
                      return SteadyNoise(seconds, 420, 0.5f, seed).Mix(Stones(seconds, 1900, 70, seed + 1), 0.6f);
                  }),
        .scratch = OneShot("vehicle/scratch", 0.45f, -23, Scratch),
        .wind =
            Cycle("vehicle/wind", 3.1f, -25,
                  [](float seconds, std::uint64_t seed) {
                      return SteadyNoise(seconds, 480, 0.6f, seed).Mix(SteadyNoise(seconds, 1500, 1, seed + 1), 0.25f);
                  }),
        .interior = Cycle("vehicle/interior", 2.9f, -25,
                          [](float seconds, std::uint64_t seed) {
                              return SteadyNoise(seconds, 150, 0.7f, seed).Mix(Stones(seconds, 900, 7, seed + 1), 0.2f);
                          }),
        .interiorAmbiance = Cycle("vehicle/interior_ambiance", 2, -31,
                                  [](float seconds, std::uint64_t seed) {
                                      // The tone fits the loop because 118 Hz times 2 s is 236
                                      // whole periods. If either number changes, the product must
                                      // remain whole, or the hum clicks at the seam.
                                      return SteadyNoise(seconds, 240, 2, seed)
                                          .Mix(Wave::Tone(seconds, 118, Oscillator::Triangle), 0.3f)
                                          .Mix(SteadyNoise(seconds, 2600, 0.7f, seed + 1), 0.15f);
                                  }),
        .warning = Cycle("vehicle/warning", 0.72f, -33, Indicator),
        .lightButton = OneShot(
            "vehicle/light_button", 0.15f, -33,
            [](float, std::uint64_t seed) { return Latch(2700, seed).Mix(Latch(2100, seed + 1), 0.5f, 0.03f); }),
        .handbrake = OneShot("vehicle/handbrake", 0.5f, -28, Ratchet),
        .gear = Takes("vehicle/gear", 3, 0.3f, -30, GearLever),
        .door = OneShot("vehicle/door", 1.1f, -25, CarDoor),
        .engineFire = Cycle("vehicle/engine_fire", 3.3f, -22, Fire),
        .explosion = Explosion(),
        .repair = OneShot("vehicle/repair", 2.6f, -25, Repair),
    };
}

}  // namespace Content::Sounds
