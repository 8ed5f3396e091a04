/*
 * Synthesizes a helicopter's loops, its transitions between rest and flight, and its accidents and
 * weapons. Beat lays down the blades one by one and serves both the steady Rotor and Spinning,
 * from which Startup and Shutdown are made. Cockpit filters Rotor and Turbine again for the
 * pilot's ears. The loops need frequencies and beats that fit a whole number of times into their
 * length, and the transitions begin or end at the same speeds as the loops.
 */
#include <cmath>

#include "content/sounds/recipe.h"
#include "engine/core/random.h"

namespace Content::Sounds {
namespace {

// At 16 beats a second the rotor turns four times a second, so a loop of two seconds holds 32
// beats, or eight turns.
constexpr int Blades = 4;
constexpr float BladesPerSecond = 16;  // at idle
// A whole number, so that a loop of one second ends in the phase in which it began.
constexpr float TurbineHertz = 1460;

/// Adds the beat of the rotor blades. Each blade sounds slightly different.
void Beat(Wave& wave, float seconds, const Sweep& perSecond, const Curve& level, std::uint64_t seed) {
    std::vector<Wave> beats;
    for (int blade = 0; blade < Blades; ++blade) {
        // The four blades are tuned to 0.94, 0.98, 1.02 and 1.06.
        const float tuning = 0.94f + 0.04f * static_cast<float>(blade);
        beats.push_back(Thump(62 * tuning, 0.012f).Gain(0.55f));
        beats.back().Mix(Burst(240 * tuning, 0.8f, 0.016f, seed + blade + 20, 0.006f), 0.8f);
        beats.back().Mix(Burst({{0, 1300 * tuning}, {0.05f, 420}}, 0.6f, 0.013f, seed + blade, 0.008f), 1);
    }
    int count = 0;
    // Stops half a beat early, so that rounding cannot add the beat that belongs to the next pass.
    // At 16 beats over 2 s the last one falls at 1.9375 s. The rate must stay above zero, because
    // its inverse is the step.
    for (float time = 0; time < seconds - 0.5f / perSecond.At(seconds); time += 1 / perSecond.At(time)) {
        wave.Mix(beats[count++ % Blades], level.Evaluate(time), time);
    }
}

Wave Rotor(float seconds, std::uint64_t seed) {
    Wave rotor(seconds);
    Beat(rotor, seconds, BladesPerSecond, {{0, 1}}, seed);
    // The noise is added after Drive, so it stays an even background and is not distorted with the
    // beats.
    return rotor.Normalize().Drive(1.6f).Mix(SteadyNoise(seconds, 520, 0.5f, seed + 9), 0.14f);
}

/// A turbine whose whine rises or falls through `hertz`. The rotor blades follow it more slowly.
Wave Spinning(float seconds, const Curve& hertz, const Curve& beats, const Curve& level, std::uint64_t seed) {
    // Samples the turbine's curve every 0.05 s and multiplies it by a factor. The overtones and
    // the noise thus keep their ratio to the main tone while it rises or falls.
    const auto times = [&](float factor) {
        std::vector<Curve::Key> keys;
        for (float time = 0; time <= seconds; time += 0.05f) {
            keys.push_back({time, hertz.Evaluate(time) * factor});
        }
        return Sweep(Curve(std::move(keys)));
    };
    Wave turbine = Wave::Tone(seconds, times(1), Oscillator::Triangle);
    turbine.Mix(Wave::Tone(seconds, times(1.51f)), 0.4f).Mix(Wave::Tone(seconds, times(2.98f)), 0.15f);
    turbine.Normalize().Mix(Wave::Noise(seconds, seed).BandPass(times(1.8f), 0.9f).Normalize(), 0.9f);
    Wave spinning = turbine.Envelope(level).Gain(0.4f);
    // The envelope has already been applied to the turbine, so the beats get the same level
    // separately.
    Beat(spinning, seconds, beats, level, seed + 1);
    return spinning;
}

// The turbine reaches its full speed after three quarters of the time, the rotor only at the end.
// Both end at the values of the loops, 1460 Hz and 16 beats, so a loop can follow without a jump
// in pitch.
Wave Startup(float seconds, std::uint64_t seed) {
    Wave startup =
        Spinning(seconds, Curve::Smooth({{0, 130}, {seconds * 0.75f, TurbineHertz}, {seconds, TurbineHertz}}),
                 {{0, 1.2f}, {seconds * 0.25f, 3}, {seconds, BladesPerSecond}},
                 {{0, 0.04f}, {seconds * 0.3f, 0.35f}, {seconds * 0.8f, 1}, {seconds, 1}}, seed);
    // Igniter ticks, from 0.25 s to 1.37 s, while the turbine is still quiet.
    for (int spark = 0; spark < 9; ++spark) {
        startup.Mix(Clink(3300, 0.006f, seed), 0.22f, 0.25f + 0.14f * static_cast<float>(spark));
    }
    return startup;
}

// Starts at the speeds of the loops and ends at 90 Hz and two beats a second.
Wave Shutdown(float seconds, std::uint64_t seed) {
    return Spinning(seconds, Curve::Smooth({{0, TurbineHertz}, {seconds * 0.5f, 420}, {seconds, 90}}),
                    {{0, BladesPerSecond}, {seconds * 0.5f, 7}, {seconds, 2}},
                    {{0, 1}, {seconds * 0.4f, 0.5f}, {seconds, 0.08f}}, seed);
}

Wave Turbine(float seconds, std::uint64_t seed) {
    Wave turbine = Wave::Tone(seconds, TurbineHertz, Oscillator::Triangle);
    // 1460 * 1.51 is 2204.6, which is rounded to 2205. A fraction of a cycle left over at the end
    // would click each time the loop repeats.
    turbine.Mix(Wave::Tone(seconds, std::round(TurbineHertz * 1.51f)), 0.4f);
    return turbine.Normalize(0.5f)
        .Mix(SteadyNoise(seconds, TurbineHertz * 1.8f, 0.8f, seed), 0.7f)
        .Mix(SteadyNoise(seconds, 340, 0.6f, seed + 1), 0.6f);
}

/// The sound in the cockpit: the beat of the blades, the gearbox above the pilot, and panels that vibrate.
Wave Cockpit(float seconds, std::uint64_t seed) {
    // The extra time lets the filters ring out beyond the loop's end.
    const float padded = seconds + 0.2f;
    Wave cockpit = Rotor(seconds, seed).Resize(padded).HighPass(90).LowPass(800).Normalize();
    // The three tones are whole numbers of hertz, so they close at the end of the loop.
    Wave gearbox =
        Wave::Tone(seconds, 588, Oscillator::Triangle).Mix(Wave::Tone(seconds, 883, Oscillator::Triangle), 0.6f);
    gearbox.Mix(Wave::Tone(seconds, 1177), 0.3f).Normalize().Mix(SteadyNoise(seconds, 880, 1.2f, seed + 3), 0.9f);
    cockpit.Mix(gearbox, 0.2f).Mix(SteadyNoise(seconds, 700, 0.6f, seed + 2), 0.6f);
    return cockpit.Mix(Turbine(seconds, seed + 1).Resize(padded).LowPass(2200), 0.2f);
}

/// An electric motor that turns six barrels.
Wave BarrelSpin(float seconds, std::uint64_t seed) {
    // 622 Hz is just off the octave of 310, so it beats against the overtone at 620 twice a
    // second, which also fits a loop of one second.
    Wave spin = Wave::Tone(seconds, 310, Oscillator::Saw).Mix(Wave::Tone(seconds, 622, Oscillator::Saw), 0.6f);
    spin.Resize(seconds + 0.2f).BandPass(1250, 0.8f).Normalize();
    return spin.Mix(SteadyNoise(seconds, 2900, 0.9f, seed), 0.5f);
}

Wave LaunchFromWithin(float seconds, std::uint64_t seed) {
    Wave launch =
        Burst({{0, 1500}, {0.5f, 260}}, 0.6f, 0.14f, seed, 0.006f).Mix(Blow(75, 0.06f, seed + 2), 0.9f).Drive(1.8f);
    launch.Mix(Clink(620, 0.02f, seed + 1), 0.25f);
    // The low-pass filter muffles the launch as the hull would. It comes after all layers, so the
    // clink is dulled as well.
    return launch.Resize(seconds).LowPass(1300).Reverb(0.4f, 0.3f);
}

/// Rotor blades that hit something, break and fly off one after the other.
Wave RotorCrash(float seconds, std::uint64_t seed) {
    Wave crash(seconds);
    float time = 0;
    for (const float strength : {1.f, 0.8f, 0.9f, 0.55f, 0.35f}) {
        Wave strike = Burst(1500, 0.4f, 0.03f, seed, 0.0003f).Mix(Blow(80, 0.05f, seed + 7), 1).Normalize().Drive(2.5f);
        strike.Mix(Clink(360 + 130 * strength, 0.08f, seed + 1), 0.5f);
        crash.Mix(strike, strength, time);
        // Advancing the seed here gives the next strike a noise of its own.
        crash.Mix(Swish(0.35f, {{0, 1500}, {0.3f, 400}}, ++seed), 0.35f * strength, time + 0.05f);
        // Weaker strikes are followed by longer pauses. The five fall at about 0, 0.13, 0.28, 0.42
        // and 0.60 s.
        time += 0.13f + 0.11f * (1 - strength);
    }
    return crash.Mix(Grit(2600, 140, 0.2f, seed), 0.25f, 0.5f).Reverb(1.2f, 0.3f);
}

/// An alarm of two notes that slide into each other, from a small loudspeaker.
Wave Alarm(float seconds, std::uint64_t seed) {
    const float half = seconds / 2;
    // The slide takes the last tenth of the first half: with 0.9 s, from 0.405 s to 0.45 s.
    const Sweep notes{{0, 780}, {half * 0.9f, 820}, {half, 590}, {seconds, 560}};
    Wave alarm = Wave::Tone(seconds, notes, Oscillator::Square).BandPass(1500, 1.2f);
    alarm.Mix(Wave::Noise(seconds, seed).BandPass(2500, 1), 0.03f);
    // The level is zero at the start, between the notes and at the end. This hides the change of
    // pitch and keeps the loop's seam from clicking.
    const Curve pulse = Curve::Smooth({{0, 0},
                                       {0.03f, 1},
                                       {half - 0.08f, 0.8f},
                                       {half, 0},
                                       {half + 0.03f, 1},
                                       {seconds - 0.08f, 0.8f},
                                       {seconds, 0}});
    // The wave is lengthened first, so that the reverb has room to fade.
    return alarm.Envelope(pulse).Resize(seconds + 0.3f).Reverb(0.25f, 0.3f);
}

}  // namespace

HelicopterSounds OfHelicopters() {
    constexpr float Turns = 2;  // length of the loops, in which the rotor turns a whole number of times (s)
    // The hard impact is taken from the ground vehicles, so a change there is heard here too.
    const VehicleSounds vehicle = OfVehicles();
    return {
        .startup = OneShot("helicopter/startup", 6, -21, Startup),
        .shutdown = OneShot("helicopter/shutdown", 5, -22, Shutdown),
        .rotor = Cycle("helicopter/rotor", Turns, -19, Rotor),
        .rotorDistant = Cycle("helicopter/rotor_distant", Turns, -20,
                              [](float seconds, std::uint64_t seed) {
                                  // Two filters in a row cut the high frequencies more steeply
                                  // than one, as distance does.
                                  return Rotor(seconds, seed).Resize(seconds + 0.2f).LowPass(700).LowPass(1100);
                              }),
        .turbine = Cycle("helicopter/tribune", 1, -24, Turbine),
        .mainRotorCrash = OneShot("helicopter/main_rotor_crash", 2.8f, -14, RotorCrash),
        .alarm = Cycle("helicopter/alarm", 0.9f, -20, Alarm),
        .hardImpact = vehicle.hardImpact,
        .interior = Cycle("helicopter/interior", Turns, -21, Cockpit),
        .barrelSpin = Cycle("helicopter/barrel_spin", 1, -24, BarrelSpin),
        .launch1P = OneShot("helicopter/launch_1p", 1.4f, -18, LaunchFromWithin),
        .launch3P = RocketLaunch(),
    };
}

}  // namespace Content::Sounds
