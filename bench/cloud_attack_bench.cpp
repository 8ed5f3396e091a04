// How long an honest player waits for the cloud server, with 10,000 players stored, while others do their worst. All
// but the sign-ups come from his own address, which is the hardest case: the server cannot tell the attacker's
// connections from a neighbour's.
#include <csignal>

#include <benchmark/benchmark.h>
#include <netinet/in.h>
#include <openssl/ssl.h>
#include <sys/socket.h>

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
constexpr int StoredClans = 100;
constexpr const char* Email = "wolf@example.org";
constexpr const char* Password = "hunter22";
constexpr double CalmSeconds = 1;  ///< measured after the flood too, whose debt may still delay the neighbours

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

/// Something that a player asks for. The function returns when he has it.
using Wish = void (*)(Device&);

void ShowPresence(Device& device) {
    device.Await(device.client.Set(device.Own(UserTree::IsOnline), 1));
}

void SignInWithPassword(Device& device) {
    const auto signIn = device.client.SignIn(Email, Password);
    device.Await(signIn);
    Must(signIn.Get());
}

/// Repeats a wish without end, and notes the longest wait.
class HonestPlayer {
public:
    HonestPlayer(const Online::WebAddress& server, Wish wish) : device(server, folder.Path()) {
        device.Register();
        device.Await(device.client.LinkEmail(Email, Password));
        thread = std::jthread([this, wish](const std::stop_token& stop) {
            while (!stop.stop_requested()) {
                const double asked = Bench::WallSeconds();
                wish(device);
                longestWait = std::max(longestWait, Bench::WallSeconds() - asked);
                std::this_thread::sleep_for(wish == SignInWithPassword ? 100ms : 5ms);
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

/// An attack, which each call continues.
using Flood = std::function<void()>;

/// One account with 200 connections, each with 64 listeners on the flag that it keeps changing.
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

/// Updates that are refused, but concern the data of all players.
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

/// As many requests as the network takes, on connections that are replaced when the server closes them.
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

/// A TLS connection from another of the loopback's addresses.
BIO* DialFromElsewhere(SSL_CTX& tls, std::uint16_t port) {
    const int descriptor = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK + 1)}, .sin_zero = {}};
    bind(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
    address = {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    connect(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof(address));
    return BIO_push(BIO_new_ssl(&tls, 1), BIO_new_socket(descriptor, BIO_CLOSE));
}

/// Sends a WebSocket message, masked with zeros.
void SendByHand(BIO& link, const std::string& message) {
    const auto size = static_cast<std::uint16_t>(message.size());
    const std::string header{'\x82', '\xFE', static_cast<char>(size >> 8), static_cast<char>(size & 0xFF), 0, 0, 0, 0};
    const std::string frame = header + message;
    BIO_write(&link, frame.data(), static_cast<int>(frame.size()));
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

/// As many sign-ups as one address gets, at once. The attacker has another address than the players.
Flood SignUpInCrowds(const Online::WebAddress& server, const std::filesystem::path&) {
    constexpr int SignUps = 100;
    const std::shared_ptr<SSL_CTX> tls(SSL_CTX_new(TLS_client_method()), SSL_CTX_free);
    auto links = std::make_shared<std::vector<std::shared_ptr<BIO>>>();
    for (int index = 0; index < SignUps; ++index) {
        const std::shared_ptr<BIO>& link = links->emplace_back(DialFromElsewhere(*tls, server.port), BIO_free_all);
        BIO_puts(link.get(),
                 "GET / HTTP/1.1\r\nHost: server\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
                 "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n");
        std::array<char, 1024> answer{};
        BIO_read(link.get(), answer.data(), answer.size());
        SendByHand(*link, fmt::format(R"({{"id":1,"op":"hello","version":1,"instance":"crowd{}"}})", index));
        SendByHand(*link, fmt::format(R"({{"id":2,"op":"signUp","email":"crowd{}@example.org","password":"hunter22"}})",
                                      index));
    }
    return [tls, links] {};
}

/// Forty players who open the clans' page at the same moment, once a second.
Flood BrowseClans(const Online::WebAddress& server, const std::filesystem::path& folder) {
    constexpr int Players = 40;
    constexpr int Newest = 50;
    auto devices = std::make_shared<std::deque<Device>>();
    for (int index = 0; index < Players; ++index) {
        devices->emplace_back(server, folder / std::to_string(index)).Register();
    }
    return [devices, next = Bench::WallSeconds()]() mutable {
        if (Bench::WallSeconds() >= next) {
            next += 1;
            const Query newest = Query(Roots::ClanDataPublic, "Profile/Details/CreationTime").Last(Newest);
            for (Device& device : *devices) {
                device.client.Read(Query(newest).Show("Profile").Count("Members"));
            }
        }
        for (Device& device : *devices) {
            device.client.Pump();
        }
    };
}

void CloudUnderAttack(benchmark::State& state, Flood (*begin)(const Online::WebAddress&, const std::filesystem::path&),
                      Wish wish = ShowPresence) {
    Bench::AllowManySockets();
    double longestWait = 0;
    double grown = 0;
    for ([[maybe_unused]] auto iteration : state) {
        const Testing::TemporaryFolder folder;
        const Bench::ServerProcess victim(Bench::ServeCloud(folder.Path(), {}, StoredClans));
        const Online::WebAddress address = Online::WebAddress::Parse(victim.Address()).value();
        HonestPlayer player(address, wish);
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
BENCHMARK_CAPTURE(CloudUnderAttack, sign_ups, SignUpInCrowds, SignInWithPassword)->Iterations(1)->UseManualTime();
BENCHMARK_CAPTURE(CloudUnderAttack, clan_page, BrowseClans)->Iterations(1)->UseManualTime();

}  // namespace
