/*
 * Runs a cloud server and its clients in one loop, over TLS on loopback or over a simulated
 * network, as the wire says. The constructor starts the server, and each wait ends up in Pump,
 * which gives the server, the raw connector and every client a turn. The address is shared state:
 * StartServer writes the bound port into it, and clients made afterwards are given it. Only RunFor
 * moves the simulated clock; RunUntil, and Settle and Request through it, leave it still.
 */
#include "support/cloud/cloud_world.h"

#include "online/transport/simulated_web.h"
#include "online/transport/tls_web.h"

namespace Testing {

using namespace std::chrono_literals;
using namespace Server::Cloud;

Definition WithSampleGame(Definition definition) {
    // "user" refers to the $user segment of a rule's path, so one check serves both Private and
    // Wallets.
    const auto isOwner = [](const Access& access) { return access.IsUser("user"); };
    AccessRules& rules = definition.rules;
    rules.AllowRead("Open", AnyUser);
    rules.AllowWrite("Open/**", AnyUser);
    rules.AllowRead("Private/$user", isOwner);
    rules.AllowWrite("Private/$user/**", isOwner);
    rules.AllowRead("Wallets/$user/Coins", isOwner);
    // A removal leaves no integer to test, so it has to be let through on its own.
    rules.AllowWrite("Levels/$user/Level", [](const Access& access) {
        return access.IsUser("user") && (access.IsRemoval() || access.newValue.AsInt());
    });
    rules.AllowRead("Club",
                    [](const Access& access) { return access.before.Exists(Path("Open/Members") / access.userId); });
    definition.indexes.push_back({"Open/Clans", "Profile/Name"});

    // The balance is checked after the decrement, on the value the call itself has written: 50
    // coins and an amount of 80 give -30 and the error. A missing amount counts as 0. It is
    // widened to 64 bits before the minus sign, so that even the lowest int can be negated.
    definition.functions["pay"] = [](FunctionCall& call) -> Result<Json> {
        const Path coins = Path("Wallets") / call.userId / "Coins";
        call.tree.Set(coins,
                      Online::Cloud::Increment(-std::int64_t{call.arguments.Child("amount").AsInt().value_or(0)}));
        if (call.tree.Read(coins).AsInt64() < 0) {
            return Engine::Error{"insufficientBalance"};
        }
        return Json("200");
    };
    // Presence alone decides. Neither the value stored under Banned nor the third argument plays a
    // part.
    definition.isBanned = [](const Tree& tree, const std::string& userId, std::int64_t) {
        return tree.Exists(Path("Banned") / userId);
    };
    definition.remoteConfig["AutoLogin"] = true;
    definition.remoteConfig["GameVersion"] = "0.0.0";
    return definition;
}

std::unique_ptr<Online::WebListener> ListenOnLoopback(const std::filesystem::path& folder,
                                                      Online::WebAddress& address) {
    const Online::CertificateFiles files{folder / "certificate.pem", folder / "certificate.key"};
    // The certificate is made once per folder, so a server that starts again there keeps the
    // fingerprint that its clients already hold.
    if (!std::filesystem::exists(files.certificate)) {
        Must(Online::CreateSelfSignedCertificate(files));
    }
    Online::TlsListenerSettings settings{.port = address.port, .files = files};
    settings.maxConnectionsPerHost = settings.maxConnections;  // all clients come from this machine
    Online::BoundWebListener bound = Must(Online::ListenWithTls(settings));
    // The port is taken from the bound listener, because the requested one may have been 0.
    address = {"127.0.0.1", bound.port, Must(Online::ReadFingerprint(files.certificate))};
    return std::move(bound.listener);
}

// Members are set up in the order of their declaration, not of this list. NewConnector reads the
// members network and wire, so both must stay declared before rawConnector.
CloudWorld::CloudWorld(Wire wire, Definition definition, Limits limits)
    : settings{.folder = folder.Path() / "server",
               .limits = limits,
               .hashingThreads = wire == Wire::Real ? 2 : 0,
               .cheapHashing = true,
               .flushCommits = false},
      definition(std::move(definition)),
      address{.host = "server", .port = 0},
      wire(wire),
      rawConnector(NewConnector("raw")) {
    StartServer();
}

// Members go in reverse order of declaration: the clients and the raw connector first, then the
// server, and the network, clock and folder last.
CloudWorld::~CloudWorld() = default;

// The clients live in a list, so the returned reference stays valid while others are added or
// quit.
CloudWorld::Client& CloudWorld::NewClient(const std::string& name) {
    return clients.emplace_back(Online::Cloud::ClientSettings{address, folder.Path() / name}, clock,
                                NewConnector(name));
}

CloudWorld::Client& CloudWorld::NewGuest(const std::string& name) {
    Client& client = NewClient(name);
    Must(Await(client.SignInAsGuest()));
    return client;
}

// Finds the client by its address in memory and destroys it, after which references to it are
// dead.
void CloudWorld::Quit(const Client& client) {
    clients.remove_if([&](const Client& other) { return &other == &client; });
}

// The first start replaces port 0 by the bound port, and a later start asks for that same port, so
// that existing clients find the server again. Call StopServer before starting anew: the
// assignment at the end destroys a running server only after its successor has started on the same
// folder and port.
void CloudWorld::StartServer() {
    std::unique_ptr<Online::WebListener> listener;
    if (wire == Wire::Real) {
        listener = ListenOnLoopback(folder.Path(), address);
    } else {
        Online::BoundWebListener bound = Must(Online::ListenSimulated(network, address.host, address.port));
        address.port = bound.port;
        listener = std::move(bound.listener);
    }
    settings.publicAddress = address.HostAndPort();
    server = Must(CloudServer::Start(settings, definition, clock, std::move(listener)));
}

void CloudWorld::RunUntil(const std::function<bool()>& condition) {
    // The limit is in real time, because the simulated clock stands still in this loop and would
    // never reach it.
    const auto hopeless = std::chrono::steady_clock::now() + (wire == Wire::Real ? 120s : 30s);
    while (!condition()) {
        if (std::chrono::steady_clock::now() > hopeless) {
            throw std::runtime_error("The condition never came true");
        }
        Pump();
    }
}

// Moves in steps of 100 ms with one round of pumping after each, so the time is rounded up: 250 ms
// take three steps and end at 300 ms. A time of zero pumps nothing.
void CloudWorld::RunFor(Engine::Duration time) {
    for (const Engine::Duration end = clock.Now() + time; clock.Now() < end;) {
        clock.Advance(100ms);
        Pump();
    }
}

// The read is only a marker. Its value is dropped; its answer shows that what the server sent
// earlier has come through.
void CloudWorld::Settle(Client& client) {
    Must(Await(client.Read(".info/serverTimeOffset")));
}

Online::HttpResponse CloudWorld::Request(Online::HttpRequest request) {
    const auto exchange = rawConnector->Request(address, std::move(request));
    RunUntil([&] { return exchange->IsDone(); });
    // Throws if the exchange ended without a response.
    return exchange->TakeResponse().value();
}

// Asks the server object directly, not through a client, so it needs a running server.
Json CloudWorld::Stored(const Path& path) {
    return Must(server->Read(path)).Value();
}

std::unique_ptr<Online::WebConnector> CloudWorld::NewConnector(const std::string& host) {
    return wire == Wire::Real ? Online::MakeTlsConnector() : Online::MakeSimulatedConnector(network, host);
}

void CloudWorld::Pump() {
    // The server is absent between StopServer and StartServer, while the clients go on being
    // pumped.
    if (server) {
        server->Pump(1ms);
    }
    rawConnector->Poll();
    for (Client& client : clients) {
        client.Pump();
    }
}

}  // namespace Testing
