/*
 * Moves the servers and the games forward together on one simulated clock. Time passes only in
 * Step; the other waits repeat it, and those of the players lead back to it. A host that does not
 * start, a condition that stays false and a command that fails all end in an exception.
 */
#include "support/playtest/playtest.h"

#include <stdexcept>

#include <fmt/ranges.h>

#include "server/host/host.h"
#include "support/playtest/menu_steps.h"

namespace Testing {

using namespace Engine;

// The host uses the folder, the clock and the network, so these must stay declared before it. The
// run's seed feeds both the network and the seeds of the games, and 50 frames per second give a
// frameTime of 0.02 s.
Playtest::Playtest(const RunSetting& run)
    : frameTime(FromSeconds(1.0 / run.framesPerSecond)),
      network(clock, run.seed, run.roundTrip),
      seeds(run.seed),
      host(std::make_unique<Server::Host>(Server::HostSettings::ForSimulation(serverFolder.Path()), clock, &network)),
      watchers(*this) {
    if (const Result<> started = host->Start(); !started) {
        throw std::runtime_error(started.Failure().message);
    }
}

Playtest::~Playtest() = default;

Player& Playtest::AddPlayer(std::string name, const PlayerSetup& setup) {
    // Players are held by pointer, so this reference stays valid when the list grows.
    Player& player = *players.emplace_back(std::make_unique<Player>(*this, std::move(name), setup));
    player.Launch();
    return player;
}

Player& Playtest::PlayerInMenu(std::string name, const PlayerSetup& setup) {
    Player& player = AddPlayer(std::move(name), setup);
    player.AcceptAgreements();
    player.Tap("authGuest");
    player.CreateCharacter(player.Name());
    WaitForMenu(*this, player);
    return player;
}

// The clock moves first, then the servers work, then the games tick, so all of them see the same
// time within a frame.
void Playtest::Step() {
    stepping.Call();
    clock.Advance(frameTime);
    host->Pump();
    for (const auto& player : players) {
        if (!player->IsRunning()) {
            continue;
        }
        player->GetApp().Tick();
        // Quit destroys the App, so a request made during Tick is carried out only after Tick has
        // returned.
        if (player->GetApp().IsQuitRequested()) {
            player->Quit();
        }
    }
    watchers.Look();
    stepped.Call();
}

void Playtest::RunFor(Duration duration) {
    // Only whole frames pass, so the end may be overshot: 50 ms with frames of 20 ms takes three
    // frames, or 60 ms.
    for (const Duration end = clock.Now() + duration; clock.Now() < end;) {
        Step();
    }
}

bool Playtest::RunAtMost(const std::function<bool()>& condition, Duration limit) {
    // The condition is tested before the time, so one that already holds costs no frame, and one
    // that comes true in the last frame still counts.
    for (const Duration end = clock.Now() + limit; !condition(); Step()) {
        if (clock.Now() >= end) {
            return false;
        }
    }
    return true;
}

void Playtest::RunUntil(const std::function<bool()>& condition, Duration limit, std::source_location where) {
    if (RunAtMost(condition, limit)) {
        return;
    }
    std::string report =
        fmt::format("{}:{}: still waiting after {} s", where.file_name(), where.line(), ToSeconds(limit));
    for (const auto& player : players) {
        if (player->IsRunning()) {
            report += fmt::format("\n{} is in {} and sees: {}", player->Name(),
                                  player->GetApp().GetScenes().ActiveName(), fmt::join(player->VisibleTexts(), " | "));
        }
    }
    throw std::runtime_error(report);
}

std::string Playtest::Operate(const std::vector<std::string>& words) {
    const Result<std::string> output = host->Operate(words);
    if (!output) {
        throw std::runtime_error(fmt::format("{}: {}", fmt::join(words, " "), output.Failure().message));
    }
    return *output;
}

}  // namespace Testing
