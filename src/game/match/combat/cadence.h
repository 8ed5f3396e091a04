#pragma once

#include <algorithm>

#include "engine/scene/app.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// Returns when a weapon that fires now may fire again. `due` is when it became ready. If it became ready during this
/// frame, the interval starts at `due`, so that the rate of fire does not depend on the frame rate.
inline double NextShotTime(double due, float shotsPerSecond) {
    return std::max(due, Time::Now() - Time::Delta()) + 1 / shotsPerSecond;
}

}  // namespace Kestrum::Morvask2
