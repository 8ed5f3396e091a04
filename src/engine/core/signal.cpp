#include "engine/core/signal.h"

#include <algorithm>
#include <vector>

#include "engine/core/guard.h"

namespace Engine {

/// While any call runs, entries are only marked as removed, so that indices and the running handler stay valid.
struct SignalBase::Handlers {
    struct Entry {
        Entry(const Object* owner, const MethodKey& method, Invoker invoker)
            : owner(owner),
              lifetime(owner ? Lifetime(*owner) : Lifetime()),
              method(method),
              invoker(std::move(invoker)) {
            if (owner) {
                ++lifetime.record->subscriptions;
            }
        }
        Entry(const Entry&) = delete;
        Entry& operator=(const Entry&) = delete;
        ~Entry() {
            if (owner) {
                --lifetime.record->subscriptions;
            }
        }

        bool IsLive() const { return !removed && !lifetime.HasEnded(); }
        bool Is(const Object* object, const MethodKey& key) const {
            return IsLive() && owner == object && method == key;
        }

        const Object* owner;
        Lifetime lifetime;
        MethodKey method;
        Invoker invoker;
        bool removed = false;
    };

    /// Removes the ended handlers. Freeing them runs the destructors of their captures, which may use the signal or
    /// destroy it. So they are freed when everything else is done, and the caller must not touch the signal afterwards.
    void Sweep() {
        if (runningCalls > 0 || std::ranges::all_of(entries, &Entry::IsLive)) {
            return;
        }
        std::vector<std::unique_ptr<Entry>> ended;
        for (std::unique_ptr<Entry>& entry : entries) {
            if (!entry->IsLive()) {
                ended.push_back(std::move(entry));
            }
        }
        std::erase(entries, nullptr);
    }

    std::vector<std::unique_ptr<Entry>> entries;
    int runningCalls = 0;
};

SignalBase::~SignalBase() {
    Clear();
}

void SignalBase::RemoveAll(const Object* owner) {
    if (!handlers) {
        return;
    }
    for (const auto& entry : handlers->entries) {
        entry->removed |= entry->owner == owner;
    }
    handlers->Sweep();
}

void SignalBase::Clear() {
    if (!handlers) {
        return;
    }
    for (const auto& entry : handlers->entries) {
        entry->removed = true;
    }
    handlers->Sweep();
}

std::size_t SignalBase::Size() const {
    return handlers ? std::ranges::count_if(handlers->entries, &Handlers::Entry::IsLive) : 0;
}

void SignalBase::Attach(const Object* owner, const MethodKey& method, Invoker invoker) {
    if (!handlers) {
        handlers = std::make_shared<Handlers>();
    }
    const bool isFull = handlers->entries.size() == handlers->entries.capacity();
    handlers->entries.push_back(std::make_unique<Handlers::Entry>(owner, method, std::move(invoker)));
    // A sweep looks at all handlers, so an added handler only causes one when the list has to grow.
    if (isFull) {
        handlers->Sweep();
    }
}

void SignalBase::Detach(const Object* owner, const MethodKey& method) {
    if (!handlers) {
        return;
    }
    const auto found =
        std::ranges::find_if(handlers->entries, [&](const auto& entry) { return entry->Is(owner, method); });
    if (found != handlers->entries.end()) {
        (*found)->removed = true;
        handlers->Sweep();
    }
}

bool SignalBase::Has(const Object* owner, const MethodKey& method) const {
    return handlers &&
           std::ranges::any_of(handlers->entries, [&](const auto& entry) { return entry->Is(owner, method); });
}

void SignalBase::Dispatch(void* arguments, bool newestFirst) const {
    if (!handlers) {
        return;
    }
    const std::shared_ptr<Handlers> kept = handlers;
    const std::size_t count = kept->entries.size();
    ++kept->runningCalls;
    for (std::size_t step = 0; step < count; ++step) {
        Handlers::Entry& entry = *kept->entries[newestFirst ? count - 1 - step : step];
        if (entry.IsLive()) {
            Guarded([&] { entry.invoker(arguments); }, entry.owner ? &typeid(*entry.owner) : nullptr);
        }
    }
    --kept->runningCalls;
    kept->Sweep();
}

}  // namespace Engine
