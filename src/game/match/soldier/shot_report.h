#pragma once

#include <cstdint>
#include <optional>

#include "engine/audio/audio_source.h"
#include "game/base/framework/engine.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2 {

/// Whether a point is less than `distance` from the local soldier's feet; false without a local soldier. The default is
/// the distance from which shots have their distant sound.
bool IsNearLocalSoldier(Vec3 point, float distance = GameValues::WEAPON_3P_DISTANCE);

/// Plays the sounds of one weapon's shots. Their pitch varies, and no recording comes twice in a row. Of shots that
/// arrive in the same frame, only one sounds.
class ShotReport {
public:
    /// Returns the sound of this shot; empty if there is none.
    Ref<AudioSource> Play(Vec3 position, AudioSettings sound);

private:
    std::optional<std::uint64_t> lastSoundFrame;
    int lastTake = 0;
};

}  // namespace Kestrum::Morvask2
