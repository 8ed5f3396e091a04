#include <array>

#include <fmt/format.h>

#include "content/sounds/recipe.h"

namespace Content::Sounds {
namespace {

struct GunVoice {
    const char* name;
    float crack;          ///< Hz, the snap of the muzzle
    float body;           ///< Hz, the thump under it
    float weight;         ///< 1 for a carbine; heavier guns ring longer
    float action;         ///< Hz, the moving parts
    float reload = 2.2f;  ///< s, as long as the hands take
};

constexpr std::array<GunVoice, static_cast<int>(Gun::Count)> Voices{{
    {"carbine", 2900, 115, 1.0f, 2300},
    {"wood_stock_rifle", 1900, 92, 1.2f, 1650},
    {"compact_smg", 3300, 160, 0.62f, 2900, 1.9f},
    {"bullpup_smg", 4100, 140, 0.72f, 2500, 1.9f},
    {"belt_fed_lmg", 2200, 84, 1.3f, 1400, 3.1f},
    {"drum_lmg", 1650, 98, 1.22f, 1250, 3.1f},
    {"marksman_rifle", 3100, 76, 1.7f, 1900, 2.4f},
    {"anti_materiel_rifle", 1500, 54, 2.5f, 1050, 2.4f},
    {"enemy_rifle", 1550, 102, 1.1f, 1500},
    {"enemy_carbine", 2050, 128, 0.88f, 1850},
}};

constexpr std::array<GunVoice, static_cast<int>(TurretGun::Count)> TurretVoices{{
    {"light_machine_gun", 2150, 86, 1.3f, 1350},
    {"heavy_machine_gun", 1500, 60, 2.1f, 950},
    {"light_cannon", 1150, 46, 3, 760},
    {"coaxial_machine_gun", 1900, 90, 1.25f, 1150},
    {"gatling", 1350, 68, 1.5f, 1700},
}};

/// Thunder rolling back from the hills: noise that gets darker as it fades.
Wave Tail(float seconds, float brightness, float halfLife, std::uint64_t seed) {
    return Wave::Noise(seconds, seed)
        .LowPass({{0, brightness}, {halfLife * 2, brightness * 0.4f}, {seconds, brightness * 0.12f}})
        .Flutter(14, 0.5f, seed)
        .Decay(halfLife, 0.025f)
        .Normalize();
}

Wave Shot(const GunVoice& gun, float seconds, std::uint64_t seed) {
    Wave shot = Burst(gun.crack, 0.45f, 0.006f * gun.weight, seed, 0.0001f);
    shot.Mix(Burst({{0, gun.crack * 0.6f}, {0.06f * gun.weight, gun.body * 2.5f}}, 0.7f, 0.017f * gun.weight, seed + 1),
             0.95f);
    shot.Mix(Thump(gun.body, 0.022f * gun.weight), 0.8f);
    shot.Normalize().Drive(2.6f).Resize(seconds);
    shot.Mix(Clink(gun.action, 0.008f, seed + 2), 0.13f, 0.035f * gun.weight);
    shot.Mix(Tail(seconds, 2400, 0.13f * gun.weight, seed + 3), 0.2f);
    return shot.Echo(0.17f, 0.12f);
}

Wave SilencedShot(const GunVoice& gun, float seconds, std::uint64_t seed) {
    Wave shot = Burst({{0, gun.crack}, {0.06f, 700}}, 1.2f, 0.014f * gun.weight, seed, 0.002f);
    shot.Mix(Thump(gun.body * 1.3f, 0.014f), 0.55f).Mix(Clink(gun.action, 0.009f, seed + 1), 0.55f, 0.022f);
    return shot.Resize(seconds).Reverb(0.3f, 0.25f);
}

/// Air takes the treble out of a far sound, and the land sends it back several times.
Wave FromAfar(Wave sound, float seconds, float halfLife, std::uint64_t seed) {
    sound.Resize(seconds).LowPass(950).LowPass(1400).Normalize();
    return sound.Mix(Tail(seconds, 800, halfLife, seed + 9), 0.4f).Echo(0.31f, 0.3f).Reverb(seconds * 0.8f, 0.6f);
}

/// A catch or a bolt going home.
Wave Clack(float hertz, std::uint64_t seed) {
    return Clink(hertz, 0.011f, seed)
        .Mix(Burst(hertz * 0.4f, 1.5f, 0.009f, seed + 1), 0.8f)
        .Mix(Thump(170, 0.009f), 0.35f)
        .Normalize();
}

/// Magazine out, a fresh one from the pouch, seated, and the bolt worked.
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
    Wave launch = Thump(62, 0.06f).Mix(Burst(1100, 0.4f, 0.03f, seed), 1).Normalize().Drive(2.2f);
    launch.Mix(Burst({{0, 3400}, {1, 600}}, 0.8f, 0.2f, seed + 1, 0.04f).Flutter(60, 0.5f, seed), 0.55f);
    return launch.Mix(Tail(seconds, 1500, 0.25f, seed + 2), 0.25f);
}

Wave Blast(float seconds, std::uint64_t seed) {
    Wave blast = Burst(1800, 0.35f, 0.018f, seed).Mix(Thump(46, 0.16f), 1.1f);
    blast.Mix(Tail(seconds, 2200, 0.22f, seed + 1), 1).Normalize().Drive(3);
    blast.Mix(Tail(seconds, 420, 0.6f, seed + 2), 0.4f);
    return blast.Mix(Grit(2400, 170, 0.35f, seed + 3), 0.16f, 0.35f).Echo(0.36f, 0.18f);
}

/// From the gunner's place: the gun's own works stand out, and the hull rings with them.
Wave ShotFromWithin(const GunVoice& gun, float seconds, std::uint64_t seed) {
    Wave shot = Shot(gun, seconds, seed).LowPass(3800).Normalize();
    shot.Mix(Clack(gun.action, seed + 4), 0.4f, 0.02f * gun.weight);
    return shot.Mix(Clink(gun.action * 0.4f, 0.03f, seed + 5), 0.2f).Reverb(0.35f, 0.35f);
}

/// The loudest thing in the game.
Wave MainGun(float seconds, std::uint64_t seed) {
    Wave gun = Burst(2300, 0.35f, 0.022f, seed, 0.0001f).Mix(Thump(38, 0.13f), 1.2f);
    gun.Mix(Burst({{0, 900}, {0.3f, 160}}, 0.5f, 0.07f, seed + 1), 1).Normalize().Drive(3.5f);
    return gun.Mix(Tail(seconds, 1500, 0.45f, seed + 2), 0.45f).Echo(0.29f, 0.22f);
}

/// The breech that flies back, and the case that falls into the basket.
Wave MainGunFromWithin(float seconds, std::uint64_t seed) {
    Wave gun = MainGun(seconds, seed).LowPass(900).Normalize();
    gun.Mix(Clink(330, 0.06f, seed + 3).Mix(Thump(95, 0.03f), 0.8f), 0.6f, 0.09f);
    return gun.Mix(Clink(1250, 0.07f, seed + 4), 0.3f, 0.62f).Mix(Clink(1180, 0.05f, seed + 5), 0.16f, 0.83f);
}

/// The breech opens, a shell is lifted in and rammed home, and the breech closes.
Wave ShellReload(float seconds, std::uint64_t seed) {
    Wave reload = Clack(560, seed).Gain(0.7f).Resize(seconds);
    reload.Mix(Swish(0.5f, 700, seed), 0.15f, 0.35f).Mix(Clack(880, seed + 1), 0.45f, 0.95f);
    reload.Mix(Wave::Noise(0.4f, seed).BandPass({{0, 900}, {0.4f, 2100}}, 3).Normalize().FadeOut(0.1f), 0.25f, 1.05f);
    return reload.Mix(Thump(80, 0.03f).Mix(Clack(420, seed + 2), 1), 1, 1.45f).Reverb(0.5f, 0.35f);
}

/// Hot metal that ticks, and oil that burns on it.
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
    const auto clip = [&gun](const char* part, float seconds, float level, const Recipe& recipe) {
        return OneShot(fmt::format("gun/{}/{}", gun.name, part), seconds, level, recipe);
    };
    const auto handling = [&gun](const Sweep& cloth) {
        return [&gun, cloth](float seconds, std::uint64_t seed) { return Handling(gun, seconds, cloth, seed); };
    };
    return {
        .fire = clip("fire", 0.4f + 0.6f * gun.weight, 0.55f + 0.12f * gun.weight, std::bind_front(Shot, gun)),
        .silenced = clip("silenced", 0.4f, 0.38f, std::bind_front(SilencedShot, gun)),
        .distant = clip("distant", 1.3f + 0.5f * gun.weight, 0.6f,
                        [&gun](float seconds, std::uint64_t seed) {
                            return FromAfar(Shot(gun, seconds, seed), seconds, 0.2f * gun.weight, seed);
                        }),
        .reload = clip("reload", gun.reload, 0.45f, std::bind_front(Reload, gun)),
        .equip = clip("equip", 0.55f, 0.35f, handling({{0, 700}, {0.4f, 1800}})),
        .aim = clip("aim", 0.25f, 0.25f, handling({{0, 900}, {0.2f, 2000}})),
        .stopAiming = clip("stop_aiming", 0.25f, 0.2f, handling({{0, 1800}, {0.2f, 700}})),
        .empty =
            clip("empty", 0.22f, 0.35f, [&gun](float, std::uint64_t seed) { return Clack(gun.action * 1.3f, seed); }),
    };
}

