// What the cloud server bears, with 10,000 players stored: many players at once, and others who do their worst. All
// come from one address, which is the hardest case: the server cannot tell the attacker's connections from a
// neighbour's.
#include <csignal>
#include <fstream>

#include <benchmark/benchmark.h>
#include <openssl/ssl.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include "clocks.h"
#include "engine/core/files.h"
#include "engine/core/text.h"
#include "online/transport/tls_web.h"
#include "rules/names.h"
#include "rules/user_tree.h"
#include "server/cloud/game/caller.h"
#include "server/cloud/game/game_definition.h"
#include "support/cloud/cloud_world.h"

namespace {

using namespace std::chrono_literals;
using namespace Server::Cloud;
using Online::Cloud::Client;
using Testing::Must;

constexpr int StoredPlayers = 10'000;
constexpr double FloodSeconds = 3;
constexpr double CalmSeconds = 1;  ///< afterwards, as a debt could keep the neighbours out for longer than the flood
constexpr double BytesPerMegabyte = 1e6;

/// The server in a process of its own, so that its memory can be told from the attackers'.
class Victim {
public:
    explicit Victim(const std::filesystem::path& folder, const Limits& limits = {}) {
        std::array<int, 2> pipeEnds{};
        std::ignore = pipe(pipeEnds.data());
        process = fork();
        if (process == 0) {
            Serve(folder, limits, pipeEnds[1]);
        }
        close(pipeEnds[1]);
        std::array<char, 256> text{};
        std::ignore = read(pipeEnds[0], text.data(), text.size() - 1);
        close(pipeEnds[0]);
        address = Online::WebAddress::Parse(text.data()).value();
    }

    ~Victim() {
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }

    double Megabytes() const {
        std::size_t total = 0;
        std::size_t resident = 0;
        std::ifstream(fmt::format("/proc/{}/statm", process)) >> total >> resident;
        return static_cast<double>(resident * getpagesize()) / BytesPerMegabyte;
    }

    /// Of processor time.
    double BusySeconds() const {
        std::ifstream file(fmt::format("/proc/{}/stat", process));
        const std::string text{std::istreambuf_iterator<char>(file), {}};
        constexpr std::size_t UserTime = 11;  // counted behind the name, as is the system's that follows it
        const std::vector<std::string_view> fields =
            Engine::Split(std::string_view(text).substr(text.find(") ") + 2), ' ');
        const auto ticks =
            Engine::ParseInt(fields.at(UserTime)).value() + Engine::ParseInt(fields.at(UserTime + 1)).value();
        return static_cast<double>(ticks) / static_cast<double>(sysconf(_SC_CLK_TCK));
    }

    Online::WebAddress address{.port = 0};

private:
    // NOLINTNEXTLINE(bugprone-exception-escape): a fault must end the child, or it would run the other benchmarks.
    [[noreturn]] void Serve(const std::filesystem::path& folder, const Limits& limits, int addressPipe) noexcept {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        const Engine::SystemClock clock;
        const auto server =
            Must(CloudServer::Start({.folder = folder / "server", .limits = limits}, Must(GameDefinition()), clock,
                                    Testing::ListenOnLoopback(folder, address)));
        Populate(*server);
        const std::string text = address.ToString();
        std::ignore = write(addressPipe, text.data(), text.size());
        while (true) {
            server->Pump(100ms);
        }
    }

    static void Populate(CloudServer& server) {
        constexpr int PlayersPerCommit = 500;
        const Rules::Leaves record = Rules::DefaultUserRecord(0);
        for (int first = 0; first < StoredPlayers; first += PlayersPerCommit) {
            Must(server.Transact([&](Transaction& tree) {
                for (int index = first; index < first + PlayersPerCommit; ++index) {
                    for (const auto& [route, value] : record) {
                        tree.Set(UserPath(fmt::format("u{:016x}", index), Path(route)), value);
                    }
                }
                return Result<>();
            }));
        }
    }

    pid_t process = 0;
};

/// A player with a record, on a device of its own.
class Device {
public:
    Device(const Online::WebAddress& server, std::filesystem::path folder)
        : client({server, std::move(folder)}, clock, Online::MakeTlsConnector()) {}

    void Register() {
        Await(client.SignInAsGuest());
        std::vector<Online::Cloud::Write> writes;
        for (const auto& [route, value] : Rules::DefaultUserRecord(0)) {
            writes.push_back({Own(Path(route)), value});
        }
        Await(client.Update(writes));
    }

