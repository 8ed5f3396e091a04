#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "online/transport/delivery.h"
#include "online/transport/replay_window.h"

// A connection opens with two packets in the clear, and everything after them is sealed:
//
//   hello       version u8 | the server's long-term public key 32 | the client's one-time public key 32
//   answer      the server's one-time public key 32
//   reliable    ciphertext | tag 16                   numbered implicitly: none can be dropped, repeated or reordered
//   unreliable  number u32 | ciphertext | tag 16      each number is accepted once
//
// The session keys come from two key exchanges. The one with the server's long-term key can be completed only by the
// true server. The one between the one-time keys keeps a recorded session from being replayed or decrypted later.

namespace Online {

using SealingKey = std::array<std::uint8_t, 32>;

std::string SealingKeyToText(const SealingKey& key);
std::optional<SealingKey> SealingKeyFromText(std::string_view text);

struct SealingKeyPair {
    SealingKey publicKey{};
    SealingKey secretKey{};

    static SealingKeyPair Generate();
    static SealingKeyPair FromSecret(const SealingKey& secretKey);
};

/// One end of an established connection: seals what goes out, and opens what comes in unless it is forged or a replay.
class Seal {
public:
    static constexpr std::size_t Overhead = 20;  ///< bytes that a packet grows by, at most

    Seal(const SealingKey& receiveKey, const SealingKey& sendKey) : receiveKey(receiveKey), sendKey(sendKey) {}

    void Close(std::string_view plain, Delivery delivery, std::string& packet);
    [[nodiscard]] bool Open(std::string_view packet, Delivery delivery, std::string& plain);

private:
    SealingKey receiveKey;
    SealingKey sendKey;
    std::uint64_t reliableSent = 0;
    std::uint64_t reliableOpened = 0;
    std::uint64_t unreliableSent = 0;
    ReplayWindow unreliableOpened;
};

/// The client's half of opening a connection to the holder of `serverKey`.
class ClientHandshake {
public:
    explicit ClientHandshake(const SealingKey& serverKey) : serverKey(serverKey), own(SealingKeyPair::Generate()) {}

    std::string Hello() const;
    std::optional<Seal> Finish(std::string_view answer) const;

private:
    SealingKey serverKey;
    SealingKeyPair own;
};

struct AcceptedHello {
    Seal seal;
    std::string answer;
};

/// The server's half. Returns nothing if the hello is malformed, of another version or meant for another key.
std::optional<AcceptedHello> AcceptHello(std::string_view hello, const SealingKeyPair& serverKeys);

}  // namespace Online
