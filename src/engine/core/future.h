#pragma once

#include <atomic>
#include <memory>
#include <optional>

#include "engine/core/task.h"

namespace Engine {

namespace Detail {

template <class T>
struct Outcome {
    std::optional<Stored<T>> value;
    std::atomic<bool> ready = false;
};

}  // namespace Detail

/// A value that arrives later. The work behind it goes on whether or not anyone waits; any number of Tasks may await
/// it.
template <class T = void>
class Future {
public:
    /// One that never becomes ready.
    Future() = default;

    bool IsReady() const { return outcome && outcome->ready; }
    /// Only once it is ready.
    const Detail::Stored<T>& Get() const { return outcome->value.value(); }

    auto operator co_await() const {
        struct Arrival final : Wait {
            explicit Arrival(Future future) : future(std::move(future)) {}
            bool IsOver(const FrameTime&) override { return future.IsReady(); }
            T await_resume() const { return static_cast<T>(future.Get()); }

            Future future;
        };
        return Arrival(*this);
    }

private:
    template <class>
    friend class Promise;

    std::shared_ptr<Detail::Outcome<T>> outcome;
};

/// The giving end of a Future. Copies share the value; one thread, any thread, may resolve it.
template <class T = void>
class Promise {
public:
    Promise() { future.outcome = std::make_shared<Detail::Outcome<T>>(); }

    const Future<T>& GetFuture() const { return future; }

    /// The first value counts. Runs no waiting code.
    void Resolve(Detail::Stored<T> value = {}) const {
        if (!future.IsReady()) {
            future.outcome->value.emplace(std::move(value));
            future.outcome->ready = true;
        }
    }

private:
    Future<T> future;
};

/// A Future that already has its value.
template <class T>
Future<T> Resolved(T value) {
    const Promise<T> promise;
    promise.Resolve(std::move(value));
    return promise.GetFuture();
}

}  // namespace Engine
