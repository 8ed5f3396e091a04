/*
 * Gives a soldier his voice, the sounds of handling his gear and his footsteps. The sources are
 * all on one entity at chest height, and the two components on the character hold references to
 * them. Each kind of sound has its own source, so that a reload, for example, does not cut off a
 * cry of pain. `playerObject` must be set before.
 */
#include "content/sounds/sounds.h"
#include "content/templates/soldier/soldier_parts.h"
#include "game/match/soldier/character_sounds.h"
#include "game/match/soldier/footstep_sounds.h"

namespace Content {

using namespace Kestrum::Morvask2::Player::Audio;
using Sounds::Surface;

namespace {

// Groups the names of grounds by the footsteps they share: "Dirt", "Soil" and "Sand" sound the
// same. A new kind of ground needs a name here, or it has no footsteps of its own.
FootstepData Grounds() {
    return {{
        {{"Concrete", "Rock"}, Sounds::Footsteps(Surface::Concrete)},
        {{"Dirt", "Soil", "Sand"}, Sounds::Footsteps(Surface::Dirt)},
        {{"Grass"}, Sounds::Footsteps(Surface::Grass)},
        {{"Gravel"}, Sounds::Footsteps(Surface::Gravel)},
        {{"Wood"}, Sounds::Footsteps(Surface::Wood)},
        {{"Metal"}, Sounds::Footsteps(Surface::Metal)},
    }};
}

}  // namespace

void AddSoldierSounds(PlayerBehaviour& soldier) {
    Entity& character = *soldier.playerObject;
    Entity& chest = character.AddChild("Audio").SetLocalPosition({0, 1.3f, 0});
    // The camera behind the shoulder is within `minDistance`, and so hears the full volume.
    const auto source = [&](AudioClipRef clip = {}) -> AudioSource& {
        // A source made without a clip has nothing to play until it is given one. The reload,
        // equip, aim and empty sounds differ by weapon, so their clips are kept with the weapons.
        return chest.Add<AudioSource>(AudioSettings{.clip = std::move(clip),
                                                    .group = AudioGroup::Exterior,
                                                    .spatialBlend = 1,
                                                    .minDistance = 3,
                                                    .maxDistance = 40,
                                                    .width = 6});
    };

    CharacterSounds& sounds = character.Add<CharacterSounds>();
    sounds.behaviour = soldier;
    sounds.characterSoundData.damageSounds = Sounds::Pain();
    sounds.DamageAudioSource = source();
    sounds.ReloadAudioSource = source();
    sounds.EquipRifleAudioSource = source();
    sounds.AimActiveAudioSource = source();
    sounds.EmptyAudioSource = source();
    sounds.TiredAudioSource = source(Sounds::Tired());
    sounds.NightVisionAudioSource = source(Sounds::NightVision());
    // The hit marker is a signal to the player and not a sound in the world, so it does not get
    // the position and fading of the other sources.
    sounds.HitMarkerAudioSource = chest.Add<AudioSource>(AudioSettings{.clip = Sounds::HitMarker()});
    soldier.playerAudio.characterSound = sounds;

    FootstepSounds& steps = character.Add<FootstepSounds>();
    steps.audioSource = source();
    steps.footsetpData = Grounds();
}

}  // namespace Content
