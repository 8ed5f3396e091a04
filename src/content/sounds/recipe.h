/// What the recipes of several sounds have in common.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "content/sounds/sounds.h"
#include "engine/audio/wave.h"

namespace Content::Sounds {

/// A cached clip that ends in silence. Its loudest 0.4 s have so many LUFS. The recipe gets its length and a seed made
/// from the name.
using Recipe = std::function<Wave(float seconds, std::uint64_t seed)>;
AudioClipRef OneShot(const std::string& name, float seconds, float loudness, const Recipe& recipe,
                     Fidelity fidelity = Fidelity::Full);
/// The same with other takes, for a sound that follows itself.
AudioClipRef Repeated(const std::string& name, float seconds, float loudness, const Recipe& recipe,
                      Fidelity fidelity = Fidelity::Full);
/// Several takes of one recipe, which differ by their seeds.
Variants Takes(const std::string& name, int count, float seconds, float loudness, const Recipe& recipe);
/// A cached seamless loop. The recipe is asked for a little more than `seconds`, to fade into the beginning.
AudioClipRef Loop(const std::string& name, float seconds, float loudness, const Recipe& recipe);
/// The same, heard from all around.
AudioClipRef Surroundings(const std::string& name, float seconds, float loudness, const Recipe& recipe,
                          Fidelity fidelity = Fidelity::Half);
/// A cached seamless loop of things that repeat within it and may ring on beyond its end, into the beginning. Noise in
/// it comes from SteadyNoise, and a tone's frequency times `seconds` is a whole number.
AudioClipRef Cycle(const std::string& name, float seconds, float loudness, const Recipe& recipe);
/// Seamless noise of exactly `seconds` around a frequency.
Wave SteadyNoise(float seconds, float center, float resonance, std::uint64_t seed);

// Ingredients. Each peaks at 1 and is as long as it takes to die away.

/// A burst of noise around a frequency.
Wave Burst(const Sweep& center, float resonance, float halfLife, std::uint64_t seed, float attack = 0.0005f);
/// A low tone that drops: a drum, or one stroke of an engine.
Wave Thump(float hertz, float halfLife);
/// The weight of a blow against something that has no note.
Wave Blow(float hertz, float halfLife, std::uint64_t seed);
/// Struck metal: a tick and overtones that are out of tune with one another.
Wave Clink(float hertz, float halfLife, std::uint64_t seed);
/// Cloth, or anything else that slides: noise that swells and fades.
Wave Swish(float seconds, const Sweep& center, std::uint64_t seed);
/// Loose grains settling.
Wave Grit(float hertz, float grainsPerSecond, float halfLife, std::uint64_t seed);

}  // namespace Content::Sounds
