#pragma once

#include <array>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <tuple>
#include <type_traits>

#include "engine/core/ref.h"

namespace Engine {

/// The part of a Signal that does not depend on its arguments.
class SignalBase {
public:
    SignalBase() = default;
    SignalBase(SignalBase&&) noexcept = default;
    SignalBase& operator=(SignalBase&&) noexcept = default;
    ~SignalBase();

    /// Removes every handler of one owner.
    void RemoveAll(const Object* owner);
    void Clear();
    /// The number of handlers whose owner still exists.
    std::size_t Size() const;

protected:
    /// The bytes of a pointer to a method; all zero for a lambda.
    using MethodKey = std::array<std::byte, 2 * sizeof(void*)>;
    using Invoker = std::function<void(void* arguments)>;

    template <class Method>
    static MethodKey KeyOf(Method method) {
        static_assert(sizeof(Method) == sizeof(MethodKey));
        MethodKey key;
        std::memcpy(key.data(), &method, sizeof(method));
        return key;
    }

    void Attach(const Object* owner, const MethodKey& method, Invoker invoker);
    void Detach(const Object* owner, const MethodKey& method);
    bool Has(const Object* owner, const MethodKey& method) const;
    void Dispatch(void* arguments, bool newestFirst) const;

private:
    struct Handlers;

    std::shared_ptr<Handlers> handlers;  ///< Shared with running calls, which may outlive the signal.
};

/// An event. A handler belongs to an owner and ends with it, and may leave out the arguments if it needs none.
///
/// While the signal runs, a handler may add handlers (they first run on the next call), remove or clear them (they no
/// longer run), or destroy its owner or the signal. A fault in one handler is logged and the others still run.
template <class... Arguments>
class Signal : public SignalBase {
public:
    /// `fired.Add(this, &Hud::OnFired)` or `fired.Add(this, [this] { ... })`. A null owner never ends.
    template <class Owner, class Handler>
    void Add(Owner* owner, Handler handler) {
        if constexpr (std::is_member_function_pointer_v<Handler>) {
            Attach(owner, KeyOf(handler), Wrap(std::bind_front(handler, owner)));
        } else {
            Attach(owner, {}, Wrap(std::move(handler)));
        }
    }
    template <class Owner, class Handler>
    void Add(const Ref<Owner>& owner, Handler handler) {
        Add(&*owner, std::move(handler));
    }
    template <class Handler>
    void Add(std::nullptr_t, Handler handler) {
        Attach(nullptr, {}, Wrap(std::move(handler)));
    }

    /// Removes the first handler that was added with this owner and method.
    template <class Method>
    void Remove(const Object* owner, Method method) {
        Detach(owner, KeyOf(method));
    }
    template <class Method>
    bool Contains(const Object* owner, Method method) const {
        return Has(owner, KeyOf(method));
    }

    /// Runs the handlers in the order in which they were added.
    void Call(Arguments... arguments) const {
        Pack pack{arguments...};
        Dispatch(&pack, false);
    }
    void CallNewestFirst(Arguments... arguments) const {
        Pack pack{arguments...};
        Dispatch(&pack, true);
    }

private:
    using Pack = std::tuple<Arguments&...>;

    template <class Handler>
    static Invoker Wrap(Handler handler) {
        return [handler = std::move(handler)]([[maybe_unused]] void* pack) mutable {
            if constexpr (std::is_invocable_v<Handler&, Arguments&...>) {
                static_assert(std::is_void_v<std::invoke_result_t<Handler&, Arguments&...>>, "wrap a Task in Start()");
                std::apply(handler, *static_cast<Pack*>(pack));
            } else {
                static_assert(std::is_void_v<std::invoke_result_t<Handler&>>, "wrap a Task in Start()");
                handler();
            }
        };
    }
};

}  // namespace Engine
