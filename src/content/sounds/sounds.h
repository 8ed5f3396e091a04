/// Every sound of the game. Each is synthesised from its recipe when it is first heard, and shared by the whole
/// process. Loudness is baked in, so a source at volume 1 is in balance with the others.
#pragma once

#include <vector>

#include "engine/audio/audio_clip.h"
#include "game/base/framework/engine.h"

namespace Content::Sounds {

using Variants = std::vector<AudioClipRef>;

/// The character of a firearm. The first eight are in the catalogue's order.
enum class Gun {
    Carbine,
    WoodStockRifle,
    CompactSmg,
    BullpupSmg,
    BeltFedLmg,
    DrumLmg,
    MarksmanRifle,
    AntiMaterielRifle,
    EnemyRifle,
    EnemyCarbine,
    Count
};

struct GunSounds {
    AudioClipRef fire;
    AudioClipRef distant;
    AudioClipRef silenced;  ///< Not of the enemies' guns, as is the rest.
    AudioClipRef reload;
    AudioClipRef equip;
    AudioClipRef aim;
    AudioClipRef stopAiming;
    AudioClipRef empty;
};

GunSounds OfGun(Gun gun);
AudioClipRef RocketLaunch();
AudioClipRef RocketLaunchDistant();
AudioClipRef RocketFlightLoop();
AudioClipRef Explosion();
AudioClipRef ExplosionDistant();

enum class Surface { Dirt, Grass, Gravel, Concrete, Wood, Metal, Flesh, Count };

Variants Footsteps(Surface surface);
Variants BulletImpacts(Surface surface);
Variants Pain();
AudioClipRef Tired();
AudioClipRef NightVision();
AudioClipRef HitMarker();
AudioClipRef Door();

AudioClipRef DayLoop();
AudioClipRef NightLoop();
AudioClipRef RainLoop();
AudioClipRef StormLoop();
AudioClipRef WindLoop();
AudioClipRef MenuMusic();

/// What drives a vehicle: a car's petrol engine, a truck's diesel, or a tank's big one with tracks.
enum class Motor { Light, Heavy, Tracked, Count };

/// An engine as VehicleAudioManager plays it. The names are those of its fields.
struct EngineSounds {
    AudioClipRef engineStart;
    AudioClipRef engineStop;
    AudioClipRef engine;         ///< loop, for wheeled vehicles
    AudioClipRef engineIdle;     ///< loop, for tracked ones
    AudioClipRef engineRunning;  ///< loop, for tracked ones
    AudioClipRef turbo;          ///< loop
    AudioClipRef turboDump;
    AudioClipRef transmission;  ///< loop
    AudioClipRef brake;         ///< loop
    AudioClipRef damaged;       ///< loop
    AudioClipRef horn;
};

/// The rest of a land vehicle, likewise.
struct VehicleSounds {
    AudioClipRef skid;  ///< loop, as are the next three
    AudioClipRef offroadSkid;
    AudioClipRef offroad;
    AudioClipRef water;
    AudioClipRef bump;
    AudioClipRef hardImpact;
    AudioClipRef softImpact;
    AudioClipRef hardDrag;  ///< loop
    AudioClipRef softDrag;  ///< loop
    AudioClipRef scratch;
    AudioClipRef wind;              ///< loop
    AudioClipRef interior;          ///< loop: the road, heard in the cabin
    AudioClipRef interiorAmbiance;  ///< loop: the cabin itself
    AudioClipRef warning;           ///< loop: the indicators' relay
    AudioClipRef lightButton;
    AudioClipRef handbrake;
    Variants gear;
    AudioClipRef door;
    AudioClipRef engineFire;  ///< loop
    AudioClipRef explosion;
    AudioClipRef repair;
};

EngineSounds OfMotor(Motor motor);
VehicleSounds OfVehicles();

/// A helicopter as HelicopterAudio plays it, likewise.
struct HelicopterSounds {
    AudioClipRef startup;       ///< as long as the engine takes to reach its full power
    AudioClipRef shutdown;      ///< as long as it takes to lose it
    AudioClipRef rotor;         ///< loop
    AudioClipRef rotorDistant;  ///< loop
    AudioClipRef tribune;       ///< loop: the turbine
    AudioClipRef mainRotorCrash;
    AudioClipRef alarm;  ///< loop
    AudioClipRef hardImpact;
    AudioClipRef interior;    ///< loop
    AudioClipRef barrelSpin;  ///< loop: the gun under its nose
    AudioClipRef launch1P;    ///< a rocket or a missile, heard in the cockpit
    AudioClipRef launch3P;
};

HelicopterSounds OfHelicopters();

/// What is mounted on a turret or under a helicopter's nose. A tank's main gun has a coaxial machine gun beside it.
enum class TurretGun { LightMachineGun, HeavyMachineGun, LightCannon, MainGun, Gatling, Count };

/// A turret as VehicleWeaponAudio plays it, likewise.
struct TurretSounds {
    AudioClipRef fire1P;
    AudioClipRef fire3P;
    AudioClipRef fireDistant;
    AudioClipRef zoom;
    AudioClipRef heat;
    AudioClipRef reload;         ///< the main gun's only, as are the next two
    AudioClipRef cannon;         ///< heard at the gun
    AudioClipRef cannonOutside;  ///< heard by everyone else
};

TurretSounds OfTurret(TurretGun gun);

/// The 18 interface sounds, in the order of SoundType.
Variants Interface();

/// All of the above. Asking each for its samples on a worker thread at start-up spares the first shot a stutter.
Variants All();

}  // namespace Content::Sounds
