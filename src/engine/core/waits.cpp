/*
 * Decides when timed waits end: Begin fixes an end time and an earliest frame, which IsOver then
 * compares with the current frame's time.
 */
#include "engine/core/waits.h"

namespace Engine {
namespace {

class ConditionOrDelay final : public Delay {
public:
    ConditionOrDelay(const std::function<bool()>& condition, double seconds) : Delay(seconds), condition(condition) {}

    bool IsOver(const FrameTime& time) override {
        // Tested before the time, so a condition that comes true in the very frame of the timeout
        // still counts.
        cameTrue = condition();
        return cameTrue || Delay::IsOver(time);
    }
    bool await_resume() const { return cameTrue; }

private:
    // Refers to the parameter of UntilOrTimeout, which lives in that coroutine's frame for the
    // whole wait.
    const std::function<bool()>& condition;
    bool cameTrue = false;
};

}  // namespace

Delay Delay::Real(double seconds) {
    Delay delay(seconds);
    delay.real = true;
    return delay;
}

void Delay::Begin(const FrameTime& time) {
    end = (real ? time.realNow : time.now) + seconds;
    firstFrame = time.frame + 1;
}

bool Delay::IsOver(const FrameTime& time) {
    // Rounding errors in the sum of the frame times must not delay the end by a frame.
    constexpr double Tolerance = 1e-5;
    // Without the frame test, a delay of zero seconds could end in the frame that began it.
    return time.frame >= firstFrame && (real ? time.realNow : time.now) + Tolerance >= end;
}

Task<bool> UntilOrTimeout(std::function<bool()> condition, double seconds) {
    co_return co_await ConditionOrDelay(condition, seconds);
}

Task<bool> AllTrue(std::vector<Future<bool>> futures) {
    const std::vector<bool> values = co_await AllOf(std::move(futures));
    co_return std::ranges::count(values, false) == 0;
}

}  // namespace Engine
