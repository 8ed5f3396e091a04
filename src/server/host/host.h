#pragma once

#include <mutex>

#include "online/transport/tls_web.h"
#include "server/cloud/cloud_server.h"
#include "server/relay/relay_server.h"

namespace Online {
class SimulatedNetwork;
}

namespace Server {

struct HostSettings {
    static constexpr std::uint16_t DefaultCloudPort = 7440;  ///< TCP
    static constexpr std::uint16_t DefaultRelayPort = 7441;  ///< UDP

    /// Its folder serves the relay too; its public address is filled in here.
    Cloud::Settings cloud;
    std::string bindAddress = "127.0.0.1";
    /// The name or address by which players reach this machine.
    std::string publicHost = "127.0.0.1";
    /// 0 takes any free port, and keeps it when the service starts again.
    std::uint16_t cloudPort = DefaultCloudPort;
    std::uint16_t relayPort = DefaultRelayPort;
    /// From an authority. Without one the host makes its own, and its address carries the fingerprint.
    std::optional<Online::CertificateFiles> certificate = {};
    /// The regions that this relay serves; empty for all.
    std::vector<std::string> regions = {};
    /// For a relay whose cloud runs elsewhere.
    std::optional<Online::Cloud::TokenVerifier> cloudKey = {};

    /// For a simulated network: no threads, cheap hashing, no waiting for the disk, repeatable user ids.
    static HostSettings ForSimulation(std::filesystem::path folder, std::string host = "server");
};

/// The cloud and the relay of one machine, tied together: the relay trusts the cloud's tokens and hears of its bans,
/// and the cloud tells players where the relay is. It has no thread; `RunningHost` gives it some.
///
///     Host host(HostSettings::ForSimulation(folder), clock, &network);
///     host.Start();
///     host.Pump();                                // every step
///     host.Operate({"ban", "wolf", "7d"});
class Host {
public:
    /// On real sockets, or as the host `publicHost` of a simulated network.
    Host(HostSettings settings, const Engine::Clock& clock, Online::SimulatedNetwork* simulation = nullptr);
    ~Host();

    /// Both services. Starting one that runs does nothing.
    Engine::Result<> Start();
    Engine::Result<> StartCloud();
    /// Needs the cloud to have started once, or `cloudKey`.
    Engine::Result<> StartRelay();
    void StopCloud();
    void StopRelay();

    void Pump();
    /// Each waits up to `patience` for work, and may have a thread of its own.
    void PumpCloud(std::chrono::milliseconds patience);
    void PumpRelay(std::chrono::milliseconds patience);

    /// Runs one of `OperatorCommands()`, on the cloud's thread, and answers what to print.
    Engine::Result<std::string> Operate(const std::vector<std::string>& words);

    /// What to give the game. Known once the cloud has started.
    const Online::WebAddress& Address() const { return address; }
    /// `host:port`, once the relay has started.
    std::string RelayAddress() const;
    /// Null while stopped.
    Cloud::CloudServer* RunningCloud() const { return cloud.get(); }
    RelayServer* RunningRelay() const { return relay.get(); }

private:
    struct Ban {
        std::string userId;
        std::int64_t until;  ///< Unix ms
    };

    Engine::Result<Online::BoundWebListener> ListenForWeb();
    Engine::Result<> PublishRelay();
    void NoteChange(const Cloud::LeafChange& change);

    HostSettings settings;
    const Engine::Clock& clock;
    Online::SimulatedNetwork* const simulation;
    Online::WebAddress address;
    std::mutex bansMutex;
    std::vector<Ban> bansToPassOn;
    std::unique_ptr<Online::DatagramNetwork> datagrams;
    std::unique_ptr<RelayServer> relay;
    std::unique_ptr<Cloud::CloudServer> cloud;
};

}  // namespace Server
