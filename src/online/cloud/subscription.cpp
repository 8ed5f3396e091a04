/*
 * Applies the server's changes to a local copy of a node and tells the handler what differs
 * between the copy before and after. Handler calls go through a guard and stop once the
 * subscription has ended, be it by an error or by its listener. Nothing clears that flag again.
 */
#include "online/cloud/subscription.h"

#include "engine/core/guard.h"

namespace Online::Cloud {

using Engine::Json;

Subscription::Subscription(Kind kind, Path path, Listener::Handler handler)
    : kind(kind), path(std::move(path)), handler(std::move(handler)) {}

void Subscription::Apply(Json& changes) {
    const bool first = !known;
    const Snapshot before = known.value_or(Snapshot());
    Json value = before.Value();
    for (Json& change : changes) {
        if (change.is_array() && change.size() == 2 && change[0].is_string()) {
            // Entries of another shape are skipped. The values are moved out, so the caller's list
            // is used up afterwards.
            Assign(value, Path(change[0].get<std::string>()), std::move(change[1]));
        }
    }
    const Snapshot after(std::string(path.Key()), std::move(value));
    known = after;

    if (kind == Kind::Value) {
        // The first data is reported even when the node is absent, so the handler learns that too.
        if (first || before.Value() != after.Value()) {
            Report(after);
        }
        return;
    }
    // On the first data `before` is empty, so ChildAdded reports the children already there and
    // ChildChanged reports none. Removed children are not in `after` and cause no report.
    for (const Snapshot& child : after.Children()) {
        const Snapshot earlier = before.Child(child.Key());
        const bool changed = earlier.Exists() && earlier.Value() != child.Value();
        if (kind == Kind::ChildAdded ? !earlier.Exists() : changed) {
            Report(child);
        }
    }
}

void Subscription::Fail(const Engine::Error& error) {
    // The flag is set before the handler runs, so an error is delivered at most once and nothing
    // follows it.
    if (!std::exchange(ended, true)) {
        Engine::Guarded([&] { handler(error); });
    }
}

void Subscription::Report(const Engine::Result<Snapshot>& event) {
    // Tested for each event, so a handler that ends the subscription gets no further children from
    // the same Apply.
    if (!ended) {
        Engine::Guarded([&] { handler(event); });
    }
}

// Destroying the Listener only marks the subscription as ended. The client keeps it alive while its handler runs.
Listener::Listener(std::shared_ptr<Subscription> shared)
    : subscription(shared.get(), [shared](Subscription* detached) { detached->End(); }) {}

void Listener::Detach() {
    // Releasing the pointer runs its deleter, which calls End().
    subscription.reset();
}

bool Listener::IsAttached() const {
    return subscription && !subscription->HasEnded();
}

}  // namespace Online::Cloud
