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
    /// Makes a Future that never becomes ready.
    Future() = default;

    bool IsReady() const { return outcome && outcome->ready; }
    /// Call it only once IsReady is true.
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

/// Gives a Future its value, from any one thread. Copies of a Promise belong to the same Future.
template <class T = void>
class Promise {
public:
    Promise() { future.outcome = std::make_shared<Detail::Outcome<T>>(); }

    const Future<T>& GetFuture() const { return future; }

    /// Only the first value counts. Tasks that wait for it resume later, on the main thread.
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