    template <class T>
    void Await(const Online::Cloud::Answer<T>& answer) {
        while (!answer.IsReady()) {
            client.Pump();
            std::this_thread::sleep_for(100us);
        }
    }

    Path Own(const Path& route) const { return UserPath(client.CurrentUser()->id, route); }

    const Engine::SystemClock clock;
    Client client;
};

/// Writes his presence again and again, and notes how long the answers take.
class HonestPlayer {
public:
    explicit HonestPlayer(const Online::WebAddress& server) : device(server, folder.Path()) {
        device.Register();
        thread = std::jthread([this](const std::stop_token& stop) {
            while (!stop.stop_requested()) {
                const double asked = Bench::WallSeconds();
                device.Await(device.client.Set(device.Own(UserTree::IsOnline), 1));
                longestWait = std::max(longestWait, Bench::WallSeconds() - asked);
                std::this_thread::sleep_for(5ms);
            }
        });
    }

    double LongestWait() {
        thread.request_stop();
        thread.join();
        return longestWait;
    }

private:
    const Testing::TemporaryFolder folder;
    Device device;
    double longestWait = 0;
    std::jthread thread;
};

/// Something that goes on making trouble each time it is called.
using Flood = std::function<void()>;

/// One account with 200 links, each with 64 listeners on the flag that it keeps changing.
Flood ListenToOwnWrites(const Online::WebAddress& server, const std::filesystem::path& folder) {
    constexpr int Links = 200;
    constexpr int ListenersPerLink = 64;
    auto devices = std::make_shared<std::deque<Device>>();
    devices->emplace_back(server, folder).Register();
    auto listeners = std::make_shared<std::vector<Online::Cloud::Listener>>();
    for (int link = 1; link < Links; ++link) {
        Device& device = devices->emplace_back(server, folder);
        for (int listener = 0; listener < ListenersPerLink; ++listener) {
            listeners->push_back(device.client.OnValue(device.Own(UserTree::IsOnline), [](const auto&) {}));
        }
    }
    return [devices, listeners, value = 0]() mutable {
        for (Device& device : *devices) {
            device.client.Pump();
        }
        value = 1 - value;
        devices->front().client.Set(devices->front().Own(UserTree::IsOnline), value);
    };
}

/// Updates that are refused, but name all there is.
Flood EraseEveryone(const Online::WebAddress& server, const std::filesystem::path& folder) {
    auto devices = std::make_shared<std::deque<Device>>();
    for (int index = 0; index < 10; ++index) {
        devices->emplace_back(server, folder / std::to_string(index)).Register();
    }
    return [devices] {
        for (Device& device : *devices) {
            device.client.Set("Users", nullptr);
            device.client.Set("Users", Online::Cloud::Increment(1));
            device.client.Pump();
        }
    };
}

/// As many requests as the wire takes, on links that are replaced as they are closed.
Flood AskWithoutPause(const Online::WebAddress& server, const std::filesystem::path&) {
    constexpr int Links = 20;
    const std::shared_ptr<Online::WebConnector> connector = Online::MakeTlsConnector();
    auto sockets = std::make_shared<std::vector<std::unique_ptr<Online::WebSocket>>>(Links);
    return [server, connector, sockets, serial = 0]() mutable {
        for (std::unique_ptr<Online::WebSocket>& socket : *sockets) {
            if (!socket || socket->IsClosed()) {
                socket = connector->Connect(server);
                socket->Send(fmt::format(R"({{"id":1,"op":"hello","version":1,"instance":"raw{}"}})", ++serial));
            }
            for (int request = 0; request < 100; ++request) {
                socket->Send(R"({"id":2,"op":"read","path":"Store"})");
            }
            while (socket->Receive()) {
            }
        }
        connector->Poll();
    };
}

/// 240 requests for a picture of 2 MB that are never read.
Flood LeaveDownloadsUnread(const Online::WebAddress& server, const std::filesystem::path& folder) {
    constexpr std::size_t PictureBytes = 2'000'000;
    constexpr int Downloads = 240;
    Must(
        Engine::WriteFileAtomically(folder.parent_path() / "server/files/picture.png", std::string(PictureBytes, 'x')));
    const std::shared_ptr<SSL_CTX> tls(SSL_CTX_new(TLS_client_method()), SSL_CTX_free);
    auto links = std::make_shared<std::vector<std::shared_ptr<BIO>>>();
    return [server, tls, links] {
        if (links->size() < Downloads) {
            const std::shared_ptr<BIO> link(BIO_new_ssl_connect(tls.get()), BIO_free_all);
            BIO_set_conn_hostname(link.get(), server.HostAndPort().c_str());
            BIO_puts(link.get(), "GET /files/picture.png HTTP/1.1\r\nHost: server\r\n\r\n");
            links->push_back(link);
        }
    };
}

void AllowManySockets() {
    rlimit descriptors{};
    getrlimit(RLIMIT_NOFILE, &descriptors);
    descriptors.rlim_cur = descriptors.rlim_max;
    setrlimit(RLIMIT_NOFILE, &descriptors);
    std::signal(SIGPIPE, SIG_IGN);
}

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
            ForEach(first, [](Client& client) { return client.Update(FinishedRecord(client)); });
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
    static std::vector<Online::Cloud::Write> FinishedRecord(const Client& client) {
        const std::string& id = client.CurrentUser()->id;
        std::vector<Online::Cloud::Write> writes;
        for (const auto& [route, value] : Rules::DefaultUserRecord(0)) {
            writes.push_back({UserPath(id, Path(route)), value});
        }
        const std::string name = id.substr(0, Rules::LongestUsername);
        writes.push_back({Path(Roots::Usernames) / name, id});
        writes.push_back({UserPath(id, UserTree::Username), name});
        writes.push_back({UserPath(id, UserTree::RegisterIsComplete), Online::Cloud::ServerTime()});
        return writes;
    }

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
    AllowManySockets();
    for ([[maybe_unused]] auto iteration : state) {
        const Testing::TemporaryFolder folder;
        const Victim server(folder.Path(), {.allowancesPerHost = Players, .attemptsPerHost = Players});
        Crowd crowd(server.address);
        crowd.Grow(Players / 4);  // until the database's cache is full
        const double megabytes = server.Megabytes();
        crowd.Grow(Players);
        state.counters["kilobytes_each"] =
            KilobytesPerMegabyte * (server.Megabytes() - megabytes) / (Players - Players / 4);
        const double busy = server.BusySeconds();
        crowd.Play(Seconds);
        state.counters["players_per_core"] = Players * Seconds / (server.BusySeconds() - busy);
    }
}
BENCHMARK(CloudPlayers)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

