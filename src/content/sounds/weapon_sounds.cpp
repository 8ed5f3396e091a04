#include <array>

#include <fmt/format.h>

#include "content/sounds/recipe.h"
#include "engine/core/random.h"

namespace Content::Sounds {
namespace {

struct GunVoice {
    const char* name;
    float crack;   ///< the snap of the muzzle (Hz)
    float bark;    ///< the middle of the broad blast under it (Hz)
    float weight;  ///< 1 for a carbine; heavier guns ring longer
    float action;  ///< the moving parts (Hz)
    float cycle;   ///< when the bolt has closed again (s)
    float tail;    ///< how bright the echo is (Hz)
    float tailGain;
    float reload = 2.2f;  ///< as long as the animation (s)
};

constexpr std::array<GunVoice, static_cast<int>(Gun::Count)> Voices{{
    {"carbine", 3400, 760, 1.0f, 2300, 0.055f, 2000, 0.2f},
    {"wood_stock_rifle", 1700, 300, 1.2f, 1450, 0.08f, 1200, 0.18f},
    {"compact_smg", 3300, 1250, 0.62f, 3300, 0.045f, 3400, 0.12f, 1.9f},
    {"bullpup_smg", 5200, 430, 0.72f, 2900, 0.035f, 700, 0.3f, 1.9f},
    {"belt_fed_lmg", 2900, 560, 1.3f, 900, 0.065f, 2600, 0.26f, 3.1f},
    {"drum_lmg", 1900, 880, 1.22f, 1600, 0.05f, 500, 0.14f, 3.1f},
    {"marksman_rifle", 4200, 600, 1.7f, 2600, 0.1f, 4200, 0.3f, 2.4f},
    {"anti_materiel_rifle", 1600, 270, 2.5f, 900, 0.15f, 1300, 0.3f, 2.4f},
    {"enemy_rifle", 1100, 500, 1.1f, 1050, 0.07f, 650, 0.36f},
    {"enemy_carbine", 2300, 1050, 0.88f, 1700, 0.05f, 900, 0.12f},
}};

constexpr std::array<GunVoice, static_cast<int>(TurretGun::Count)> TurretVoices{{
    {"light_machine_gun", 2400, 560, 1.3f, 1350, 0.06f, 2000, 0.2f},
    {"heavy_machine_gun", 1700, 330, 2.1f, 950, 0.09f, 1500, 0.25f},
    {"light_cannon", 1200, 240, 3, 760, 0.13f, 1000, 0.3f},
    {"coaxial_machine_gun", 2000, 470, 1.25f, 1150, 0.06f, 1000, 0.16f},
    {"gatling", 1500, 400, 1.5f, 1700, 0.03f, 1400, 0.2f},
}};

/// A catch or a bolt that closes.
Wave Clack(float hertz, std::uint64_t seed) {
    return Clink(hertz, 0.011f, seed)
        .Mix(Burst(hertz * 0.4f, 1.5f, 0.009f, seed + 1), 0.8f)
        .Mix(Thump(170, 0.009f), 0.35f)
        .Normalize();
}

/// The echo from the hills: noise that gets darker as it fades.
Wave Tail(float seconds, float brightness, float halfLife, std::uint64_t seed) {
    return Wave::Noise(seconds, seed)
        .LowPass({{0, brightness}, {halfLife * 2, brightness * 0.5f}, {seconds, brightness * 0.2f}})
        .HighPass(110)
        .Flutter(14, 0.5f, seed)
        .Decay(halfLife, 0.025f)
        .Normalize();
}

/// The gas from the muzzle: broad noise that gets lower as it fades, and a dull push.
Wave MuzzleBlast(const GunVoice& gun, std::uint64_t seed) {
    const float weight = gun.weight;
    const float bark = gun.bark * Random(seed).Float(0.93f, 1.07f);  // Each cartridge sounds slightly different.
    Wave blast = Burst(gun.crack, 0.4f, 0.004f * weight, seed, 0.0001f);
    blast.Mix(Burst({{0, bark * 2.2f}, {0.03f * weight, bark}, {0.2f * weight, bark * 0.6f}}, 0.6f, 0.021f * weight,
                    seed + 1, 0.0003f),
              1);
    blast.Mix(Burst(bark * 0.42f, 0.7f, 0.019f * weight, seed + 2, 0.0005f), 0.5f);
    blast.Mix(Thump(40 + bark * 0.08f, 0.013f * weight), 0.3f);
    return blast.Normalize().Drive(2.6f);
}

Wave Shot(const GunVoice& gun, float seconds, std::uint64_t seed) {
    Wave shot = MuzzleBlast(gun, seed);
    // The echo from the ground comes so early that it is not heard by itself, but changes the sound of the shot.
    shot.Mix(Wave(shot).LowPass(2200), 0.4f, 0.005f + 0.003f * gun.weight).Resize(seconds);
    shot.Mix(Clack(gun.action, seed + 3), 0.13f, gun.cycle * 0.45f);
    shot.Mix(Clack(gun.action * 0.8f, seed + 4), 0.23f, gun.cycle);
    return shot.Mix(Tail(seconds, gun.tail, 0.11f * gun.weight, seed + 5), gun.tailGain);
}

Wave SilencedShot(const GunVoice& gun, float seconds, std::uint64_t seed) {
    Wave shot = Burst({{0, gun.crack}, {0.06f, 700}}, 0.8f, 0.014f * gun.weight, seed, 0.002f);
    shot.Mix(Burst(gun.bark * 0.6f, 0.8f, 0.013f * gun.weight, seed + 2, 0.002f), 0.5f);
    shot.Mix(Clack(gun.action, seed + 1), 0.4f, gun.cycle * 0.45f)
        .Mix(Clack(gun.action * 0.8f, seed + 1), 0.5f, gun.cycle);
    return shot.Resize(seconds).Reverb(0.3f, 0.25f);
}

/// Makes a shot sound distant. Air removes the high frequencies and softens the beginning, and the echo comes from
/// everywhere.
Wave FromAfar(Wave sound, float seconds, float brightness, float halfLife, std::uint64_t seed) {
    sound.Resize(seconds).LowPass(brightness).LowPass(brightness * 1.5f).HighPass(70).Normalize().Drive(1.6f);
    sound.Mix(Tail(seconds * 0.97f, brightness * 0.8f, halfLife * 0.6f, seed + 9), 0.34f, 0.03f);
    return sound.Mix(Tail(seconds * 0.9f, brightness * 0.5f, halfLife * 1.3f, seed + 10), 0.17f, 0.1f);
}

/// The magazine is taken out, a new one comes from the pouch and goes in, and the bolt is worked.
Wave Reload(const GunVoice& gun, float seconds, std::uint64_t seed) {
    const auto at = [seconds](float share) { return seconds * share; };
    Wave reload(seconds);
    reload.Mix(Clack(gun.action * 1.2f, seed), 0.5f, at(0.03f))
        .Mix(Swish(0.2f, {{0, 1600}, {0.2f, 3200}}, seed), 0.25f, at(0.05f));
    reload.Mix(Swish(0.45f, 900, seed + 1), 0.17f, at(0.2f));
    reload.Mix(Swish(0.12f, {{0, 3000}, {0.12f, 1700}}, seed + 2), 0.3f, at(0.45f))
        .Mix(Clack(gun.action * 0.7f, seed + 3), 0.9f, at(0.5f));
    reload.Mix(Swish(0.13f, {{0, 2000}, {0.13f, 4200}}, seed + 4), 0.3f, at(0.66f))
        .Mix(Clack(gun.action * 1.1f, seed + 5), 0.55f, at(0.71f));
    return reload.Mix(Clack(gun.action * 0.85f, seed + 6), 1, at(0.78f)).Reverb(0.2f, 0.2f);
}

Wave Handling(const GunVoice& gun, float seconds, const Sweep& cloth, std::uint64_t seed) {
    return Swish(seconds * 0.7f, cloth, seed).Gain(0.6f).Mix(Clack(gun.action, seed), 0.6f, seconds * 0.45f);
}

Wave Launch(float seconds, std::uint64_t seed) {
    Wave launch = Blow(80, 0.06f, seed + 3).Mix(Burst(1100, 0.4f, 0.03f, seed), 1).Normalize().Drive(2.2f);
    launch.Mix(Burst({{0, 3400}, {1, 600}}, 0.8f, 0.2f, seed + 1, 0.04f).Flutter(60, 0.5f, seed), 0.55f);
    return launch.Mix(Tail(seconds, 1500, 0.25f, seed + 2), 0.25f);
}

/// An explosion: a blow, the roar of the fireball, and falling debris.
Wave Blast(float seconds, std::uint64_t seed) {
    Wave blast = Burst(1900, 0.35f, 0.016f, seed, 0.0002f).Mix(Thump(48, 0.09f), 0.7f);
    blast.Mix(Burst({{0, 1500}, {0.1f, 750}, {0.6f, 380}}, 0.4f, 0.14f, seed + 4, 0.002f), 1.6f);
    blast.Mix(Burst(210, 0.6f, 0.13f, seed + 5, 0.004f), 0.8f).Normalize().Drive(6);
    blast.Resize(seconds).Mix(Tail(seconds, 1100, 0.5f, seed + 2), 0.4f);
    return blast.Mix(Grit(2400, 170, 0.35f, seed + 3), 0.2f, 0.35f).Reverb(2, 0.35f);
}

/// The shot from the gunner's seat, where the gun's mechanism is loud and the hull rings.
Wave ShotFromWithin(const GunVoice& gun, float seconds, std::uint64_t seed) {
    Wave shot = Shot(gun, seconds, seed).LowPass(3800).Normalize();
    shot.Mix(Clack(gun.action, seed + 4), 0.4f, 0.02f * gun.weight);
    return shot.Mix(Clink(gun.action * 0.4f, 0.03f, seed + 5), 0.2f).Reverb(0.35f, 0.35f);
}

/// A tank's main gun, the loudest gun in the game.
Wave MainGun(float seconds, std::uint64_t seed) {
    Wave gun = Burst(2300, 0.35f, 0.022f, seed, 0.0001f).Mix(Thump(42, 0.08f), 0.7f);
    gun.Mix(Burst({{0, 1300}, {0.12f, 600}, {0.4f, 300}}, 0.45f, 0.075f, seed + 1), 1.3f);
    gun.Mix(Burst(170, 0.7f, 0.09f, seed + 6), 0.7f).Normalize().Drive(3.5f);
    return gun.Resize(seconds).Mix(Tail(seconds, 1500, 0.45f, seed + 2), 0.45f).Reverb(2, 0.3f);
}

/// The main gun from inside: the breech that recoils, and the case that falls into the basket.
Wave MainGunFromWithin(float seconds, std::uint64_t seed) {
    Wave gun = MainGun(seconds, seed).LowPass(900).Normalize();
    gun.Mix(Clink(330, 0.06f, seed + 3).Mix(Blow(95, 0.03f, seed + 6), 0.8f), 0.6f, 0.09f);
    return gun.Mix(Clink(1250, 0.07f, seed + 4), 0.3f, 0.62f).Mix(Clink(1180, 0.05f, seed + 5), 0.16f, 0.83f);
}

/// The breech opens, a shell is lifted and pushed in, and the breech closes.
Wave ShellReload(float seconds, std::uint64_t seed) {
    Wave reload = Clack(560, seed).Gain(0.7f).Resize(seconds);
    reload.Mix(Swish(0.5f, 700, seed), 0.15f, 0.35f).Mix(Clack(880, seed + 1), 0.45f, 0.95f);
    reload.Mix(Wave::Noise(0.4f, seed).BandPass({{0, 900}, {0.4f, 2100}}, 3).Normalize().FadeOut(0.1f), 0.25f, 1.05f);
    return reload.Mix(Blow(85, 0.03f, seed + 3).Mix(Clack(420, seed + 2), 1), 1, 1.45f).Reverb(0.5f, 0.35f);
}

/// A gun that is too hot: metal that ticks, and oil that burns on it.
Wave Overheated(float seconds, std::uint64_t seed) {
    Wave hiss = Wave::Noise(seconds, seed).BandPass(5200, 0.7f).Flutter(9, 0.6f, seed).Decay(0.25f, 0.08f).Normalize();
    for (const float tick : {0.02f, 0.21f, 0.34f, 0.58f, 0.9f}) {
        hiss.Mix(Clink(2600 + 900 * tick, 0.012f, seed), 0.7f - 0.5f * tick, tick);
    }
    return hiss;
}

}  // namespace

GunSounds OfGun(Gun which) {
    const GunVoice& gun = Voices[static_cast<int>(which)];
    const auto name = [&gun](const char* part) { return fmt::format("gun/{}/{}", gun.name, part); };
    const auto handling = [&gun](const Sweep& cloth) {
        return [&gun, cloth](float seconds, std::uint64_t seed) { return Handling(gun, seconds, cloth, seed); };
    };
    const auto fromAfar = [&gun](float seconds, std::uint64_t seed) {
        return FromAfar(MuzzleBlast(gun, seed), seconds, 1300, 0.16f * gun.weight, seed);
    };
    GunSounds sounds{
        .fire = Repeated(name("fire"), 0.3f + 0.55f * gun.weight, -21 + 1.8f * gun.weight, std::bind_front(Shot, gun)),
        .distant =
            Repeated(name("distant"), 1.2f + 0.5f * gun.weight, -21 + 1.5f * gun.weight, fromAfar, Fidelity::Half)};
    if (which == Gun::EnemyRifle || which == Gun::EnemyCarbine) {
        return sounds;
    }
    sounds.silenced = Repeated(name("silenced"), 0.4f, -30, std::bind_front(SilencedShot, gun));
    sounds.reload = OneShot(name("reload"), gun.reload, -31, std::bind_front(Reload, gun));
    sounds.equip = OneShot(name("equip"), 0.55f, -30, handling({{0, 700}, {0.4f, 1800}}));
    sounds.aim = OneShot(name("aim"), 0.25f, -32, handling({{0, 900}, {0.2f, 2000}}));
    sounds.stopAiming = OneShot(name("stop_aiming"), 0.25f, -33, handling({{0, 1800}, {0.2f, 700}}));
    sounds.empty = OneShot(name("empty"), 0.22f, -32,
                           [&gun](float, std::uint64_t seed) { return Clack(gun.action * 1.3f, seed); });
    return sounds;
}

AudioClipRef RocketLaunch() {
    return OneShot("rocket/launch", 1.9f, -16, Launch);
}

AudioClipRef RocketLaunchDistant() {
    return OneShot(
        "rocket/launch_distant", 2.6f, -18,
        [](float seconds, std::uint64_t seed) { return FromAfar(Launch(seconds, seed), seconds, 1100, 0.35f, seed); },
        Fidelity::Half);
}

AudioClipRef RocketFlightLoop() {
    return Loop("rocket/flight", 1.5f, -18, [](float seconds, std::uint64_t seed) {
        return Wave::Noise(seconds, seed)
            .BandPass(1900, 1.6f)
            .Mix(Wave::Noise(seconds, seed + 1).LowPass(380).Flutter(50, 0.7f, seed), 2.5f);
    });
}

AudioClipRef Explosion() {
    return OneShot("explosion/near", 3.6f, -9.5f, Blast);
}

AudioClipRef ExplosionDistant() {
    return OneShot(
        "explosion/distant", 4.5f, -13,
        [](float seconds, std::uint64_t seed) { return FromAfar(Blast(seconds, seed), seconds, 700, 0.7f, seed); },
        Fidelity::Half);
}

TurretSounds OfTurret(TurretGun which) {
    const GunVoice& gun = TurretVoices[static_cast<int>(which)];
    const auto name = [&gun](const char* part) { return fmt::format("turret/{}/{}", gun.name, part); };
    TurretSounds sounds{
        .fire1P = Repeated(name("fire_1p"), 0.4f + 0.35f * gun.weight, -20 + 0.8f * gun.weight,
                           std::bind_front(ShotFromWithin, gun)),
        .fire3P =
            Repeated(name("fire_3p"), 0.4f + 0.5f * gun.weight, -20 + 1.2f * gun.weight, std::bind_front(Shot, gun)),
        .fireDistant = Repeated(
            name("fire_distant"), 1.2f + 0.5f * gun.weight, -20 + 1.2f * gun.weight,
            [&gun](float seconds, std::uint64_t seed) {
                return FromAfar(MuzzleBlast(gun, seed), seconds, 1200, 0.16f * gun.weight, seed);
            },
            Fidelity::Half),
        .zoom = OneShot("turret/zoom", 0.2f, -31,
                        [](float, std::uint64_t seed) {
                            return Swish(0.11f, {{0, 1900}, {0.1f, 3100}}, seed).Mix(Clack(2900, seed), 0.7f, 0.09f);
                        }),
        .heat = OneShot("turret/heat", 1.6f, -23, Overheated),
    };
    if (which == TurretGun::MainGun) {
        sounds.reload = OneShot("turret/reload", 2.3f, -25, ShellReload);
        sounds.cannon = OneShot("turret/cannon", 2.2f, -13, MainGunFromWithin);
        sounds.cannonOutside = OneShot("turret/cannon_outside", 4, -11.5f, MainGun);
    }
    return sounds;
}

}  // namespace Content::Sounds
