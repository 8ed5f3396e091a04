#pragma once

#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {
class LandDrive;
class VehicleBehaviour;
}  // namespace Kestrum::Morvask2::Vehicle

namespace Content {

/// Gives a land vehicle its engine's voice and all that can be heard of the rest.
void AddSounds(Kestrum::Morvask2::Vehicle::VehicleBehaviour& vehicle,
               const Ref<Kestrum::Morvask2::Vehicle::LandDrive>& drive);

}  // namespace Content
