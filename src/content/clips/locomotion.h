#pragma once

#include <functional>
#include <string_view>

#include "content/clips/carry.h"
#include "engine/animation/graph.h"

namespace Content {

/// How a figure moves its legs. Each pace has a rhythm and a bearing of its own, and suits speeds near its usual one.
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
    float heading = 0;          ///< degrees to the right of where the figure faces, -180..180
    float turnRate = 0;         ///< radians a second to the right
    std::string_view footstep;  ///< the event of each footfall, if any
};

/// One cycle with its root motion. The legs are solved from the paths of the feet, so they cannot slide.
Engine::Clip StrideClip(const Stride& stride);

/// The stride in eight directions, for a ring of a 2D blend. It is slower to the sides and slowest backwards.
std::vector<Engine::Motion> EveryDirection(const Stride& forward);

/// The steps of a standing figure that something else is turning, at `turnRate` rad/s. It has no root motion.
Engine::Clip PivotClip(Carry carry, float turnRate);

/// Breathing and shifting weight.
Engine::Clip StandingClip(Carry carry);
Engine::Clip KneelingClip(Carry carry);

/// A stance, with a look to either side now and then.
Engine::Clip WatchfulClip(const std::function<Poser(float breath, float shift)>& stance);

}  // namespace Content
