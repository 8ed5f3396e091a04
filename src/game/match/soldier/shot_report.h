#pragma once

#include <cstdint>
#include <optional>

#include "engine/audio/audio_source.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// Whether a shot at that point is heard with its near sound. Without a local soldier every shot is distant.
bool IsNearLocalSoldier(Vec3 point);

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
