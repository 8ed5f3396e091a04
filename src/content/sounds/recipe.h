/// Shared functions for synthesising sounds.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "content/sounds/sounds.h"
#include "engine/audio/wave.h"

namespace Content::Sounds {

/// A cached clip that ends in silence. `loudness` is measured over its loudest 0.4 s (LUFS). The recipe gets the length
/// and a seed made from the name.
using Recipe = std::function<Wave(float seconds, std::uint64_t seed)>;
AudioClipRef OneShot(const std::string& name, float seconds, float loudness, const Recipe& recipe,
                     Fidelity fidelity = Fidelity::Full);
/// Like OneShot, but with several takes, for a sound that is often repeated.
AudioClipRef Repeated(const std::string& name, float seconds, float loudness, const Recipe& recipe,
                      Fidelity fidelity = Fidelity::Full);
/// Several clips from one recipe, with different seeds.
Variants Takes(const std::string& name, int count, float seconds, float loudness, const Recipe& recipe);
/// A cached loop without a seam. The recipe is asked for a little more than `seconds`, and the surplus is faded into
/// the beginning.
AudioClipRef Loop(const std::string& name, float seconds, float loudness, const Recipe& recipe);
/// Like Loop, but the sound comes from all directions.
AudioClipRef Surroundings(const std::string& name, float seconds, float loudness, const Recipe& recipe,
                          Fidelity fidelity = Fidelity::Half);
/// A cached loop of repeated sounds. A sound that is not over at the end of the loop continues at its beginning. Use
/// SteadyNoise for noise. The frequency of a tone times `seconds` must be a whole number.
AudioClipRef Cycle(const std::string& name, float seconds, float loudness, const Recipe& recipe);
/// Noise around a frequency, which repeats without a seam after `seconds`.
Wave SteadyNoise(float seconds, float center, float resonance, std::uint64_t seed);

// The building blocks of sounds. Each has a peak of 1 and lasts until it has faded.

/// A burst of noise around a frequency.
Wave Burst(const Sweep& center, float resonance, float halfLife, std::uint64_t seed, float attack = 0.0005f);
/// A low tone that drops: a drum, or one stroke of an engine.
Wave Thump(float hertz, float halfLife);
/// The dull part of a blow against something that does not ring.
Wave Blow(float hertz, float halfLife, std::uint64_t seed);
/// Metal that is struck: a tick, and overtones that do not harmonise.
Wave Clink(float hertz, float halfLife, std::uint64_t seed);
/// Cloth, or anything else that slides: noise that swells and fades.
Wave Swish(float seconds, const Sweep& center, std::uint64_t seed);
/// Loose grains settling.
Wave Grit(float hertz, float grainsPerSecond, float halfLife, std::uint64_t seed);

}  // namespace Content::Sounds
