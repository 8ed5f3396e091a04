#pragma once

// The web transport on real sockets.

#include <filesystem>

#include "engine/core/result.h"
#include "online/transport/web_transport.h"

namespace Online {

/// A server's certificate (or chain, its own first) and private key, as PEM files.
struct CertificateFiles {
    std::filesystem::path certificate;
    std::filesystem::path privateKey;
};

/// Makes a key and a self-signed certificate, both readable by the owner only.
Engine::Result<> CreateSelfSignedCertificate(const CertificateFiles& files);
/// What `WebAddress::fingerprint` must be for this certificate.
Engine::Result<std::string> ReadFingerprint(const std::filesystem::path& certificate);
/// Whether a client that trusts its authority accepts it from a server of that name or IPv4 address.
bool IsCertificateFor(const std::filesystem::path& certificate, const std::string& host);

/// Verifies every server, by its fingerprint or else by an authority. Starts no thread, apart
/// from the one that resolves host names.
std::unique_ptr<WebConnector> MakeTlsConnector();

struct TlsListenerSettings {
    std::string bindAddress = "127.0.0.1";
    std::uint16_t port = 0;  ///< 0 takes any free port
    CertificateFiles files;
    std::size_t maxConnections = 10'000;
    std::size_t maxConnectionsPerHost = 256;
    /// A client that takes nothing of what it is sent for so long is gone.
    std::chrono::milliseconds longestStall = std::chrono::seconds(45);
};

Engine::Result<BoundWebListener> ListenWithTls(const TlsListenerSettings& settings);

}  // namespace Online
