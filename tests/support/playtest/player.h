#pragma once

#include <memory>
#include <source_location>
#include <string>
#include <string_view>

#include "engine/scene/scene.h"
#include "support/basics/folders.h"
#include "support/screen/screen_user.h"

namespace Online {
class WebConnector;
}

namespace Testing {

class Playtest;

struct PlayerSetup {
    Engine::DeviceInfo device;
    bool touchControls = true;
    /// False leaves the game installed but without a scene, for a test that builds its own.
    bool loadsFirstScene = true;
    /// By how much the device's calendar is ahead of the true one.
    Engine::Duration clockError{};
    /// Connects the device to the cloud server in place of the simulated network.
    std::shared_ptr<Online::WebConnector> connector = {};
};

/// One person with a device of their own, on which the real game runs. Its storage folder outlasts a restart.
class Player final : public ScreenUser {
public:
    Player(Playtest& world, std::string name, const PlayerSetup& setup);
    ~Player() override;

    /// Also the name of the device on the simulated network.
    const std::string& Name() const { return name; }
    Engine::App& GetApp() override;
    void Step() override;
    /// Also checks an English screen in the other languages: see Proofreader.
    void CheckOverflows() override;

    void Launch();
    /// Closes the game in good order.
    void Quit();
    /// Ends the game without a word to the servers, which find out by its silence.
    void Kill();
    void Restart();
    bool IsRunning() const { return app != nullptr; }
    /// Changes the device's calendar while the game runs: see PlayerSetup.
    void SetClockError(Engine::Duration error) { setup.clockError = error; }

    /// Lets time pass until some text on the screen contains this. Ends the test if it takes too long.
    void WaitToSee(std::string_view text, Engine::Duration limit = std::chrono::seconds(30),
                   std::source_location where = std::source_location::current());
    /// Lets time pass until the scene of that name is the active one.
    void WaitForScene(std::string_view scene, Engine::Duration limit = std::chrono::seconds(30),
                      std::source_location where = std::source_location::current());
    /// Lets time pass until Tap would go ahead.
    void WaitToTap(std::string_view target, Engine::Duration limit = std::chrono::seconds(30),
                   std::source_location where = std::source_location::current());
    /// Whether a sound whose name contains this is playing.
    bool Hears(std::string_view sound);

    // Steps of the sign-in scene. Each waits for its screen.
    void AcceptAgreements();
    /// Starts at the sign-in methods, with the agreements accepted.
    void Register(std::string_view mail, std::string_view password);
    void SignIn(std::string_view mail, std::string_view password);
    void CreateCharacter(std::string_view username);

    /// Runs code with this player's App as the current one: for looking at what the screen does not show.
    template <class Function>
    decltype(auto) Inside(Function&& function) {
        const Engine::App::Scope scope(GetApp());
        return function();
    }
    template <class T>
    Engine::Ref<T> Find(Engine::Inactive inactive = Engine::Inactive::Skip) {
        return GetApp().GetWorld().FindComponent<T>(inactive);
    }
    template <class T>
    std::vector<Engine::Ref<T>> FindAll(Engine::Inactive inactive = Engine::Inactive::Skip) {
        return GetApp().GetWorld().FindComponents<T>(inactive);
    }

    Engine::SimulatedDevice device;
    TemporaryFolder storage;

private:
    Playtest& world;
    std::string name;
    PlayerSetup setup;
    std::unique_ptr<Engine::Clock> clock;
    std::unique_ptr<Engine::App> app;
};

}  // namespace Testing
