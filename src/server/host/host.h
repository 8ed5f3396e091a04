#pragma once

#include <functional>
#include <mutex>

#include "online/transport/tls_web.h"
#include "server/chat/chat_server.h"
#include "server/cloud/cloud_server.h"
#include "server/relay/relay_server.h"

namespace Online {
class SimulatedNetwork;
}

namespace Server {

struct HostSettings {
    static constexpr std::uint16_t DefaultCloudPort = 7440;  ///< TCP
    static constexpr std::uint16_t DefaultRelayPort = 7441;  ///< UDP
    static constexpr std::uint16_t DefaultChatPort = 7442;   ///< UDP

    /// The settings of the cloud. The relay and the chat use its `folder` too, and the host fills in its
    /// `publicAddress`.
    Cloud::Settings cloud;
    std::string bindAddress = "127.0.0.1";
    /// The name or address by which players reach this machine.
    std::string publicHost = "127.0.0.1";
    /// 0 takes any free port, and keeps it when the service starts again.
    std::uint16_t cloudPort = DefaultCloudPort;
    std::uint16_t relayPort = DefaultRelayPort;
    std::uint16_t chatPort = DefaultChatPort;
    /// A certificate from an authority. Without one the host makes its own, and its address carries the fingerprint.
    std::optional<Online::CertificateFiles> certificate = {};
    /// The regions that this relay serves; empty for all.
    std::vector<std::string> regions = {};
    /// Players and downloads that the cloud serves at once. Each takes a file descriptor.
    std::size_t mostConnections = 10'000;
    /// The cloud's public key, for a relay or a chat whose cloud runs elsewhere.
    std::optional<Online::Cloud::TokenVerifier> cloudKey = {};

    /// Settings for a simulated network: no threads, cheap hashing, no waiting for the disk, repeatable user ids.
    static HostSettings ForSimulation(std::filesystem::path folder, std::string host = "server");
};

/// The cloud, the relay and the chat of one machine, connected with each other: relay and chat trust the cloud's tokens
/// and hear of its bans, and the cloud tells players where the others are. It has no threads of its own; `RunningHost`
/// adds them.
///
///     Host host(HostSettings::ForSimulation(folder), clock, &network);
///     host.Start();
///     host.Pump();                                // every step
///     host.Operate({"ban", "wolf", "7d"});
class Host {
public:
    /// Runs on real sockets, or as the host `publicHost` of a simulated network.
    Host(HostSettings settings, const Engine::Clock& clock, Online::SimulatedNetwork* simulation = nullptr);
    ~Host();

    /// Starts all services. Starting one that runs does nothing.
    Engine::Result<> Start();
    Engine::Result<> StartCloud();
    /// The relay and the chat can start only after the cloud has started once, or with `cloudKey`.
    Engine::Result<> StartRelay();
    Engine::Result<> StartChat();
    void StopCloud();
    void StopRelay();
    void StopChat();

    void Pump();
    /// Each of these waits up to `patience` for work, and may run on a thread of its own.
    void PumpCloud(std::chrono::milliseconds patience);
    void PumpRelay(std::chrono::milliseconds patience);
    void PumpChat(std::chrono::milliseconds patience);

    /// Runs one of `OperatorCommands()`, on the cloud's thread, and returns what to print.
    Engine::Result<std::string> Operate(const std::vector<std::string>& words);

    /// The address to give to the game. Known once the cloud has started.
    const Online::WebAddress& Address() const { return address; }
    /// `host:port`, once the relay has started.
    std::string RelayAddress() const;
    /// `host:port/key`, where `key` is the chat's public key. The chat must have started.
    std::string ChatAddress() const;
    /// Null while stopped.
    Cloud::CloudServer* RunningCloud() const { return cloud.get(); }
    RelayServer* RunningRelay() const { return relay.get(); }
    ChatServer* RunningChat() const { return chat.get(); }

private:
    /// Decisions that one service must tell another. They wait here, because the other may run on another thread.
    template <class Service>
    struct Notices {
        std::mutex mutex;
        std::vector<std::function<void(Service&)>> waiting;

        void Add(std::function<void(Service&)> notice);
        void PassOn(Service& service);
    };

    /// What relay and chat have in common: a key in the data folder, and a UDP port that they keep.
    struct Endpoint {
        Online::SealingKeyPair keys;
        std::unique_ptr<Online::DatagramHost> listener;
    };

    Engine::Result<Online::BoundWebListener> ListenForWeb();
    Engine::Result<Endpoint> Listen(std::string_view service, std::uint16_t& port, std::size_t mostPeers);
    /// Tells players where the running services are.
    Engine::Result<> Publish();
    void NoteChange(const Cloud::LeafChange& change);
    void TellRelay(std::function<void(RelayServer&)> notice);
    void TellChat(std::function<void(ChatServer&)> notice);

    HostSettings settings;
    const Engine::Clock& clock;
    Online::SimulatedNetwork* const simulation;
    Online::WebAddress address;
    Notices<RelayServer> relayNotices;
    Notices<ChatServer> chatNotices;
    std::unique_ptr<Online::DatagramNetwork> datagrams;
    std::unique_ptr<RelayServer> relay;
    std::unique_ptr<ChatServer> chat;
    std::unique_ptr<Cloud::CloudServer> cloud;
};

}  // namespace Server
