#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <source_location>
#include <string>
#include <vector>

#include "engine/core/clock.h"
#include "engine/core/random.h"
#include "support/basics/folders.h"
#include "support/playtest/player.h"
#include "support/playtest/proofreader.h"
#include "support/playtest/run_setting.h"
#include "support/playtest/watchers/watchers.h"

namespace Server {
class Host;
}

namespace Testing {

using namespace std::chrono_literals;

/// The real servers and any number of real players in one process, on a simulated clock and a seeded network that can
/// delay, drop and cut. A journey acts as a player does and waits on conditions, never on the wall clock.
class Playtest {
public:
    /// MORVASK_SEED in the environment plays another run than the usual one: see RunSetting.
    explicit Playtest(const RunSetting& run = RunSetting::Asked({}));
    ~Playtest();

    /// Starts the game on a new device.
    Player& AddPlayer(std::string name, const PlayerSetup& setup = {});
    /// Starts the game on a new device, and takes the player by real taps through a guest's sign-in to the main menu,
    /// ready for use. The name is also the user name, so it needs 3 to 14 characters.
    Player& PlayerInMenu(std::string name, const PlayerSetup& setup = {});

    /// One frame for the servers and every running game.
    void Step();
    void RunFor(Engine::Duration duration);
    /// Ends the test if the condition does not come true in time, telling what each player sees.
    void RunUntil(const std::function<bool()>& condition, Engine::Duration limit = 30s,
                  std::source_location where = std::source_location::current());
    /// Returns whether the condition came true in time.
    [[nodiscard]] bool RunAtMost(const std::function<bool()>& condition, Engine::Duration limit);

    const std::vector<std::unique_ptr<Player>>& Players() const { return players; }
    Server::Host& Servers() { return *host; }
    const std::filesystem::path& ServerFolder() const { return serverFolder.Path(); }
    /// Runs an operator's command, which must succeed, and returns what it prints: `Operate({"ban", "wolf", "7d"})`.
    std::string Operate(const std::vector<std::string>& words);

    std::uint64_t NextSeed() { return seeds.Bits(); }

    /// Raised before each frame, also while a step of the harness waits.
    Engine::Signal<> stepping;
    /// Raised after each frame.
    Engine::Signal<> stepped;
    Engine::Duration frameTime;
    Engine::SimulatedClock clock;
    PlaytestNetwork network;
    Proofreader proofreader;

private:
    Engine::Random seeds;
    TemporaryFolder serverFolder;
    std::unique_ptr<Server::Host> host;
    std::vector<std::unique_ptr<Player>> players;
    Watchers watchers;
};

}  // namespace Testing
