/// Coroutines. A Task is a function that can wait; a routine is a Task that was started and belongs to an owner.
///
///     Task<> Door::Swing() {                  routine = Start(Swing());
///         co_await Delay(0.5f);               routine.Stop();
///         const bool free = co_await Ask();
///     }
///
/// A routine runs up to its first wait at once. It resumes on the main thread, but never inside the call that began the
/// wait. It never resumes once its owner has been destroyed, or the object in whose method it waits. Take arguments by
/// value: a reference may not survive a wait.
#pragma once

#include <coroutine>
#include <exception>
#include <optional>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <variant>

#include "engine/core/clock.h"
#include "engine/core/ref.h"

namespace Engine {

class Wait;

namespace Detail {

template <class T>
using Stored = std::conditional_t<std::is_void_v<T>, std::monostate, T>;

struct Frame;

/// One started chain of coroutine frames, as its Scheduler sees it.
struct Strand {
    Lifetime owner;
    const std::type_info* ownerType = nullptr;
    const FrameTime* time = nullptr;
    Frame* root = nullptr;
    Frame* innermost = nullptr;
    Wait* wait = nullptr;
    bool ended = false;
};

/// What all promises of Tasks have in common.
struct Frame {
    /// Hands control back to the awaiting frame.
    struct Return {
        bool await_ready() const noexcept { return false; }
        template <class Promise>
        std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> finished) const noexcept {
            return finished.promise().Leave();
        }
        void await_resume() const noexcept {}
    };

    std::suspend_always initial_suspend() const noexcept { return {}; }
    Return final_suspend() const noexcept { return {}; }
    void unhandled_exception() { fault = std::current_exception(); }
    std::coroutine_handle<> Enter(Frame& from);
    std::coroutine_handle<> Leave();

    std::coroutine_handle<> handle;
    Lifetime object;  ///< Tells whether the method's `this` still exists, if it is an Object.
    Strand* strand = nullptr;
    Frame* caller = nullptr;
    std::exception_ptr fault;
};

template <class T>
struct ReturningFrame : Frame {
    void return_value(T result) { value.emplace(std::move(result)); }

    std::optional<T> value;
};

template <>
struct ReturningFrame<void> : Frame {
    void return_void() const {}
};

}  // namespace Detail

/// A coroutine that has not begun. Await it from another one, or give it to Start.
template <class T = void>
class [[nodiscard]] Task {
public:
    struct promise_type : Detail::ReturningFrame<T> {
        promise_type() = default;
        template <class Self, class... Rest>
            requires std::is_convertible_v<Self*, const Object*>
        explicit promise_type(Self& self, Rest&...) {
            this->object = Lifetime(self);
        }

        Task get_return_object() {
            this->handle = std::coroutine_handle<promise_type>::from_promise(*this);
            return Task(*this);
        }
    };

    Task(Task&& other) noexcept : frame(std::exchange(other.frame, nullptr)) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(frame, other.frame);
        return *this;
    }
    ~Task() {
        if (frame) {
            frame->handle.destroy();
        }
    }

    bool await_ready() const noexcept { return false; }
    template <class Promise>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> caller) {
        return frame->Enter(caller.promise());
    }
    T await_resume() {
        if (frame->fault) {
            std::rethrow_exception(frame->fault);
        }
        if constexpr (!std::is_void_v<T>) {
            return std::move(*frame->value);
        }
    }

private:
    friend class Scheduler;

    explicit Task(promise_type& frame) : frame(&frame) {}

    promise_type* frame;
};

/// The base of everything that a Task can wait for. The Scheduler asks IsOver once a frame.
class Wait {
public:
    virtual ~Wait() = default;

    virtual void Begin(const FrameTime& /*time*/) {}
    virtual bool IsOver(const FrameTime& time) = 0;

    bool await_ready() const noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> waiting) {
        Detail::Strand& strand = *waiting.promise().strand;
        strand.wait = this;
        Begin(*strand.time);
    }
    void await_resume() const {}
};

}  // namespace Engine
