/*
 * Runs one App: its clock, frame phases, background work, shared objects and teardown. Tick makes
 * the App current on its thread, advances time, and then calls the phases and component loops in a
 * fixed order, with physics catching up in fixed steps in between. The free functions at the end
 * reach the App through the thread's current pointer, which Scope sets and restores.
 */
#include "engine/scene/app.h"

#include <algorithm>
#include <stdexcept>
#include <thread>

#include "engine/core/guard.h"

namespace Engine {
namespace {

constexpr double ShortestFrame = 1e-5;  // s
/// After a longer stall the game falls behind the clock instead of leaping ahead.
constexpr double LongestFrame = 0.25;  // s

// Each thread has its own, so a new worker thread starts with none and App::Current throws there.
thread_local App* currentApp = nullptr;

}  // namespace

// Destroying a Worker joins its thread, so it waits for work that is still running.
struct App::Worker {
    Future<> done;
    std::jthread thread;
};

App::Scope::Scope(App& app) : previous(std::exchange(currentApp, &app)) {}

App::Scope::~Scope() {
    currentApp = previous;
}

// `setup` is declared first and thus initialised first; the members after it read from it because
// `givenSetup` has been moved from.
App::App(AppSetup givenSetup)
    : setup(std::move(givenSetup)),
      storage(setup.storageFolder),
      random(setup.seed),
      lastTick(setup.clock.Now()),
      scheduler(time),
      scenes(*this),
      world(*this) {}

App::~App() {
    const Scope scope(*this);
    shuttingDown = true;
    quitting.Call();
    // Joins the threads, so background work has ended before the world is destroyed.
    workers.clear();
    world.DestroyEverything();
    scheduler.Clear();
    assets = {};
    // An object's constructor may ask for others, which are then registered before it and outlive
    // it here. Its key goes before the object does, so lookups cannot find it half destroyed. The
    // loop also takes in whatever a destructor newly provides.
    while (!sharedInOrder.empty()) {
        const std::shared_ptr<void> newest = std::move(sharedInOrder.back());
        sharedInOrder.pop_back();
        std::erase_if(sharedByKey, [&](const auto& entry) { return entry.second == newest.get(); });
    }
}

App& App::Current() {
    if (!currentApp) {
        throw std::logic_error("no App is current on this thread");
    }
    return *currentApp;
}

void App::Tick() {
    const Scope scope(*this);
    AdvanceTime();

    // Components that were made since the last frame start before any input or message can reach them.
    world.RunStarts();
    On(Phase::Input).Call();
    On(Phase::Network).Call();
    RunPhysicsSteps();
    On(Phase::AfterPhysics).Call();

    world.RunLoop(Component::UpdateLoop);
    scheduler.Resume();
    // Starts components made by OnUpdate or by coroutines, before the later phases and
    // OnLateUpdate reach them.
    world.RunStarts();
    On(Phase::Tweens).Call();
    On(Phase::Animation).Call();
    On(Phase::RootMotion).Call();
    world.RunLoop(Component::LateLoop);
    On(Phase::InverseKinematics).Call();

    world.DestroyDoomed();
    scenes.ChangeIfReady();
    // Components must start before they are drawn.
    world.RunStarts();
    On(Phase::NetworkSend).Call();
    On(Phase::Present).Call();
}

void App::AdvanceTime() {
    const Duration now = setup.clock.Now();
    const double elapsed = std::max(ToSeconds(now - std::exchange(lastTick, now)), ShortestFrame);
    // After a stall of 2 s, `realNow` gains 2 s, but `now`, both deltas and the physics backlog
    // gain only 0.25 s.
    const double step = std::min(elapsed, LongestFrame);

    ++time.frame;
    time.realNow += elapsed;
    time.now += step;
    time.realDelta = static_cast<float>(step);
    time.delta = time.realDelta;
    unsteppedTime += step;
}

void App::RunPhysicsSteps() {
    // Code that reads Time::Delta during a step gets the fixed step; the frame's own delta is put
    // back afterwards.
    const float frameDelta = std::exchange(time.delta, FrameTime::FixedStep);
    while (unsteppedTime >= FrameTime::FixedStep) {
        unsteppedTime -= FrameTime::FixedStep;
        world.RunLoop(Component::FixedLoop);
        On(Phase::PhysicsStep).Call();
    }
    time.delta = frameDelta;
    // With 0.05 s waiting and steps of 0.02 s, two steps run, 0.01 s stays for the next frame, and
    // the blend is 0.5.
    time.stepBlend = static_cast<float>(unsteppedTime / FrameTime::FixedStep);
}

Future<> App::RunInBackground(std::function<void()> work) {
    const Promise<> promise;
    auto run = [promise, work = std::move(work)] {
        Guarded(work);
        promise.Resolve();
    };
    if (setup.workerThreads) {
        // Finished workers are cleared away only when new work arrives. Testing `done` first
        // avoids joining a thread that is still busy.
        std::erase_if(workers, [](const auto& worker) { return worker->done.IsReady(); });
        workers.push_back(std::make_unique<Worker>(promise.GetFuture(), std::jthread(std::move(run))));
    } else {
        // Here too, the work must not reach the App, just as on a worker thread.
        App* const previous = std::exchange(currentApp, nullptr);
        run();
        currentApp = previous;
    }
    return promise.GetFuture();
}

int App::TotalSubscriptions() const {
    int count = SubscriptionCount() + world.TotalSubscriptions();
    for (const Ref<const Object>& owner : sharedOwners) {
        count += owner ? owner->SubscriptionCount() : 0;
    }
    return count;
}

void App::SetFocused(bool value) {
    // Setting the same value again raises no signal. The Scope is needed because this may be
    // called outside Tick.
    if (std::exchange(focused, value) != value) {
        const Scope scope(*this);
        focusChanged.Call(value);
    }
}

void App::SetPaused(bool value) {
    if (std::exchange(paused, value) != value) {
        const Scope scope(*this);
        pauseChanged.Call(value);
    }
}

void App::AddShared(const void* key, std::shared_ptr<void> object) {
    // The first object under a key stays; a second one throws and is not stored.
    if (!sharedByKey.emplace(key, object.get()).second) {
        throw std::logic_error("a shared object was provided after it had been made");
    }
    sharedInOrder.push_back(std::move(object));
}

void* App::FindSharedByKey(const void* key) const {
    const auto found = sharedByKey.find(key);
    return found == sharedByKey.end() ? nullptr : found->second;
}

Random& Dice() {
    return App::Current().GetRandom();
}

namespace Time {

double Now() {
    return App::Current().GetTime().now;
}

float Delta() {
    return App::Current().GetTime().delta;
}

float RealDelta() {
    return App::Current().GetTime().realDelta;
}

std::uint64_t Frame() {
    return App::Current().GetTime().frame;
}

}  // namespace Time
}  // namespace Engine
