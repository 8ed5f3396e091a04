// The cloud server on real TLS sockets with 2,000 connected users, flushing every commit.
#include <benchmark/benchmark.h>

#include "engine/core/random.h"
#include "online/transport/tls_web.h"
#include "server/cloud/sqlite.h"
#include "server_thread.h"
#include "support/cloud/cloud_world.h"

namespace {

using namespace std::chrono_literals;
using namespace Server::Cloud;
using Online::Cloud::Client;
using Online::Cloud::Increment;
using Testing::Must;

constexpr int ConnectedUsers = 2'000;
constexpr int FewUsers = 1'000;
constexpr int ManyUsers = 100'000;
constexpr int LeavesPerUser = 36;  ///< as many as a new player's record has

/// Figures that are compared are measured in turns, so that a busy spell of the machine hits both.
constexpr int Turns = 5;
constexpr std::chrono::milliseconds TurnLength = 600ms;

/// Means over all turns.
struct Figures {
    double perSecond = 0;
    double serverMicroseconds = 0;  ///< of processor time for one request; the clients' speed plays no part in it
};

/// How many things `step` does in a second. Each call returns how many it has done.
double RateOf(const std::function<int()>& step) {
    const Engine::SystemClock clock;
    const Engine::Duration start = clock.Now();
    double count = 0;
    while (clock.Now() - start < TurnLength) {
        count += step();
    }
    return count / Engine::ToSeconds(clock.Now() - start);
}

/// The work of a kill's reward: a ban check, two settings read, and four counters raised.
Definition BenchmarkGame() {
    Definition definition = Testing::WithSampleGame();
    definition.seed = {{"Bonus", {{"Experience", 1}, {"Coins", 1}}}};
    definition.functions["kill"] = [](FunctionCall& call) -> Result<Json> {
        const Snapshot bonus = call.tree.Read("Bonus");
        const Path user = Path("Private") / call.userId;
        call.tree.Set(user.Join("Profile/Experience"), Increment(25 * bonus.Child("Experience").AsInt64().value()));
        call.tree.Set(user.Join("Progression/Coins"), Increment(15 * bonus.Child("Coins").AsInt64().value()));
        call.tree.Set(user.Join("Stats/Kills"), Increment(1));
        call.tree.Set(user / "Weapons" / call.arguments.Child("weapon").AsInt().value() / "Kills", Increment(1));
        return Json("200");
    };
    return definition;
}

/// A server on its own thread, whose tree holds the records of `storedUsers` under Open.
class Service {
public:
    explicit Service(int storedUsers) : storedUsers(storedUsers) {
        // No limit holds here: the clients write as fast as they can, all from one address, and the clock stands still.
        const Limits limits{.requestBurst = 1e12, .attemptsPerHost = std::numeric_limits<int>::max()};
        server = Must(CloudServer::Start({.folder = folder.Path() / "server", .limits = limits}, BenchmarkGame(), clock,
                                         Testing::ListenOnLoopback(folder.Path(), address)));
        Populate();
        thread.emplace([this] { server->Pump(20ms); });
    }

    void Connect(int userCount) {
        std::vector<Online::Cloud::Answer<Online::Cloud::User>> signIns;
        for (int i = 0; i < userCount; ++i) {
            const Online::Cloud::ClientSettings settings{address, folder.Path() / std::to_string(i)};
            signIns.push_back(clients.emplace_back(settings, clock, connector).SignInAsGuest());
            if (i % 100 == 99 || i == userCount - 1) {
                while (!std::ranges::all_of(signIns, [](const auto& signIn) { return signIn.IsReady(); })) {
                    std::ranges::for_each(clients, &Client::Pump);
                }
            }
        }
        for (const auto& signIn : signIns) {
            Must(signIn.Get());
        }
    }

    /// Gives every client whose last request is answered a new one, and counts those answers.
    template <class Answers, class Ask>
    int KeepBusy(Answers& answers, Ask ask) {
        int answered = 0;
        for (std::size_t i = 0; i < clients.size(); ++i) {
            if (i == answers.size()) {
                answers.push_back(ask(clients[i]));
            }
            clients[i].Pump();
            if (answers[i].IsReady()) {
                Must(answers[i].Get());
                answers[i] = ask(clients[i]);
                ++answered;
            }
        }
        return answered;
    }

