/*
 * Routes a component's requests to its entity's world and to the app's scheduler. Timed calls
 * become small coroutines that go through Start, so StopRoutines ends them along with the
 * component's other routines.
 */
#include "engine/scene/component.h"

#include "engine/scene/app.h"

namespace Engine {
namespace {

Task<> CallLater(double seconds, std::function<void()> action) {
    co_await Delay(seconds);
    action();
}

Task<> CallRepeatedly(double firstDelay, double interval, std::function<void()> action) {
    // Counting from when each call was due keeps the rhythm whatever the frame rate. Missed calls are dropped.
    double due = Time::Now() + firstDelay;
    while (true) {
        co_await Delay(due - Time::Now());
        action();
        // With an interval of 0.5 and a call due at 10, a frame at 10.02 gives 10.5 next, but a
        // frame at 12 gives 12, one call instead of four.
        due = std::max(due + interval, Time::Now());
    }
}

}  // namespace

App& Component::GetApp() const {
    return entity->GetApp();
}

// Before the component has an entity, as in a constructor, only the flag is set.
void Component::SetEnabled(bool value) {
    enabled = value;
    if (entity) {
        entity->world.UpdateLiveness(*this);
    }
}

void Component::Remove() {
    if (!doomed) {
        doomed = true;
        entity->world.doomedComponents.emplace_back(this);
    }
}

Routine Component::After(double seconds, std::function<void()> action) {
    return Start(CallLater(seconds, std::move(action)));
}

Routine Component::Every(double firstDelay, double interval, std::function<void()> action) {
    return Start(CallRepeatedly(firstDelay, interval, std::move(action)));
}

void Component::StopRoutines() {
    Routines().StopAll(*this);
}

// MarkStale checks the entity's flag first and then the component's, so both must be set.
void Component::WatchTransform() {
    watchesTransform = true;
    entity->watched = true;
}

Scheduler& Component::Routines() const {
    return GetApp().GetScheduler();
}

void Component::AddReceiver(std::string name, std::function<void(const std::any&)> handler) {
    receivers.push_back({std::move(name), std::move(handler)});
}

}  // namespace Engine
