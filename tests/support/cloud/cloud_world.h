#pragma once

#include <list>

#include "online/cloud/client.h"
#include "online/transport/simulated_network.h"
#include "server/cloud/cloud_server.h"
#include "support/basics/folders.h"
#include "support/basics/wire.h"

namespace Testing {

/// Adds a small game to `definition`:
///
///     Open/...               anyone reads and writes; Open/Clans has an index on Profile/Name
///     Private/<user>/...     the user's own
///     Wallets/<user>/Coins   the user reads; only the function "pay" {amount} writes
///     Levels/<user>/Level    the user writes integers; nothing else there
///     Club                   those under Open/Members read
///     Banned/<user>          its presence is a ban
Server::Cloud::Definition WithSampleGame(Server::Cloud::Definition definition = {});

/// A cloud server and its clients on one thread and a simulated clock, over either form of the transport.
class CloudWorld {
public:
    using Client = Online::Cloud::Client;

    explicit CloudWorld(Wire wire = Wire::Simulated, Server::Cloud::Definition definition = WithSampleGame(),
                        Server::Cloud::Limits limits = {});
    ~CloudWorld();

    /// `name` is the client's host on the simulated network, and its folder. So a client of the same name is the same
    /// device.
    Client& NewClient(const std::string& name);
    Client& NewGuest(const std::string& name);
    void Quit(const Client& client);
    /// Opens links for tests that speak the protocol by hand.
    Online::WebConnector& RawConnector() { return *rawConnector; }

    void StartServer();
    void StopServer() { server.reset(); }

    /// Pumps everything, without moving the clock. Throws if the condition never comes true.
    void RunUntil(const std::function<bool()>& condition);
    void RunFor(Engine::Duration time);

    template <class T>
    Engine::Result<T> Await(const Online::Cloud::Answer<T>& answer) {
        RunUntil([&] { return answer.IsReady(); });
        return answer.Get();
    }
    /// 0 for a success.
    template <class T>
    Online::Cloud::ErrorCode CodeOf(const Online::Cloud::Answer<T>& answer) {
        const Engine::Result<T> result = Await(answer);
        return result ? Success : Online::Cloud::CodeOf(result.Failure());
    }
    /// Runs until the client has heard all that the server had for it.
    void Settle(Client& client);
    Online::HttpResponse Request(Online::HttpRequest request);
    /// Reads as the operator.
    Engine::Json Stored(const Online::Cloud::Path& path);

    static constexpr Online::Cloud::ErrorCode Success{};

    TemporaryFolder folder;
    Engine::SimulatedClock clock;
    Online::SimulatedNetwork network{clock};
    Server::Cloud::Settings settings;
    Server::Cloud::Definition definition;
    Online::WebAddress address;
    std::unique_ptr<Server::Cloud::CloudServer> server;

private:
    std::unique_ptr<Online::WebConnector> NewConnector(const std::string& host);
    void Pump();

    const Wire wire;
    std::unique_ptr<Online::WebConnector> rawConnector;
    std::list<Client> clients;
};

/// Listens on loopback with a certificate that is kept in `folder`, and fills in the address; its port may be 0.
std::unique_ptr<Online::WebListener> ListenOnLoopback(const std::filesystem::path& folder, Online::WebAddress& address);

/// Returns the value, or throws the failure's message.
template <class T>
T Must(Engine::Result<T> result) {
    if (!result) {
        throw std::runtime_error(result.Failure().message);
    }
    if constexpr (!std::is_void_v<T>) {
        return std::move(*result);
    }
}

}  // namespace Testing
