/*
 * Makes a self-signed certificate with its key, and tells of a certificate file which hosts it
 * covers and what its SHA-256 fingerprint is. Creation builds both PEM texts in memory before it
 * writes either file. The functions that take a file share one reader, and owning pointers free
 * the OpenSSL objects on every return path.
 */
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include "engine/core/files.h"
#include "online/transport/certificate_fingerprint.h"
#include "online/transport/tls_web.h"

namespace Online {
namespace {

/// Clients recognise a server by the fingerprint of its certificate, so a new one would lock them all out.
constexpr int ValidDays = 100 * 365;

template <class T, auto Free>
using Owned = std::unique_ptr<T, decltype([](T* owned) { Free(owned); })>;

using Buffer = Owned<BIO, BIO_free>;
using Certificate = Owned<X509, X509_free>;

std::string_view TextOf(const Buffer& buffer) {
    // The view points into the BIO's own memory, so it is valid only while the buffer lives and
    // isn't written to.
    char* data = nullptr;
    const long size = BIO_get_mem_data(buffer.get(), &data);
    return {data, static_cast<std::size_t>(size)};
}

/// Reads the first certificate of a file. In a chain, this is the server's own. Null when there is none.
Certificate ReadCertificate(const std::filesystem::path& file) {
    const Buffer text(BIO_new_file(file.c_str(), "r"));
    return Certificate(text ? PEM_read_bio_X509(text.get(), nullptr, nullptr, nullptr) : nullptr);
}

bool FillAndSign(X509* certificate, EVP_PKEY* key) {
    // This is the certificate's own name object, not a copy. The entry added below therefore
    // changes the certificate, and must be there before the name is copied to the issuer, because
    // a self-signed certificate has the same subject and issuer.
    X509_NAME* name = X509_get_subject_name(certificate);
    const auto* commonName = reinterpret_cast<const unsigned char*>("Morvask 2 server");
    const Owned<X509_EXTENSION, X509_EXTENSION_free> hosts(
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1,IP:::1"));
    // The chain stops at the first failure. Signing comes last because the signature covers all
    // that is set before it. The start lies one day back, so a client whose clock is somewhat slow
    // still finds the certificate valid.
    return hosts && X509_set_version(certificate, X509_VERSION_3) &&
           ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1) &&
           X509_time_adj_ex(X509_getm_notBefore(certificate), -1, 0, nullptr) &&
           X509_time_adj_ex(X509_getm_notAfter(certificate), ValidDays, 0, nullptr) &&
           X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, commonName, -1, -1, 0) &&
           X509_set_issuer_name(certificate, name) && X509_set_pubkey(certificate, key) &&
           X509_add_ext(certificate, hosts.get(), -1) && X509_sign(certificate, key, EVP_sha256()) > 0;
}

}  // namespace

std::string FingerprintOf(const X509* certificate) {
    std::array<unsigned char, SHA256_DIGEST_LENGTH> hash{};
    if (certificate == nullptr || X509_digest(certificate, EVP_sha256(), hash.data(), nullptr) != 1) {
        return "";
    }
    // Two digits per byte keep leading zeros: 0x0a becomes "0a", and the 32 bytes give 64
    // characters.
    return fmt::format("{:02x}", fmt::join(hash, ""));
}

Engine::Result<> CreateSelfSignedCertificate(const CertificateFiles& files) {
    const Owned<EVP_PKEY, EVP_PKEY_free> key(EVP_PKEY_Q_keygen(nullptr, nullptr, "EC", "P-256"));
    const Certificate certificate(X509_new());
    const Buffer keyText(BIO_new(BIO_s_mem()));
    const Buffer certificateText(BIO_new(BIO_s_mem()));
    if (!key || !certificate || !FillAndSign(certificate.get(), key.get()) ||
        !PEM_write_bio_PrivateKey(keyText.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) ||
        !PEM_write_bio_X509(certificateText.get(), certificate.get())) {
        return Engine::Error{"Cannot make a certificate"};
    }
    // Write the key first, so that a certificate file always means that the pair is complete.
    if (Engine::Result<> written = Engine::WriteFileAtomically(files.privateKey, TextOf(keyText)); !written) {
        return written;
    }
    return Engine::WriteFileAtomically(files.certificate, TextOf(certificateText));
}

bool IsCertificateFor(const std::filesystem::path& file, const std::string& host) {
    const Certificate certificate = ReadCertificate(file);
    // Both checks return negative numbers for errors, such as a host that isn't an IP address, so
    // only 1 counts as a match.
    return certificate && (X509_check_host(certificate.get(), host.data(), host.size(), 0, nullptr) == 1 ||
                           X509_check_ip_asc(certificate.get(), host.c_str(), 0) == 1);
}

Engine::Result<std::string> ReadFingerprint(const std::filesystem::path& file) {
    // The text itself isn't used. This read gives the caller the actual file error, where
    // ReadCertificate would only return null.
    if (const Engine::Result<std::string> text = Engine::ReadFile(file); !text) {
        return text;
    }
    const Certificate certificate = ReadCertificate(file);
    if (!certificate) {
        return Engine::Error{"Not a certificate: " + file.string()};
    }
    return FingerprintOf(certificate.get());
}

}  // namespace Online
