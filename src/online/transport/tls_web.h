#pragma once

// The web transport on real sockets.

#include <filesystem>

#include "engine/core/result.h"
#include "online/transport/web_transport.h"

namespace Online {

/// A server's certificate and private key, as PEM files. A chain begins with the server's own certificate.
struct CertificateFiles {
    std::filesystem::path certificate;
    std::filesystem::path privateKey;
};

/// Makes a key and a self-signed certificate, both readable by the owner only.
Engine::Result<> CreateSelfSignedCertificate(const CertificateFiles& files);
/// What `WebAddress::fingerprint` must be for this certificate.
Engine::Result<std::string> ReadFingerprint(const std::filesystem::path& certificate);
/// Whether the certificate is for this host name or IPv4 address. Clients must also trust its authority.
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
    /// A client is dropped if bytes wait for it and it receives none of them for this long.
    std::chrono::milliseconds longestStall = std::chrono::seconds(45);
};

Engine::Result<BoundWebListener> ListenWithTls(const TlsListenerSettings& settings);

}  // namespace Online
