/// What the sounds of all vehicles have in common.
#pragma once

#include "engine/audio/audio_source.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {

class VehicleBehaviour;

/// Whether the local soldier hears the vehicle from inside its cabin.
bool IsHeardInside(const VehicleBehaviour& vehicle);

/// Plays a single sound at `position`, which then moves along with `carrier`.
void PlayOneTime(Entity& carrier, const AudioSettings& sound, Vec3 position);

}  // namespace Kestrum::Morvask2::Vehicle
