/*
 * Implements the handshake and the packet encryption with libsodium. Hello and AcceptHello let
 * both ends carry out the same two key exchanges, Finish completes the client's side, and Mix
 * joins the results into one key per direction. The two Seals then count packets in step: reliable
 * ones must be opened in the order in which they were closed. Unreliable ones carry their number,
 * and a ReplayWindow turns away repeats.
 */
#include "online/transport/sealing.h"

#include <cstring>

#include <sodium.h>

#include "online/transport/secrets.h"

namespace Online {

namespace {

constexpr char HandshakeVersion = 1;
constexpr std::size_t KeySize = std::tuple_size_v<SealingKey>;
constexpr std::size_t TagSize = crypto_aead_chacha20poly1305_ietf_ABYTES;
constexpr std::size_t NumberSize = 4;

// libsodium gets bare pointers without sizes for these keys, so a mismatch would read or write out
// of bounds.
static_assert(KeySize == crypto_kx_PUBLICKEYBYTES);
static_assert(KeySize == crypto_kx_SECRETKEYBYTES);
static_assert(KeySize == crypto_kx_SESSIONKEYBYTES);
static_assert(Seal::Overhead == TagSize + NumberSize);

using Nonce = std::array<unsigned char, crypto_aead_chacha20poly1305_ietf_NPUBBYTES>;

struct SessionKeys {
    SealingKey receive{};
    SealingKey send{};
};

const unsigned char* Unsigned(const char* bytes) {
    return reinterpret_cast<const unsigned char*>(bytes);
}

unsigned char* Unsigned(char* bytes) {
    return reinterpret_cast<unsigned char*>(bytes);
}

std::string_view AsBytes(const SealingKey& key) {
    return {reinterpret_cast<const char*>(key.data()), key.size()};
}

// A nonce must never repeat under one key. The first 8 bytes hold the number, lowest byte first,
// so 258 gives 2, 1, 0 and so on. The last byte holds the delivery, which keeps reliable packet 1
// apart from unreliable packet 1.
Nonce MakeNonce(Delivery delivery, std::uint64_t number) {
    Nonce nonce{};
    for (std::size_t index = 0; index < sizeof number; ++index) {
        nonce[index] = static_cast<unsigned char>(number >> (8 * index));
    }
    nonce.back() = static_cast<unsigned char>(delivery);
    return nonce;
}

// A keyed hash of the one-time key with the long-term key as its key, so knowing one of the two is
// not enough to compute the result.
SealingKey Mix(const SealingKey& longTerm, const SealingKey& oneTime) {
    SealingKey mixed;
    crypto_generichash(mixed.data(), mixed.size(), oneTime.data(), oneTime.size(), longTerm.data(), longTerm.size());
    return mixed;
}

using KeyExchange = decltype(&crypto_kx_client_session_keys);

// `exchange` is the client's or the server's variant; they mirror each other, so one end's send
// key is the other's receive key. `otherKey` must hold KeySize bytes, because its length is not
// passed on. Returns false if libsodium rejects that key.
bool Exchange(KeyExchange exchange, const SealingKeyPair& own, std::string_view otherKey, SessionKeys& keys) {
    return exchange(keys.receive.data(), keys.send.data(), own.publicKey.data(), own.secretKey.data(),
                    Unsigned(otherKey.data())) == 0;
}

}  // namespace

std::string SealingKeyToText(const SealingKey& key) {
    return ToHex(key);
}

std::optional<SealingKey> SealingKeyFromText(std::string_view text) {
    SealingKey key{};
    return FromHex(text, key) ? std::optional(key) : std::nullopt;
}

SealingKeyPair SealingKeyPair::Generate() {
    PrepareCryptography();
    SealingKeyPair pair;
    crypto_kx_keypair(pair.publicKey.data(), pair.secretKey.data());
    return pair;
}

SealingKeyPair SealingKeyPair::FromSecret(const SealingKey& secretKey) {
    PrepareCryptography();
    SealingKeyPair pair{.secretKey = secretKey};
    // The public key follows from the secret one, so keeping the secret is enough to restore the
    // pair.
    crypto_scalarmult_base(pair.publicKey.data(), secretKey.data());
    return pair;
}

void Seal::Close(std::string_view plain, Delivery delivery, std::string& packet) {
    const bool reliable = delivery == Delivery::Reliable;
    // Counting up before use makes the numbers start at 1; a fresh ReplayWindow counts 0 as seen.
    const Nonce nonce = MakeNonce(delivery, reliable ? ++reliableSent : ++unreliableSent);
    const std::size_t header = reliable ? 0 : NumberSize;
    // 100 plain bytes become 116 when reliable, and 120 when unreliable.
    packet.resize(header + plain.size() + TagSize);
    // The nonce starts with the number, so its first bytes serve as the header. For a reliable
    // packet this copies nothing.
    std::memcpy(packet.data(), nonce.data(), header);
    crypto_aead_chacha20poly1305_ietf_encrypt(Unsigned(packet.data() + header), nullptr, Unsigned(plain.data()),
                                              plain.size(), nullptr, 0, nullptr, nonce.data(), sendKey.data());
}

bool Seal::Open(std::string_view packet, Delivery delivery, std::string& plain) {
    const bool reliable = delivery == Delivery::Reliable;
    const std::size_t header = reliable ? 0 : NumberSize;
    if (packet.size() < header + TagSize) {
        return false;
    }
    // A reliable packet must be the next one. If it is not, the nonce differs from the sender's
    // and decryption fails.
    std::uint64_t number = reliable ? reliableOpened + 1 : 0;
    for (std::size_t index = 0; index < header; ++index) {
        number |= std::uint64_t{Unsigned(packet.data())[index]} << (8 * index);
    }
    if (!reliable && !unreliableOpened.IsFresh(number)) {
        return false;
    }
    packet.remove_prefix(header);
    // `plain` changes even if decryption then fails, so its content counts only when the result is
    // true.
    plain.resize(packet.size() - TagSize);
    if (crypto_aead_chacha20poly1305_ietf_decrypt(Unsigned(plain.data()), nullptr, nullptr, Unsigned(packet.data()),
                                                  packet.size(), nullptr, 0, MakeNonce(delivery, number).data(),
                                                  receiveKey.data()) != 0) {
        return false;
    }
    // The counts move only after the tag has been verified. Otherwise a forged packet with a huge
    // number would push the window ahead, and genuine packets would look too old.
    if (reliable) {
        reliableOpened = number;
    } else {
        unreliableOpened.Remember(number);
    }
    return true;
}

std::string ClientHandshake::Hello() const {
    std::string hello(1, HandshakeVersion);
    hello.append(AsBytes(serverKey)).append(AsBytes(own.publicKey));
    return hello;
}

std::optional<Seal> ClientHandshake::Finish(std::string_view answer) const {
    SessionKeys longTerm;
    SessionKeys oneTime;
    // The size is tested first because Exchange reads KeySize bytes. A server without the right
    // secret key is not noticed here: the two ends get different keys, and the first sealed packet
    // fails to open.
    if (answer.size() != KeySize || !Exchange(crypto_kx_client_session_keys, own, AsBytes(serverKey), longTerm) ||
        !Exchange(crypto_kx_client_session_keys, own, answer, oneTime)) {
        return std::nullopt;
    }
    return Seal(Mix(longTerm.receive, oneTime.receive), Mix(longTerm.send, oneTime.send));
}

std::optional<AcceptedHello> AcceptHello(std::string_view hello, const SealingKeyPair& serverKeys) {
    // The length, 1 + 2 * 32 = 65 bytes, is tested first, which keeps the index and the substrings
    // in range.
    if (hello.size() != 1 + 2 * KeySize || hello[0] != HandshakeVersion ||
        hello.substr(1, KeySize) != AsBytes(serverKeys.publicKey)) {
        return std::nullopt;
    }
    const std::string_view clientKey = hello.substr(1 + KeySize);
    // Made anew for each hello; only its public half leaves this function.
    const SealingKeyPair own = SealingKeyPair::Generate();
    SessionKeys longTerm;
    SessionKeys oneTime;
    if (!Exchange(crypto_kx_server_session_keys, serverKeys, clientKey, longTerm) ||
        !Exchange(crypto_kx_server_session_keys, own, clientKey, oneTime)) {
        return std::nullopt;
    }
    return AcceptedHello{Seal(Mix(longTerm.receive, oneTime.receive), Mix(longTerm.send, oneTime.send)),
                         std::string(AsBytes(own.publicKey))};
}

}  // namespace Online
