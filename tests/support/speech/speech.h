#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/audio/microphone.h"
#include "engine/core/math.h"

namespace Testing {

/// Somebody talking in no language: syllables with vowels and hisses, and now and then a breath. At the microphone's
/// rate. Each seed is another voice with other words.
std::vector<float> Speech(float seconds, std::uint64_t seed);

/// A microphone's signal that says this from the clock's start on, and then is silent.
Engine::SimulatedMicrophone::Signal Saying(std::vector<float> speech);

/// What a loopback device recorded, as one ear hears it and at the microphone's rate.
std::vector<float> HeardBy(std::span<const Engine::Vec2> recording);

struct Recognition {
    float likeness = 0;  ///< 1 for the very same sound, about 0 for another
    double delay = 0;    ///< s from the beginning of `heard` to the place where `said` begins
};

/// Looks for the place where `heard` resembles `said` most.
Recognition Recognise(std::span<const float> heard, std::span<const float> said);

float Loudness(std::span<const float> samples);

}  // namespace Testing