    /// Keeps every client busy for a turn. The rate counts only requests that are made and answered within it.
    template <class Ask>
    void RunTurn(Figures& figures, Ask ask) {
        const double busyBefore = thread->ProcessorSeconds();
        std::vector<decltype(ask(clients.front()))> answers;
        int requests = 0;
        const auto askAndCount = [&](Client& client) {
            ++requests;
            return ask(client);
        };
        figures.perSecond += RateOf([&] { return KeepBusy(answers, askAndCount); }) / Turns;
        while (!std::ranges::all_of(answers, [](const auto& answer) { return answer.IsReady(); })) {
            std::ranges::for_each(clients, &Client::Pump);
        }
        figures.serverMicroseconds += 1e6 * (thread->ProcessorSeconds() - busyBefore) / requests / Turns;
    }

    /// Writes to random users, so that a large tree gets no help from the cache.
    void RunTurnOfWrites(Figures& figures) {
        RunTurn(figures, [this](Client& client) {
            return client.Set(UserPath(random.Int(0, storedUsers)).Join("Branch0/Value0"), Increment(1));
        });
    }

private:
    static Path UserPath(int index) { return Path("Open") / fmt::format("u{:016x}", Engine::Random(index).Bits()); }

    void Populate() {
        constexpr int UsersPerCommit = 1'000;
        Json record;
        for (int leaf = 0; leaf < LeavesPerUser; ++leaf) {
            record[fmt::format("Branch{}", leaf / 6)][fmt::format("Value{}", leaf % 6)] = leaf;
        }
        for (int first = 0; first < storedUsers; first += UsersPerCommit) {
            Must(server->Transact([&](Transaction& tree) {
                for (int index = first; index < first + UsersPerCommit; ++index) {
                    tree.Set(UserPath(index), record);
                }
                return Result<>();
            }));
        }
    }

    const int storedUsers;
    const Testing::TemporaryFolder folder;
    const Engine::SimulatedClock clock;  ///< stands still, so that a service keeps its connections while it is idle
    Engine::Random random;
    Online::WebAddress address{.port = 0};
    std::unique_ptr<CloudServer> server;
    std::optional<Bench::ServerThread> thread;
    const std::shared_ptr<Online::WebConnector> connector = Online::MakeTlsConnector();
    std::deque<Client> clients;
};

/// One row changed and flushed at a time, with the server's own settings.
class BareCommits {
public:
    BareCommits() { sqlite.ExecuteScript("CREATE TABLE counter (value); INSERT INTO counter VALUES (0)"); }

    double PerSecond() {
        return RateOf([this] {
            sqlite.Execute("UPDATE counter SET value = value + 1");
            sqlite.Commit();
            return 1;
        });
    }

private:
    const Testing::TemporaryFolder folder;
    Sqlite sqlite{folder.Path() / "bare.db", true};
};

void Cloud(benchmark::State& state) {
    Bench::AllowManySockets();
    BareCommits bare;
    Service small(FewUsers);
    Service large(ManyUsers);
    small.Connect(ConnectedUsers);
    large.Connect(ConnectedUsers);

    double bareCommits = 0;
    Figures calls;
    Figures amongFew;
    Figures amongMany;
    for ([[maybe_unused]] auto iteration : state) {
        bareCommits += bare.PerSecond() / Turns;
        large.RunTurn(calls, [](Client& client) { return client.Call("kill", {{"weapon", 3}}); });
        small.RunTurnOfWrites(amongFew);
        large.RunTurnOfWrites(amongMany);
    }
    state.counters["calls_per_s"] = calls.perSecond;
    state.counters["call_cpu_us"] = calls.serverMicroseconds;
    state.counters["bare_per_s"] = bareCommits;
    state.counters["vs_bare"] = calls.perSecond / bareCommits;
    state.counters["writes_per_s"] = amongMany.perSecond;
    state.counters["growth"] = amongFew.perSecond / amongMany.perSecond;
    state.counters["growth_cpu"] = amongMany.serverMicroseconds / amongFew.serverMicroseconds;
}
BENCHMARK(Cloud)->Iterations(Turns)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
