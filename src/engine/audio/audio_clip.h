#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace Engine {

class AudioClip;
class Random;
class Wave;

using AudioClipRef = std::shared_ptr<const AudioClip>;

/// How many samples a clip keeps. A sound without high treble needs only half as many.
enum class Fidelity { Full, Half };

/// A finished mono sound. Its length is known at once, and its recipe runs only when the samples are first needed, so a
/// game without a sound device never synthesises anything.
class AudioClip {
public:
    /// The recipe's wave is cut or padded to `seconds`.
    AudioClip(std::string name, float seconds, std::function<Wave()> recipe, Fidelity fidelity = Fidelity::Full);

    const std::string& Name() const { return name; }
    float Length() const { return seconds; }
    /// Safe from any thread.
    const std::vector<std::int16_t>& Samples() const;
    int SamplesPerSecond() const;

    /// Variants of the same sound, for when it is heard many times in a row.
    std::vector<AudioClipRef> otherTakes;
    /// The sound surrounds the listener, as rain does: each ear hears a different part of it.
    bool surrounds = false;

private:
    std::string name;
    float seconds;
    std::function<Wave()> recipe;
    Fidelity fidelity;
    mutable std::once_flag synthesised;
    mutable std::vector<std::int16_t> samples;
};

}  // namespace Engine