AudioClipRef RocketLaunch() {
    return OneShot("rocket/launch", 1.9f, 0.8f, Launch);
}

AudioClipRef RocketLaunchDistant() {
    return OneShot("rocket/launch_distant", 2.6f, 0.6f, [](float seconds, std::uint64_t seed) {
        return FromAfar(Launch(seconds, seed), seconds, 0.35f, seed);
    });
}

AudioClipRef RocketFlightLoop() {
    return Loop("rocket/flight", 1.5f, 0.5f, [](float seconds, std::uint64_t seed) {
        return Wave::Noise(seconds, seed)
            .BandPass(1900, 1.6f)
            .Mix(Wave::Noise(seconds, seed + 1).LowPass(380).Flutter(50, 0.7f, seed), 2.5f);
    });
}

AudioClipRef Explosion() {
    return OneShot("explosion/near", 3.6f, 0.92f, Blast);
}

AudioClipRef ExplosionDistant() {
    return OneShot("explosion/distant", 4.5f, 0.75f, [](float seconds, std::uint64_t seed) {
        return FromAfar(Blast(seconds, seed).LowPass(450), seconds, 0.7f, seed);
    });
}

TurretSounds OfTurret(TurretGun which) {
    const GunVoice& gun = TurretVoices[static_cast<int>(which)];
    const auto shot = [&gun](const char* part, float seconds, float level, const Recipe& recipe) {
        return OneShot(fmt::format("turret/{}/{}", gun.name, part), seconds, level, recipe);
    };
    TurretSounds sounds{
        .fire1P = shot("fire_1p", 0.5f + 0.35f * gun.weight, 0.75f, std::bind_front(ShotFromWithin, gun)),
        .fire3P = shot("fire_3p", 0.5f + 0.5f * gun.weight, 0.85f, std::bind_front(Shot, gun)),
        .fireDistant = shot("fire_distant", 1.5f + 0.5f * gun.weight, 0.65f,
                            [&gun](float seconds, std::uint64_t seed) {
                                return FromAfar(Shot(gun, seconds, seed), seconds, 0.2f * gun.weight, seed);
                            }),
        .zoom = OneShot("turret/zoom", 0.2f, 0.25f,
                        [](float, std::uint64_t seed) {
                            return Swish(0.11f, {{0, 1900}, {0.1f, 3100}}, seed).Mix(Clack(2900, seed), 0.7f, 0.09f);
                        }),
        .heat = OneShot("turret/heat", 1.6f, 0.4f, Overheated),
    };
    if (which == TurretGun::MainGun) {
        sounds.reload = OneShot("turret/reload", 2.3f, 0.55f, ShellReload);
        sounds.cannon = OneShot("turret/cannon", 2.2f, 0.95f, MainGunFromWithin);
        sounds.cannonOutside = OneShot("turret/cannon_outside", 4, 0.97f, MainGun);
    }
    return sounds;
}

}  // namespace Content::Sounds
