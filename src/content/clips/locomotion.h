#pragma once

#include <functional>
#include <string_view>

#include "content/clips/carry.h"
#include "engine/animation/graph.h"

namespace Content {

/// The gaits. Each suits speeds near the one given here.
enum class Pace {
    Walk,    ///< about 1.5 m/s
    Jog,     ///< about 3 m/s
    Sprint,  ///< about 5.5 m/s
    Sneak,   ///< crouched, about 1.5 m/s
};

struct Stride {
    Pace pace = Pace::Walk;
    Carry carry = Carry::Unarmed;
    float speed = 0;            ///< m/s
    float heading = 0;          ///< the direction of travel, to the right of where the figure faces (-180..180 degrees)
    float turnRate = 0;         ///< to the right, in rad/s
    std::string_view footstep;  ///< name of the clip event at each footfall; empty for none
};

/// Returns one cycle of steps with its root motion. The legs follow from the paths of the feet, so the feet cannot
/// slide.
Engine::Clip StrideClip(const Stride& stride);

/// Returns the stride in eight directions, which form one ring of a 2D blend. Steps to the side are slower, and steps
/// backwards slowest.
std::vector<Engine::Motion> EveryDirection(const Stride& forward);

/// The steps of a standing figure that other code turns at `turnRate` rad/s. The clip itself has no root motion.
Engine::Clip PivotClip(Carry carry, float turnRate);

/// Breathing and shifting weight.
Engine::Clip StandingClip(Carry carry);
Engine::Clip KneelingClip(Carry carry);

/// Holds a stance, and looks to either side now and then.
Engine::Clip WatchfulClip(const std::function<Poser(float breath, float shift)>& stance);

}  // namespace Content
