#pragma once

#include <cstdint>
#include <optional>

#include "engine/audio/audio_source.h"
#include "game/base/framework/engine.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2 {

/// Whether it is less than `distance` from his feet: by default, whether a shot there is heard with its near sound.
/// Without a local soldier every point is distant.
bool IsNearLocalSoldier(Vec3 point, float distance = GameValues::WEAPON_3P_DISTANCE);

/// Plays one weapon's shots, each at a pitch of its own and never the same take twice in a row. Shots that the network
/// has bunched into one frame sound once.
class ShotReport {
public:
    /// Answers the sound of this shot, or empty if there is none.
    Ref<AudioSource> Play(Vec3 position, AudioSettings sound);

private:
    std::optional<std::uint64_t> lastSoundFrame;
    int lastTake = 0;
};

}  // namespace Kestrum::Morvask2
