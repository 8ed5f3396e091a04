// What an honest player waits for the cloud server, with 10,000 players stored, while others do their worst. All come
// from one address, which is the hardest case: the server cannot tell the attacker's connections from a neighbour's.
#include <csignal>

#include <benchmark/benchmark.h>
#include <openssl/ssl.h>

#include "clocks.h"
#include "cloud_process.h"
#include "engine/core/files.h"
#include "online/transport/tls_web.h"
#include "server/cloud/game/caller.h"
#include "server_thread.h"
#include "support/cloud/cloud_world.h"

namespace {

using namespace std::chrono_literals;
using namespace Server::Cloud;
using Online::Cloud::Client;
using Testing::Must;

constexpr double FloodSeconds = 3;
constexpr double CalmSeconds = 1;  ///< afterwards, as a debt could keep the neighbours out for longer than the flood

/// A player with a record, on a device of its own.
class Device {
public:
    Device(const Online::WebAddress& server, std::filesystem::path folder)
        : client({server, std::move(folder)}, clock, Online::MakeTlsConnector()) {}

    void Register() {
        Await(client.SignInAsGuest());
        Await(client.Update(Bench::FinishedRecord(client.CurrentUser()->id)));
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
    std::signal(SIGPIPE, SIG_IGN);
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

void CloudUnderAttack(benchmark::State& state,
                      Flood (*begin)(const Online::WebAddress&, const std::filesystem::path&)) {
    Bench::AllowManySockets();
    double longestWait = 0;
    double grown = 0;
    for ([[maybe_unused]] auto iteration : state) {
        const Testing::TemporaryFolder folder;
        const Bench::ServerProcess victim(Bench::ServeCloud(folder.Path()));
        const Online::WebAddress address = Online::WebAddress::Parse(victim.Address()).value();
        HonestPlayer player(address);
        const double before = victim.Megabytes();
        const auto watch = [&] { grown = std::max(grown, victim.Megabytes() - before); };
        const double start = Bench::WallSeconds();
        {
            const Flood flood = begin(address, folder.Path() / "attacker");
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
