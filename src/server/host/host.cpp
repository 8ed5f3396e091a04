#include "server/host/host.h"

#include "online/transport/simulated_datagram.h"
#include "online/transport/simulated_web.h"
#include "online/transport/udp_network.h"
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
    if (settings.regions.empty()) {
        settings.regions = RelayOptions().regions;
    }
    if (simulation) {
        datagrams = std::make_unique<Online::SimulatedDatagramNetwork>(*simulation, settings.publicHost);
    } else {
        datagrams = std::make_unique<Online::UdpNetwork>();
    }
}

Host::~Host() = default;

Result<> Host::Start() {
    const Result<> started = StartCloud();
    return started ? StartRelay() : started;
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
    address.port = bound->port;
    settings.cloud.publicAddress = address.HostAndPort();
    auto started = Cloud::CloudServer::Start(settings.cloud, std::move(*definition), clock, std::move(bound->listener));
    if (!started) {
        return started.Failure();
    }
    cloud = std::move(*started);
    cloud->Observe([this](const Cloud::LeafChange& change) { NoteChange(change); });
    settings.cloudKey = cloud->TokenVerifier();
    return PublishRelay();
}

Result<> Host::StartRelay() {
    if (relay) {
        return {};
    }
    if (!settings.cloudKey) {
        return Error{"The relay needs the cloud's public key"};
    }
    if (Result<> prepared = Cloud::PrepareDataFolder(settings.cloud.folder); !prepared) {
        return prepared;
    }
    const Result<std::string> secret = Cloud::LoadOrCreateSecret(settings.cloud.folder, "relay.key");
    const std::optional<Online::SealingKey> secretKey = Online::SealingKeyFromText(secret.ValueOr(""));
    if (!secretKey) {
        return secret ? Error{"The relay's key is damaged"} : secret.Failure();
    }
    auto listener = datagrams->Listen(settings.bindAddress, settings.relayPort, RelayServer::MostPeers);
    if (!listener) {
        return Error{fmt::format("Cannot listen on {} UDP port {}", settings.bindAddress, settings.relayPort)};
    }
    settings.relayPort = listener->Port();
    RelayOptions options{.keys = Online::SealingKeyPair::FromSecret(*secretKey),
                         .cloudKey = *settings.cloudKey,
                         .regions = settings.regions};
    relay = std::make_unique<RelayServer>(std::move(options), clock, std::move(listener));
    return PublishRelay();
}

void Host::StopCloud() {
    cloud.reset();
}

void Host::StopRelay() {
    relay.reset();
}

void Host::Pump() {
    PumpCloud({});
    PumpRelay({});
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
    {
        const std::scoped_lock lock(bansMutex);
        for (const Ban& ban : std::exchange(bansToPassOn, {})) {
            relay->SetBan(ban.userId, ban.until);
        }
    }
    relay->Pump();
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

Result<Online::BoundWebListener> Host::ListenForWeb() {
    if (simulation) {
        return Online::ListenSimulated(*simulation, address.host, address.port);
    }
    const std::filesystem::path keys = settings.cloud.folder / Cloud::Layout::Keys;
    const Online::CertificateFiles own{keys / "certificate.pem", keys / "certificate.key"};
    if (!settings.certificate) {
        std::error_code unreadable;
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
    return Online::ListenWithTls(
        {.bindAddress = settings.bindAddress, .port = address.port, .files = settings.certificate.value_or(own)});
}

Result<> Host::PublishRelay() {
    if (!cloud || !relay) {
        return {};
    }
    return cloud->Transact([this](Cloud::Transaction& tree) {
        const Cloud::Path published = Cloud::Path(Rules::Roots::Credentials) / "Relay";
        tree.Set(published / "CloudKey", relay->ApplicationId());
        for (const std::string& region : settings.regions) {
            tree.Set(published / "Hosts" / region, RelayAddress());
        }
        return Result<>();
    });
}

void Host::NoteChange(const Cloud::LeafChange& change) {
    if (change.path.Key() != "Ban") {
        return;
    }
    const std::string userId(change.path.Parent().Parent().Key());
    if (change.path == Cloud::BanPath(userId)) {
        const std::scoped_lock lock(bansMutex);
        std::erase_if(bansToPassOn, [&](const Ban& ban) { return ban.userId == userId; });
        bansToPassOn.push_back({userId, Cloud::SanctionEnd(Cloud::Snapshot("", change.after))});
    }
}

}  // namespace Server
