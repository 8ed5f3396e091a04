// How many players one cloud carries, and what each costs it. `RelayPlayers` measures the same for a relay.
#include <benchmark/benchmark.h>

#include "clocks.h"
#include "cloud_process.h"
#include "online/transport/tls_web.h"
#include "server/cloud/game/caller.h"
#include "server_thread.h"
#include "support/cloud/cloud_world.h"

namespace {

using namespace Server::Cloud;
using Online::Cloud::Client;
using Testing::Must;

/// Players in matches, with what the game keeps open for each. A player reports a kill every ten seconds and reads what
/// it has earned.
class Crowd {
public:
    explicit Crowd(const Online::WebAddress& server) : server(server) {}

    void Grow(std::size_t count) {
        constexpr std::size_t AtOnce = 100;
        while (players.size() < count) {
            const std::size_t first = players.size();
            while (players.size() < std::min(count, first + AtOnce)) {
                players.emplace_back(
                    Online::Cloud::ClientSettings{server, folder.Path() / std::to_string(players.size())}, clock,
                    connector);
            }
            ForEach(first, [](Client& client) { return client.SignInAsGuest(); });
            ForEach(first,
                    [](Client& client) { return client.Update(Bench::FinishedRecord(client.CurrentUser()->id)); });
            ForEach(first, [](Client& client) {
                return client.SetOnDisconnect(UserPath(client.CurrentUser()->id, UserTree::IsOnline), 0);
            });
            for (std::size_t index = first; index < players.size(); ++index) {
                for (const char* route : {UserTree::Ban, UserTree::Mute, UserTree::Clan, UserTree::IncomingInvites,
                                          UserTree::OperationInvites}) {
                    const Path path = UserPath(players[index].CurrentUser()->id, Path(route));
                    listeners.push_back(players[index].OnValue(path, [](const auto&) {}));
                }
            }
        }
    }

    void Play(double seconds) {
        constexpr double SecondsPerKill = 10;
        const double start = Bench::WallSeconds();
        std::size_t kills = 0;
        for (double now = start; now < start + seconds; now = Bench::WallSeconds()) {
            const auto due =
                static_cast<std::size_t>((now - start) / SecondsPerKill * static_cast<double>(players.size()));
            for (; kills < due; ++kills) {
                Client& client = players[kills % players.size()];
                client.Call("killSandboxEnemy", {{"reason", 0}, {"wepId", 0}, {"isHeadshot", false}});
                client.Read(UserPath(client.CurrentUser()->id, UserTree::Experience));
                client.Read(UserPath(client.CurrentUser()->id, UserTree::Progression));
            }
            std::ranges::for_each(players, &Client::Pump);
        }
    }

private:
    template <class Ask>
    void ForEach(std::size_t first, Ask ask) {
        std::vector<decltype(ask(players.front()))> answers;
        for (std::size_t index = first; index < players.size(); ++index) {
            answers.push_back(ask(players[index]));
        }
        while (!std::ranges::all_of(answers, [](const auto& answer) { return answer.IsReady(); })) {
            std::ranges::for_each(players, &Client::Pump);
        }
        std::ranges::for_each(answers, [](const auto& answer) { Must(answer.Get()); });
    }

    const Online::WebAddress server;
    const Testing::TemporaryFolder folder;
    const Engine::SystemClock clock;
    const std::shared_ptr<Online::WebConnector> connector = Online::MakeTlsConnector();
    std::deque<Client> players;
    std::vector<Online::Cloud::Listener> listeners;
};

void CloudPlayers(benchmark::State& state) {
    constexpr int Players = 4'000;
    constexpr double Seconds = 10;
    constexpr double KilobytesPerMegabyte = 1e3;
    Bench::AllowManySockets();
    for ([[maybe_unused]] auto iteration : state) {
        const Testing::TemporaryFolder folder;
        const Bench::ServerProcess server(Bench::ServeCloud(
            folder.Path(), {.allowancesPerHost = Players, .storedBytesBurst = 1e12, .attemptsPerHost = Players}));
        Crowd crowd(Online::WebAddress::Parse(server.Address()).value());
        crowd.Grow(Players / 4);  // enough to fill the database's cache
        const double megabytes = server.Megabytes();
        crowd.Grow(Players);
        state.counters["kilobytes_each"] =
            KilobytesPerMegabyte * (server.Megabytes() - megabytes) / (Players - Players / 4);
        const double busy = server.ProcessorSeconds();
        crowd.Play(Seconds);
        state.counters["players_per_core"] = Players * Seconds / (server.ProcessorSeconds() - busy);
    }
}
BENCHMARK(CloudPlayers)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

}  // namespace
