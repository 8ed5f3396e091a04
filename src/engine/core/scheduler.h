#pragma once

#include <memory>
#include <type_traits>
#include <vector>

#include "engine/core/future.h"
#include "engine/core/task.h"

namespace Engine {

/// The handle of a started Task, and the Future of its result. Dropping the handle lets the Task run on.
template <class T>
class Running : public Future<T> {
public:
    Running() = default;
    Running(Future<T> result, std::weak_ptr<Detail::Strand> strand)
        : Future<T>(std::move(result)), strand(std::move(strand)) {}

    bool IsRunning() const {
        const auto alive = strand.lock();
        return alive && !alive->ended && !alive->owner.HasEnded();
    }
    /// Stops the Task: it never resumes, and its result never arrives. Harmless on an empty handle or a finished Task.
    void Stop() const {
        if (const auto alive = strand.lock()) {
            alive->ended = true;
        }
    }

private:
    std::weak_ptr<Detail::Strand> strand;
};

using Routine = Running<void>;

/// Runs routines. Every App has one; game code reaches it through Component::Start.
class Scheduler {
public:
    explicit Scheduler(const FrameTime& time) : time(time) {}
    Scheduler(const Scheduler&) = delete;
    Scheduler& operator=(const Scheduler&) = delete;
    ~Scheduler();

    template <class T>
    Running<T> Start(const Object& owner, Task<T> task) {
        const Promise<T> promise;
        Task<> root = Deliver(std::move(task), promise);
        return {promise.GetFuture(), Launch(owner, std::move(root))};
    }
    /// Starts a coroutine lambda, and keeps its captures alive for as long as it runs.
    template <std::invocable Function>
    auto Start(const Object& owner, Function function) {
        return Start(owner, Keep(std::move(function)));
    }

    void StopAll(const Object& owner);
    /// Ends every routine and frees what it holds.
    void Clear();
    std::size_t Size() const { return strands.size(); }

    /// Resumes the routines whose wait is over.
    void Resume();

private:
    template <class T>
    static Task<> Deliver(Task<T> task, Promise<T> promise) {
        if constexpr (std::is_void_v<T>) {
            co_await task;
            promise.Resolve();
        } else {
            promise.Resolve(co_await task);
        }
    }

    template <class Function>
    static std::invoke_result_t<Function&> Keep(Function function) {
        co_return co_await function();
    }

    std::weak_ptr<Detail::Strand> Launch(const Object& owner, Task<> root);

    const FrameTime& time;
    std::vector<std::shared_ptr<Detail::Strand>> strands;
};

}  // namespace Engine
