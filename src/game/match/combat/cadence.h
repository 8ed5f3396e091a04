#pragma once

#include <algorithm>

#include "engine/scene/app.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// When a weapon that fires now, and was to fire at `due`, may fire again. What a frame comes too late is made up for,
/// so the cadence is the same at any frame rate.
inline double NextShotTime(double due, float shotsPerSecond) {
    return std::max(due, Time::Now() - Time::Delta()) + 1 / shotsPerSecond;
}

}  // namespace Kestrum::Morvask2
