#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "engine/core/files.h"
#include "engine/core/random.h"
#include "engine/core/scheduler.h"
#include "engine/core/signal.h"
#include "engine/scene/assets.h"
#include "engine/scene/scenes.h"
#include "engine/scene/world.h"

namespace Engine {

/// The moments of a frame at which the engine's modules run, in order. The components' hooks run where noted.
enum class Phase {
    Input,
    Network,
    PhysicsStep,   ///< Once for each 0.02 s that has passed, after OnFixedUpdate.
    AfterPhysics,  ///< Once a frame, before OnUpdate and before the Scheduler resumes coroutines.
    Tweens,
    Animation,
    RootMotion,         ///< Before OnLateUpdate.
    InverseKinematics,  ///< Before entities are destroyed and the scene changes.
    NetworkSend,
    Present,  ///< Everything is in place: layout, particles, sound. Runs whether or not the frame is drawn.
    Count
};

/// What an App is given from outside. The clock and the device must outlive it.
struct AppSetup {
    const Clock& clock;
    Device& device;
    std::filesystem::path storageFolder;
    std::uint64_t seed = 1;
    std::string version;        ///< "1.2.0"
    bool workerThreads = true;  ///< Off in a simulation, where background work is done on the spot.
};

/// One player's whole process: the scene, time, random numbers, storage, and everything that would otherwise be a
/// global. Any number can exist side by side, and they share nothing but immutable content.
class App final : public Object {
public:
    /// Makes an App the current one for as long as the Scope exists. Tick does so itself; set-up code and tests need
    /// one.
    class Scope {
    public:
        explicit Scope(App& app);
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;
        ~Scope();

    private:
        App* previous;
    };

    explicit App(AppSetup setup);
    /// Raises `quitting`, destroys every entity, whose hooks still run, and then the shared objects, newest first.
    ~App() override;

    static App& Current();

    /// Runs one frame, which lasts for the time that has passed since the last. The owner of the display draws it
    /// afterwards.
    void Tick();
    /// `app.On(Phase::Animation).Add(this, &Animators::Run)`
    Signal<>& On(Phase phase) { return phases[static_cast<int>(phase)]; }

    /// Returns the App's only T, made at first use from T(App&) or T(). Use it in place of statics and singletons. A
    /// module also starts this way: its constructor subscribes to the phases that it needs.
    template <class T>
    T& Shared() {
        if (T* existing = FindShared<T>()) {
            return *existing;
        }
        if constexpr (std::is_constructible_v<T, App&> && !std::is_aggregate_v<T>) {
            return Provide<T>(*this);
        } else {
            return Provide<T>();
        }
    }
    /// Makes the App's one T from other arguments, before anyone has asked for it.
    template <class T, class... Arguments>
    T& Provide(Arguments&&... arguments) {
        const Scope scope(*this);
        const std::shared_ptr<T> made(new T(std::forward<Arguments>(arguments)...));
        AddShared(&TypeKey<T>, made);
        if constexpr (std::is_convertible_v<T*, const Object*>) {
            sharedOwners.emplace_back(*made);
        }
        return *made;
    }
    /// Returns the App's T, or null if none has been made yet.
    template <class T>
    T* FindShared() const {
        return static_cast<T*>(FindSharedByKey(&TypeKey<T>));
    }

    /// Starts a routine that ends with the App. While it waits inside a method, it also ends with that method's object.
    template <class Work>
    auto Start(Work work) {
        const Scope scope(*this);
        return scheduler.Start(*this, std::move(work));
    }
    /// Runs slow work that touches no App on a worker thread.
    Future<> RunInBackground(std::function<void()> work);

    World& GetWorld() { return world; }
    Scenes& GetScenes() { return scenes; }
    Assets& GetAssets() { return assets; }
    Scheduler& GetScheduler() { return scheduler; }
    Random& GetRandom() { return random; }
    Device& GetDevice() const { return setup.device; }
    const Clock& GetClock() const { return setup.clock; }
    const Storage& GetStorage() const { return storage; }
    const FrameTime& GetTime() const { return time; }
    const std::string& Version() const { return setup.version; }
    /// Counts the signal handlers that the App, its shared objects, its entities and their components own. It is for
    /// finding leaks, and walks the whole world.
    int TotalSubscriptions() const;

    void SetFocused(bool value);
    /// Tells that the app went to the background or came back. Frames go on.
    void SetPaused(bool value);
    /// Asks the frame loop to stop.
    void Quit() { quitRequested = true; }
    bool IsQuitRequested() const { return quitRequested; }
    /// True while the App is being destroyed.
    bool IsQuitting() const { return shuttingDown; }

    Signal<bool> focusChanged;
    Signal<bool> pauseChanged;
    Signal<> quitting;

private:
    struct Worker;

    /// Its address stands for the type.
    template <class T>
    static constexpr char TypeKey = 0;

    void AddShared(const void* key, std::shared_ptr<void> object);
    void* FindSharedByKey(const void* key) const;
    void AdvanceTime();
    void RunPhysicsSteps();

    AppSetup setup;
    Storage storage;
    Random random;
    FrameTime time;
    Duration lastTick;
    double unsteppedTime = 0;  ///< s
    std::array<Signal<>, static_cast<int>(Phase::Count)> phases;
    Scheduler scheduler;
    Assets assets;
    Scenes scenes;
    World world;
    std::unordered_map<const void*, void*> sharedByKey;
    std::vector<std::shared_ptr<void>> sharedInOrder;
    std::vector<Ref<const Object>> sharedOwners;  ///< The shared objects that can own subscriptions.
    std::vector<std::unique_ptr<Worker>> workers;
    bool focused = true;
    bool paused = false;
    bool quitRequested = false;
    bool shuttingDown = false;
};

/// The current App's one T.
template <class T>
T& Shared() {
    return App::Current().Shared<T>();
}

/// The current App's random numbers: `Dice().Int(0, 9)`.
Random& Dice();

/// The current App's frame time, in seconds.
namespace Time {
double Now();
float Delta();
float RealDelta();
std::uint64_t Frame();
}  // namespace Time

}  // namespace Engine
