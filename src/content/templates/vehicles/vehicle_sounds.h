#pragma once

#include "engine/core/ref.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Vehicle {
class LandDrive;
class VehicleBehaviour;
}  // namespace Kestrum::Morvask2::Vehicle

namespace Content {

/// Adds the sounds of a land vehicle: its engine and everything else.
void AddSounds(Kestrum::Morvask2::Vehicle::VehicleBehaviour& vehicle,
               const Ref<Kestrum::Morvask2::Vehicle::LandDrive>& drive);

}  // namespace Content