void CloudUnderAttack(benchmark::State& state,
                      Flood (*begin)(const Online::WebAddress&, const std::filesystem::path&)) {
    AllowManySockets();
    double longestWait = 0;
    double grown = 0;
    for ([[maybe_unused]] auto iteration : state) {
        const Testing::TemporaryFolder folder;
        const Victim victim(folder.Path());
        HonestPlayer player(victim.address);
        const double before = victim.Megabytes();
        const auto watch = [&] { grown = std::max(grown, victim.Megabytes() - before); };
        const double start = Bench::WallSeconds();
        {
            const Flood flood = begin(victim.address, folder.Path() / "attacker");
            for (const double began = Bench::WallSeconds(); Bench::WallSeconds() - began < FloodSeconds; watch()) {
                flood();
            }
        }
        for (const double ended = Bench::WallSeconds(); Bench::WallSeconds() - ended < CalmSeconds; watch()) {
            std::this_thread::sleep_for(10ms);
        }
        longestWait = std::max(longestWait, player.LongestWait());
        state.SetIterationTime(Bench::WallSeconds() - start);
    }
    state.counters["worst_wait_ms"] = 1e3 * longestWait;
    state.counters["grown_megabytes"] = grown;
}
BENCHMARK_CAPTURE(CloudUnderAttack, listeners, ListenToOwnWrites)->Iterations(1)->UseManualTime();
BENCHMARK_CAPTURE(CloudUnderAttack, refused_writes, EraseEveryone)->Iterations(1)->UseManualTime();
BENCHMARK_CAPTURE(CloudUnderAttack, requests, AskWithoutPause)->Iterations(1)->UseManualTime();
BENCHMARK_CAPTURE(CloudUnderAttack, downloads, LeaveDownloadsUnread)->Iterations(1)->UseManualTime();

}  // namespace
