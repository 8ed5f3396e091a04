/*
 * Turns recipes, which are functions that make a wave from a length and a seed, into cached clips,
 * and offers the building blocks that recipes are made of. A clip gets a closure that runs the
 * recipe, brings the wave to its length, removes the lowest frequencies, shapes the end or the
 * seam and then sets the loudness, so creating a clip does not synthesise it yet. The name of a
 * clip is both its cache key and the source of its seed. The last function gathers clips of every
 * kind into one list without nulls or duplicates.
 */
#include "content/sounds/recipe.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/core/cache.h"
#include "engine/core/random.h"

namespace Content::Sounds {
namespace {

/// After this many half-lives a sound is 60 dB down.
constexpr float HalfLivesHeard = 10;
/// Lower frequencies are removed, because speakers cannot play them.
constexpr float LowestHertz = 25;

// Each letter is added to the hash of those before it, so their order counts too. Equal names give
// equal seeds, which makes a clip sound the same in every run. Renaming a clip therefore changes
// its noise.
std::uint64_t SeedOf(std::string_view name) {
    std::uint64_t seed = 0;
    for (const char letter : name) {
        seed = Random(seed + letter).Bits();
    }
    return seed;
}

std::shared_ptr<AudioClip> NewClip(const std::string& name, float seconds, float loudness, const Recipe& recipe,
                                   Fidelity fidelity) {
    // Captures copies, because the clip keeps this closure after the caller's references are gone.
    const auto finished = [=] {
        // Level comes last, since the filter and the fade both change the loudness. The fade takes
        // a fifth of the length: a clip of 0.45 s fades during its last 0.09 s.
        return recipe(seconds, SeedOf(name)).Resize(seconds).HighPass(LowestHertz).FadeOut(seconds / 5).Level(loudness);
    };
    return std::make_shared<AudioClip>(name, seconds, finished, fidelity);
}

std::shared_ptr<AudioClip> NewLoop(const std::string& name, float seconds, float loudness, const Recipe& recipe,
                                   Fidelity fidelity) {
    // A quarter more, but at most 2 s: 1.5 s becomes 1.875 s, while loops of 8 s or longer get
    // exactly 2 s. The recipe must fill this surplus too, or the cross-fade would blend silence
    // into the beginning.
    const float withOverlap = seconds + std::min(seconds / 4, 2.f);
    const auto finished = [=] {
        return recipe(withOverlap, SeedOf(name))
            .Resize(withOverlap)
            .HighPass(LowestHertz)
            .CrossFadeLoop(seconds)
            .Level(loudness);
    };
    return std::make_shared<AudioClip>(name, seconds, finished, fidelity);
}

}  // namespace

AudioClipRef OneShot(const std::string& name, float seconds, float loudness, const Recipe& recipe, Fidelity fidelity) {
    return Cached<AudioClip>(name, [&] { return NewClip(name, seconds, loudness, recipe, fidelity); });
}

AudioClipRef Repeated(const std::string& name, float seconds, float loudness, const Recipe& recipe, Fidelity fidelity) {
    constexpr int Count = 3;
    return Cached<AudioClip>(name, [&] {
        const std::shared_ptr<AudioClip> clip = NewClip(name, seconds, loudness, recipe, fidelity);
        // The clip itself is the first take. The others get names such as "gun/carbine/fire/1",
        // and through them other seeds. They bypass the cache and are reached through the first
        // clip.
        for (int take = 1; take < Count; ++take) {
            clip->otherTakes.push_back(NewClip(fmt::format("{}/{}", name, take), seconds, loudness, recipe, fidelity));
        }
        return clip;
    });
}

Variants Takes(const std::string& name, int count, float seconds, float loudness, const Recipe& recipe) {
    Variants takes;
    for (int take = 0; take < count; ++take) {
        // Each take has its own cache entry and, through the number in its name, its own seed.
        // Unlike in Repeated, the numbers start at 0.
        takes.push_back(OneShot(fmt::format("{}/{}", name, take), seconds, loudness, recipe));
    }
    return takes;
}

AudioClipRef Loop(const std::string& name, float seconds, float loudness, const Recipe& recipe) {
    return Cached<AudioClip>(name, [&] { return NewLoop(name, seconds, loudness, recipe, Fidelity::Full); });
}

AudioClipRef Surroundings(const std::string& name, float seconds, float loudness, const Recipe& recipe,
                          Fidelity fidelity) {
    return Cached<AudioClip>(name, [&] {
        const std::shared_ptr<AudioClip> clip = NewLoop(name, seconds, loudness, recipe, fidelity);
        clip->surrounds = true;
        return clip;
    });
}

AudioClipRef Cycle(const std::string& name, float seconds, float loudness, const Recipe& recipe) {
    constexpr float FilterTail = 0.2f;  // how long the filter rings on (s)
    const auto finished = [=] {
        Wave wave = recipe(seconds, SeedOf(name));
        // The extra time lets the filter ring out, and WrapLoop then folds everything after
        // `seconds` back onto the beginning. A wave of 2 s in a loop of 1.8 s is extended to 2.2
        // s, so 0.4 s is folded back. A wave that is too short is padded to the full loop.
        return wave.Resize(std::max(wave.Seconds(), seconds) + FilterTail)
            .HighPass(LowestHertz)
            .WrapLoop(seconds)
            .Level(loudness);
    };
    return Cached<AudioClip>(name, [&] { return std::make_shared<AudioClip>(name, seconds, finished); });
}

Wave SteadyNoise(float seconds, float center, float resonance, std::uint64_t seed) {
    // Makes a quarter more noise than is asked for, 2.5 s for 2 s, as material for the cross-fade.
    // The filter has to run before the fade: it starts from silence, so running it afterwards
    // would bring back a seam.
    return Wave::Noise(seconds * 1.25f, seed).BandPass(center, resonance).CrossFadeLoop(seconds).Normalize();
}

Wave Burst(const Sweep& center, float resonance, float halfLife, std::uint64_t seed, float attack) {
    // The length follows from the decay: a half-life of 0.02 s with the default attack gives
    // 0.2005 s.
    return Wave::Noise(attack + halfLife * HalfLivesHeard, seed)
        .BandPass(center, resonance)
        .Decay(halfLife, attack)
        .Normalize();
}

Wave Thump(float hertz, float halfLife) {
    // For 100 Hz and a half-life of 0.02 s, the pitch falls from 220 Hz to 100 Hz at 0.01 s and to
    // 60 Hz at 0.08 s, while the whole tone lasts 0.2 s.
    const Sweep pitch{{0, hertz * 2.2f}, {halfLife * 0.5f, hertz}, {halfLife * 4, hertz * 0.6f}};
    return Wave::Tone(halfLife * HalfLivesHeard, pitch).Decay(halfLife, 0.001f).Normalize();
}

Wave Blow(float hertz, float halfLife, std::uint64_t seed) {
    // The noise stays above the tone: for 100 Hz it sinks from 400 Hz over 220 Hz to 120 Hz. The
    // tone also fades sooner, with 0.6 of the half-life.
    const Sweep sinking{{0, hertz * 4}, {halfLife, hertz * 2.2f}, {halfLife * 5, hertz * 1.2f}};
    return Burst(sinking, 0.7f, halfLife, seed, 0.001f).Mix(Thump(hertz, halfLife * 0.6f), 0.3f).Normalize();
}

Wave Clink(float hertz, float halfLife, std::uint64_t seed) {
    Random random(seed);
    Wave clink = Burst(hertz * 1.5f, 0.8f, 0.002f, seed);
    // Higher overtones are quieter and fade faster: 2.14 has a gain of 0.21 and less than half of
    // the half-life.
    for (const float overtone : {1.f, 1.59f, 2.14f, 2.92f, 3.76f}) {
        // The seed detunes each overtone by up to 4 %, so clinks with different seeds also differ
        // in pitch. The limit matters for high notes: 4290 Hz times 3.76 is already 16130 Hz.
        const float pitch = std::min(hertz * overtone * random.Float(0.96f, 1.04f), 16'000.f);
        clink.Mix(Wave::Tone(halfLife * HalfLivesHeard, pitch).Decay(halfLife / overtone), 0.45f / overtone);
    }
    return clink.Normalize();
}

// The swell peaks after 35 % of the time, so a swish of 0.4 s is loudest at 0.14 s.
Wave Swish(float seconds, const Sweep& center, std::uint64_t seed) {
    return Wave::Noise(seconds, seed)
        .BandPass(center, 1.1f)
        .Flutter(45, 0.55f, seed)
        .Envelope(Curve::Smooth({{0, 0}, {seconds * 0.35f, 1}, {seconds, 0}}))
        .Normalize();
}

Wave Grit(float hertz, float grainsPerSecond, float halfLife, std::uint64_t seed) {
    return Wave::Crackle(halfLife * HalfLivesHeard, grainsPerSecond, seed)
        .BandPass(hertz, 0.9f)
        .Decay(halfLife, 0.006f)
        .Normalize();
}

Variants All() {
    Variants all = Interface();
    const auto add = [&all](const Variants& clips) { all.insert(all.end(), clips.begin(), clips.end()); };
    add({MenuMusic(), DayLoop(), NightLoop(), RainLoop(), StormLoop(), WindLoop()});
    add({RocketLaunch(), RocketLaunchDistant(), RocketFlightLoop(), Explosion(), ExplosionDistant()});
    add({Tired(), NightVision(), HitMarker(), Door()});
    add(Pain());
    for (int index = 0; index < static_cast<int>(Gun::Count); ++index) {
        const GunSounds gun = OfGun(static_cast<Gun>(index));
        // For the enemies' guns, all but `fire` and `distant` are null here. The nulls are removed
        // further down.
        add({gun.fire, gun.silenced, gun.distant, gun.reload, gun.equip, gun.aim, gun.stopAiming, gun.empty});
    }
    using enum Surface;
    for (const Surface ground : {Dirt, Grass, Gravel, Concrete, Wood, Metal}) {
        add(Footsteps(ground));
    }
    for (const Surface target : {Dirt, Concrete, Wood, Metal, Flesh}) {
        add(BulletImpacts(target));
    }
    for (int index = 0; index < static_cast<int>(Motor::Count); ++index) {
        const EngineSounds motor = OfMotor(static_cast<Motor>(index));
        add({motor.engineStart, motor.engineStop, motor.turboDump, motor.brake, motor.damaged, motor.horn});
        add({motor.engine, motor.engineIdle, motor.engineRunning, motor.turbo, motor.transmission});
    }
    const VehicleSounds vehicle = OfVehicles();
    add({vehicle.skid, vehicle.offroadSkid, vehicle.offroad, vehicle.water, vehicle.bump, vehicle.hardImpact});
    add({vehicle.softImpact, vehicle.hardDrag, vehicle.softDrag, vehicle.scratch, vehicle.wind, vehicle.interior});
    add({vehicle.interiorAmbiance, vehicle.warning, vehicle.lightButton, vehicle.handbrake, vehicle.door});
    add({vehicle.engineFire, vehicle.repair});
    add(vehicle.gear);
    const HelicopterSounds helicopter = OfHelicopters();
    add({helicopter.startup, helicopter.shutdown, helicopter.rotor, helicopter.rotorDistant, helicopter.turbine});
    add({helicopter.mainRotorCrash, helicopter.alarm, helicopter.interior, helicopter.barrelSpin});
    add({helicopter.launch1P});
    for (int index = 0; index < static_cast<int>(TurretGun::Count); ++index) {
        const TurretSounds turret = OfTurret(static_cast<TurretGun>(index));
        add({turret.fire1P, turret.fire3P, turret.fireDistant, turret.zoom, turret.heat});
        add({turret.reload, turret.cannon, turret.cannonOutside});
    }
    // Has to happen before the loop and the sort, because both look into each clip. Turrets other
    // than the main gun also leave nulls, for `reload`, `cannon` and `cannonOutside`.
    std::erase(all, nullptr);
    // `add` makes the list grow, so the count is read once and the takes that are appended are not
    // visited. An index stays valid when the vector moves its storage; an iterator would not.
    for (std::size_t index = 0, count = all.size(); index < count; ++index) {
        const Variants others = all[index]->otherTakes;
        add(others);
    }
    // Removes duplicates, because vehicles share some of their sounds.
    std::ranges::sort(all, {}, &AudioClip::Name);
    // Only equal neighbours are dropped, which is why the list is sorted first. For example,
    // "turret/zoom" comes from each of the five turret guns and stands five times in a row until
    // now.
    const auto [first, last] = std::ranges::unique(all);
    all.erase(first, last);
    return all;
}

}  // namespace Content::Sounds
