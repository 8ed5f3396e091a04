/// Every sound of the game. Each is synthesised when it is first played, and shared by the whole process. Sources with
/// volume 1 are in balance with each other, because the clips already have the right loudness.
#pragma once

#include <vector>

#include "engine/audio/audio_clip.h"
#include "game/base/framework/engine.h"

namespace Content::Sounds {

using Variants = std::vector<AudioClipRef>;

/// The kinds of firearms, which differ in sound. The first eight are in the catalogue's order.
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
    AudioClipRef silenced;  ///< The enemies' guns lack this sound and the following ones.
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

/// The engines of vehicles: a car's petrol engine, a truck's diesel engine, or the big engine of a tank with its
/// tracks.
enum class Motor { Light, Heavy, Tracked, Count };

/// The sounds of an engine, for the fields of VehicleAudioManager with the same names.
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

/// The other sounds of a land vehicle, with the same names as the fields that take them.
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

/// The sounds of a helicopter and of its rockets and missiles.
struct HelicopterSounds {
    AudioClipRef startup;       ///< as long as the engine takes to reach its full power
    AudioClipRef shutdown;      ///< lasts until the engine has stopped
    AudioClipRef rotor;         ///< loop
    AudioClipRef rotorDistant;  ///< loop
    AudioClipRef turbine;       ///< loop
    AudioClipRef mainRotorCrash;
    AudioClipRef alarm;  ///< loop
    AudioClipRef hardImpact;
    AudioClipRef interior;    ///< loop
    AudioClipRef barrelSpin;  ///< loop: the gun under its nose
    AudioClipRef launch1P;    ///< a rocket or a missile, heard in the cockpit
    AudioClipRef launch3P;
};

HelicopterSounds OfHelicopters();

/// The guns on a turret or under a helicopter's nose. A tank's main gun has a coaxial machine gun beside it.
enum class TurretGun { LightMachineGun, HeavyMachineGun, LightCannon, MainGun, Gatling, Count };

/// The sounds of a turret, for VehicleWeaponAudio.
struct TurretSounds {
    AudioClipRef fire1P;
    AudioClipRef fire3P;
    AudioClipRef fireDistant;
    AudioClipRef zoom;
    AudioClipRef heat;
    AudioClipRef reload;         ///< only for the main gun, as are the next two
    AudioClipRef cannon;         ///< heard at the gun
    AudioClipRef cannonOutside;  ///< heard by everyone else
};

TurretSounds OfTurret(TurretGun gun);

/// The 18 interface sounds, in the order of SoundType.
Variants Interface();

/// All clips. Calling `Samples` on each at start-up, on a worker thread, avoids stutter at the first shot.
Variants All();

}  // namespace Content::Sounds
