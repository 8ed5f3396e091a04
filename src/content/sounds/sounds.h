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
    AudioClipRef silenced;
    AudioClipRef distant;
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

enum class Surface { Dirt, Grass, Gravel, Concrete, Wood, Metal, Water, Flesh, Count };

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

/// The 18 interface sounds, in the order of SoundType.
Variants Interface();

/// All of the above. Asking each for its samples on a worker thread at start-up spares the first shot a stutter.
Variants All();

}  // namespace Content::Sounds
