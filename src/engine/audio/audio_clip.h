#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace Engine {

class Wave;

/// A finished mono sound. Its length is known at once, and its recipe runs only when the samples are first needed, so a
/// game without a sound device never synthesises anything.
class AudioClip {
public:
    /// The recipe's wave is cut or padded to `seconds`.
    AudioClip(std::string name, float seconds, std::function<Wave()> recipe);

    const std::string& Name() const { return name; }
    float Length() const { return seconds; }
    /// Safe from any thread.
    const std::vector<std::int16_t>& Samples() const;

private:
    std::string name;
    float seconds;
    std::function<Wave()> recipe;
    mutable std::once_flag synthesised;
    mutable std::vector<std::int16_t> samples;
};

using AudioClipRef = std::shared_ptr<const AudioClip>;

}  // namespace Engine
