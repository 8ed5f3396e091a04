/*
 * Starts, stops and pumps the cloud, the relay and the chat of one machine, and carries decisions
 * between them. The cloud starts first, because it yields the key without which the other two
 * refuse to listen. Changes in the cloud's tree and accounts arrive through observers, which turn
 * them into notices; each notice waits in a queue until the service that it concerns is pumped.
 * Each successful start ends in `Publish`, which writes the addresses of the running services into
 * the cloud.
 */
#include "server/host/host.h"

#include "online/transport/simulated_datagram.h"
#include "online/transport/simulated_web.h"
#include "online/transport/udp_network.h"
#include "rules/chat_channels.h"
#include "rules/clan_tree.h"
#include "server/cloud/game/game_definition.h"
#include "server/cloud/game/moderation.h"
#include "server/host/operator_commands.h"

namespace Server {

using Engine::Error;
using Engine::Result;

HostSettings HostSettings::ForSimulation(std::filesystem::path folder, std::string host) {
    return {.cloud = {.folder = std::move(folder),
                      .hashingThreads = 0,
                      .cheapHashing = true,
                      .flushCommits = false,
                      .userIdSeed = 1},
            .publicHost = std::move(host)};
}

Host::Host(HostSettings givenSettings, const Engine::Clock& clock, Online::SimulatedNetwork* simulation)
    : settings(std::move(givenSettings)),
      clock(clock),
      simulation(simulation),
      address{.host = settings.publicHost, .port = settings.cloudPort} {
    // `Publish` writes one address per region, so an empty list must become the full list here, or
    // no relay address would be written.
    if (settings.regions.empty()) {
        settings.regions = RelayOptions().regions;
    }
    if (simulation) {
        datagrams = std::make_unique<Online::SimulatedDatagramNetwork>(*simulation, settings.publicHost);
    } else {
        datagrams = std::make_unique<Online::UdpNetwork>();
    }
}

// Members are destroyed in reverse order of declaration. The cloud therefore goes first, while the
// queues that its observers fill still exist.
Host::~Host() = default;

template <class Service>
void Host::Notices<Service>::Add(std::function<void(Service&)> notice) {
    const std::scoped_lock lock(mutex);
    waiting.push_back(std::move(notice));
}

// Empties the queue and runs its notices in the order in which they were added. The lock is held
// meanwhile, so a notice must not add to the queue that it came from; adding to the other
// service's queue is possible, because that has its own mutex.
template <class Service>
void Host::Notices<Service>::PassOn(Service& service) {
    const std::scoped_lock lock(mutex);
    for (const std::function<void(Service&)>& notice : std::exchange(waiting, {})) {
        notice(service);
    }
}

Result<> Host::Start() {
    // The order matters, because starting the cloud sets `settings.cloudKey`, which `Listen`
    // demands. After a failure the services that did start keep running, and another call skips
    // them.
    for (const auto start : {&Host::StartCloud, &Host::StartRelay, &Host::StartChat}) {
        if (Result<> started = (this->*start)(); !started) {
            return started;
        }
    }
    return {};
}

Result<> Host::StartCloud() {
    if (cloud) {
        return {};
    }
    Result<Cloud::Definition> definition = Cloud::GameDefinition();
    if (!definition) {
        return definition.Failure();
    }
    if (Result<> prepared = Cloud::PrepareDataFolder(settings.cloud.folder); !prepared) {
        return prepared;
    }
    Result<Online::BoundWebListener> bound = ListenForWeb();
    if (!bound) {
        return bound.Failure();
    }
    // If port 0 was asked for, this is the port really taken. It is kept in `address`, so a
    // restarted cloud listens there again, and it must be known before the public address is
    // composed from it.
    address.port = bound->port;
    settings.cloud.publicAddress = address.HostAndPort();
    auto started = Cloud::CloudServer::Start(settings.cloud, std::move(*definition), clock, std::move(bound->listener));
    if (!started) {
        return started.Failure();
    }
    cloud = std::move(*started);
    cloud->Observe([this](const Cloud::LeafChange& change) { NoteChange(change); });
    cloud->ObserveAccounts([this](const std::string& userId, bool disabled) {
        // A disabled account reaches the relay as a ban that ends at the largest 64-bit time. The
        // chat is only told to end the session.
        const std::int64_t end = disabled ? std::numeric_limits<std::int64_t>::max() : Rules::Never;
        TellRelay([=](RelayServer& server) { server.SetBan(userId, end); });
        if (disabled) {
            TellChat([=](ChatServer& server) { server.EndSession(userId); });
        }
    });
    // Outlives `StopCloud`, so the relay and the chat can still be restarted while the cloud is
    // stopped.
    settings.cloudKey = cloud->TokenVerifier();
    return Publish();
}

// Loads or creates the key of a service and opens its UDP port. `port` refers to the field in
// `settings`: a 0 there is replaced by the port taken, so that the next start, and the published
// address, use the same one.
Result<Host::Endpoint> Host::Listen(std::string_view service, std::uint16_t& port, std::size_t mostPeers) {
    if (!settings.cloudKey) {
        return Error{"The cloud's public key is needed"};
    }
    if (const Result<> prepared = Cloud::PrepareDataFolder(settings.cloud.folder); !prepared) {
        return prepared.Failure();
    }
    // The service's name also forms the option in the message below: "relay" gives `relay.key` and
    // `--relay-port`.
    const std::string keyName = fmt::format("{}.key", service);
    const Result<std::string> secret = Cloud::LoadOrCreateSecret(settings.cloud.folder, keyName);
    const std::optional<Online::SealingKey> secretKey = Online::SealingKeyFromText(secret.ValueOr(""));
    if (!secretKey) {
        // Two failures end here. If the text was read but is no key, the file is damaged;
        // otherwise reading or creating it failed, and that error is passed on.
        return secret ? Error{fmt::format("{} is damaged", keyName)} : secret.Failure();
    }
    auto listener = datagrams->Listen(settings.bindAddress, port, mostPeers);
    if (!listener) {
        return Error{
            fmt::format("Cannot listen on {} UDP port {}. If another program uses it, choose one with --{}-port",
                        settings.bindAddress, port, service)};
    }
    port = listener->Port();
    return Endpoint{Online::SealingKeyPair::FromSecret(*secretKey), std::move(listener)};
}

Result<> Host::StartRelay() {
    if (relay) {
        return {};
    }
    Result<Endpoint> endpoint = Listen("relay", settings.relayPort, Online::MostPeers);
    if (!endpoint) {
        return endpoint.Failure();
    }
    RelayOptions options{.keys = endpoint->keys, .cloudKey = *settings.cloudKey, .regions = settings.regions};
    options.memberLeft = [this](const std::string& userId, const std::string& realm, const std::string& room) {
        // Captures copies, because the notice runs when the chat is next pumped, long after this
        // callback has returned.
        TellChat([userId, channel = Rules::ChatChannels::RoomChannel(realm, room)](ChatServer& server) {
            server.Remove(userId, channel);
        });
    };
    relay = std::make_unique<RelayServer>(std::move(options), clock, std::move(endpoint->listener));
    return Publish();
}

Result<> Host::StartChat() {
    if (chat) {
        return {};
    }
    Result<Endpoint> endpoint = Listen("chat", settings.chatPort, Online::MostPeers);
    if (!endpoint) {
        return endpoint.Failure();
    }
    const ChatOptions options{.keys = endpoint->keys, .cloudKey = *settings.cloudKey};
    chat = std::make_unique<ChatServer>(options, clock, std::move(endpoint->listener));
    return Publish();
}

void Host::StopCloud() {
    cloud.reset();
}

// Notices that still wait are kept, and the next relay receives them when it is first pumped.
void Host::StopRelay() {
    relay.reset();
}

void Host::StopChat() {
    chat.reset();
}

void Host::Pump() {
    PumpCloud({});
    PumpRelay({});
    PumpChat({});
}

void Host::PumpCloud(std::chrono::milliseconds patience) {
    if (cloud) {
        cloud->Pump(patience);
    }
}

void Host::PumpRelay(std::chrono::milliseconds patience) {
    if (!relay) {
        return;
    }
    if (patience.count() > 0) {
        relay->Wait(patience);
    }
    // Comes after the wait and before the pump, so that a ban queued during the wait is in force
    // before the relay goes on with its work.
    relayNotices.PassOn(*relay);
    relay->Pump();
}

void Host::PumpChat(std::chrono::milliseconds patience) {
    if (!chat) {
        return;
    }
    if (patience.count() > 0) {
        chat->Wait(patience);
    }
    chatNotices.PassOn(*chat);
    chat->Pump();
}

Result<std::string> Host::Operate(const std::vector<std::string>& words) {
    if (!cloud) {
        return Error{"The cloud is not running here"};
    }
    return RunOperatorCommand(*cloud, words);
}

std::string Host::RelayAddress() const {
    return fmt::format("{}:{}", settings.publicHost, settings.relayPort);
}

std::string Host::ChatAddress() const {
    return fmt::format("{}:{}/{}", settings.publicHost, settings.chatPort, chat->PublicKey());
}

// Opens the cloud's web listener, either in the simulated network or with TLS. Only the host's own
// certificate puts a fingerprint into `address`; one given in the settings does not.
Result<Online::BoundWebListener> Host::ListenForWeb() {
    if (simulation) {
        return Online::ListenSimulated(*simulation, address.host, address.port);
    }
    const std::filesystem::path keys = settings.cloud.folder / Cloud::Layout::Keys;
    const Online::CertificateFiles own{keys / "certificate.pem", keys / "certificate.key"};
    if (!settings.certificate) {
        std::error_code unreadable;
        // Creates a certificate only if the file is certainly absent. If the check itself fails,
        // nothing is written over, and reading the fingerprint reports the trouble.
        if (!std::filesystem::exists(own.certificate, unreadable) && !unreadable) {
            if (const Result<> created = Online::CreateSelfSignedCertificate(own); !created) {
                return created.Failure();
            }
        }
        const Result<std::string> fingerprint = Online::ReadFingerprint(own.certificate);
        if (!fingerprint) {
            return fingerprint.Failure();
        }
        address.fingerprint = *fingerprint;
    }
    auto listening = Online::ListenWithTls({.bindAddress = settings.bindAddress,
                                            .port = address.port,
                                            .files = settings.certificate.value_or(own),
                                            .maxConnections = settings.mostConnections});
    if (!listening && listening.Failure().code == EADDRINUSE) {
        return Error{listening.Failure().message + ". Choose another port with --port", EADDRINUSE};
    }
    return listening;
}

// Does nothing until the cloud and at least one other service run here. The services may therefore
// start in any order that their keys allow: whichever completes a pair publishes it. In `Start`,
// the call after the cloud writes nothing, the one after the relay writes its address, and the one
// after the chat writes both.
Result<> Host::Publish() {
    if (!cloud || (!relay && !chat)) {
        return {};
    }
    return cloud->Transact([this](Cloud::Transaction& tree) {
        if (relay) {
            const Cloud::Path published = Cloud::Path(Rules::Roots::Credentials) / "Relay";
            tree.Set(published / "CloudKey", relay->ApplicationId());
            for (const std::string& region : settings.regions) {
                tree.Set(published / "Hosts" / region, RelayAddress());
            }
        }
        if (chat) {
            const Cloud::Path published = Cloud::Path(Rules::Roots::Credentials) / "Voice";
            tree.Set(published / "Server", ChatAddress());
            tree.Set(published / "Domain", settings.publicHost);
            tree.Set(published / "TokenIssuer", settings.cloud.publicAddress);
        }
        return Result<>();
    });
}

void Host::TellRelay(std::function<void(RelayServer&)> notice) {
    if (relay) {  // while the relay is stopped, the notices would only pile up
        relayNotices.Add(std::move(notice));
    }
}

void Host::TellChat(std::function<void(ChatServer&)> notice) {
    if (chat) {  // while the chat is stopped, the notices would only pile up
        chatNotices.Add(std::move(notice));
    }
}

void Host::NoteChange(const Cloud::LeafChange& change) {
    using Rules::ChatChannels::ClanChannel;
    const std::vector<std::string_view> keys = change.path.Keys();
    if (keys.empty()) {
        return;
    }
    // Wraps the new value of the leaf, so that it can be read like any other node.
    const Cloud::Snapshot after("", change.after);
    // Only a first filter by name. A deeper node may also end in `Ban` or `Mute`, so the whole
    // path is compared below, and such a node causes no notice.
    if (keys.front() == Rules::Roots::Users && (keys.back() == "Ban" || keys.back() == "Mute")) {
        const std::string userId(keys[1]);
        const std::int64_t end = Cloud::SanctionEnd(after);
        if (change.path == Cloud::BanPath(userId)) {
            TellRelay([=](RelayServer& server) { server.SetBan(userId, end); });
            // Lifting a ban also arrives here, with an end that has passed. The relay must hear of
            // both, but only a ban still in force ends the chat session.
            if (end > clock.UnixMilliseconds()) {
                TellChat([=](ChatServer& server) { server.EndSession(userId); });
            }
        } else if (change.path == Cloud::MutePath(userId)) {
            TellChat([=](ChatServer& server) { server.SetMute(userId, end); });
        }
        return;
    }
    // ClanDataPublic/<clan>/Members/<user>/JoinDate
    constexpr std::size_t MemberDepth = 5;
    // The length is tested first, so that the indices up to 4 exist. Only the removal of the join
    // date counts as leaving; writing it, on joining, is ignored.
    if (keys.size() == MemberDepth && keys[0] == Rules::Roots::ClanDataPublic && keys[2] == Rules::ClanTree::Members &&
        keys[4] == Rules::ClanTree::JoinDate && !after.Exists()) {
        TellChat([userId = std::string(keys[3]), channel = ClanChannel(keys[1])](ChatServer& server) {
            server.Remove(userId, channel);
        });
    }
}

}  // namespace Server
