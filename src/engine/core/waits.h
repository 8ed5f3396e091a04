/// What a Task can `co_await`, besides another Task, a Future or a Tween.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "engine/core/future.h"
#include "engine/core/task.h"

namespace Engine {

/// Waits for some seconds of game time, and at least until the next frame.
class Delay : public Wait {
public:
    explicit Delay(double seconds) : seconds(seconds) {}
    explicit Delay(Duration duration) : seconds(ToSeconds(duration)) {}
    /// Waits in real time (FrameTime::realNow), which also counts all of a very long frame.
    static Delay Real(double seconds);

    void Begin(const FrameTime& time) override;
    bool IsOver(const FrameTime& time) override;

private:
    double seconds;
    double end = 0;
    std::uint64_t firstFrame = 0;
    bool real = false;
};

class NextFrame final : public Delay {
public:
    NextFrame() : Delay(0.0) {}
};

/// Waits until the condition holds; it is tested once a frame.
class Until final : public Wait {
public:
    explicit Until(std::function<bool()> condition) : condition(std::move(condition)) {}

    bool IsOver(const FrameTime&) override { return condition(); }

private:
    std::function<bool()> condition;
};

/// Like Until, but gives up after some seconds. Answers whether the condition came true.
Task<bool> UntilOrTimeout(std::function<bool()> condition, double seconds);

/// Returns the value, or nothing when it takes longer than `seconds`. The work goes on either way.
template <class T>
Task<std::optional<T>> WithTimeout(Future<T> future, double seconds) {
    if (co_await UntilOrTimeout([&] { return future.IsReady(); }, seconds)) {
        co_return future.Get();
    }
    co_return std::nullopt;
}

/// Waits for all futures, and returns their values in order.
template <class T>
Task<std::vector<Detail::Stored<T>>> AllOf(std::vector<Future<T>> futures) {
    co_await Until([&] { return std::ranges::all_of(futures, &Future<T>::IsReady); });
    std::vector<Detail::Stored<T>> values;
    for (const Future<T>& future : futures) {
        values.push_back(future.Get());
    }
    co_return values;
}

/// Waits for all futures, and returns whether every value is true. Without futures, returns true.
Task<bool> AllTrue(std::vector<Future<bool>> futures);

}  // namespace Engine
