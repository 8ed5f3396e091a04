/*
 * Delivers recorded mono sound in chunks, either captured with OpenAL or computed from a signal
 * function and a clock. Open begins the recording, and each Read hands over what has arrived since
 * the one before, so no sample comes twice. Both implementations bound the backlog by the same
 * number of samples, so a slow reader loses sound.
 */
#include "engine/audio/microphone.h"

#include <algorithm>

#include <AL/al.h>
#include <AL/alc.h>

namespace Engine {
namespace {

constexpr int MostSamples = Microphone::SampleRate * Microphone::Memory / std::chrono::seconds(1);

class MachineMicrophone final : public Microphone {
public:
    ~MachineMicrophone() override { Close(); }

    bool Open() override {
        if (!device) {
            device = alcCaptureOpenDevice(nullptr, SampleRate, AL_FORMAT_MONO16, MostSamples);
            if (device) {
                alcCaptureStart(device);
            }
        }
        return device != nullptr;
    }

    void Close() override {
        if (device) {
            // Clearing `device` makes a second Close harmless, such as the one in the destructor.
            alcCaptureCloseDevice(std::exchange(device, nullptr));
        }
    }

    std::vector<float> Read() override {
        constexpr float FullScale = 32'768;
        if (!device) {
            return {};
        }
        ALCint count = 0;
        alcGetIntegerv(device, ALC_CAPTURE_SAMPLES, 1, &count);
        std::vector<std::int16_t> captured(count);
        // OpenAL rejects a request for more samples than it holds, hence the query for `count`
        // first.
        alcCaptureSamples(device, captured.data(), count);
        std::vector<float> samples(count);
        std::ranges::transform(captured, samples.begin(),
                               [](std::int16_t sample) { return static_cast<float>(sample) / FullScale; });
        return samples;
    }

private:
    ALCdevice* device = nullptr;
};

}  // namespace

std::unique_ptr<Microphone> Microphone::OfMachine() {
    return std::make_unique<MachineMicrophone>();
}

std::int64_t SimulatedMicrophone::Elapsed() const {
    return clock.Now() * SampleRate / std::chrono::seconds(1);
}

bool SimulatedMicrophone::Open() {
    if (!std::exchange(isOpen, true)) {
        heard = Elapsed();
    }
    return true;
}

std::vector<float> SimulatedMicrophone::Read() {
    std::vector<float> samples;
    if (isOpen) {
        const std::int64_t now = Elapsed();
        // Skips what is older than the backlog allows: with `heard` at 0 and `now` at 40'000,
        // reading begins at 24'000.
        for (heard = std::max(heard, now - MostSamples); heard < now; ++heard) {
            samples.push_back(signal(static_cast<double>(heard) / SampleRate));
        }
    }
    return samples;
}

}  // namespace Engine
