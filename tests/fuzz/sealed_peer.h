/// What the fuzzers of the sealed services have in common: a client that speaks the handshake by hand.
///
///   input   step...
///   step    action u8 | control u8 | length u8 | bytes        control: peer 2 bits, unreliable 1, ticks to wait 5
#pragma once

#include <cstdint>
#include <cstdlib>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include <fmt/format.h>

#include "online/transport/datagram.h"
#include "online/transport/sealing.h"

namespace Fuzzing {

inline void Require(bool holds, std::string_view what) {
    if (!holds) {
        fmt::print(stderr, "Broken: {}\n", what);
        std::abort();
    }
}

/// Changes a packet by exclusive or with a step's bytes. The first byte tells where in the packet they begin.
inline std::string Altered(std::string packet, std::string_view mask) {
    if (mask.empty()) {
        return packet;
    }
    const std::size_t start = static_cast<std::uint8_t>(mask.front()) % packet.size();
    mask.remove_prefix(1);
    packet.resize(std::max(packet.size(), start + mask.size()));
    const std::span<char> covered = std::span(packet).subspan(start);
    std::ranges::transform(mask, covered, covered.begin(), std::bit_xor<char>());
    return packet;
}

struct SealedPeer {
    std::unique_ptr<Online::DatagramHost> host;
    std::optional<Online::Seal> seal;
    std::string lastPacket;
    bool isGreeted = false;
    bool helloWasSound = false;
    bool mayBeWelcomed = false;

    void Greet(const std::string& hello, const Online::ClientHandshake& handshake) {
        helloWasSound |= !isGreeted && hello == handshake.Hello();
        Send(hello, Online::Delivery::Reliable);
    }

    void Send(std::string packet, Online::Delivery delivery) {
        lastPacket = std::move(packet);
        host->Send(0, lastPacket, delivery);
    }

    std::string Sealed(std::string_view plain, Online::Delivery delivery) {
        std::string packet(plain);
        if (seal) {
            seal->Close(plain, delivery, packet);
        }
        return packet;
    }

    void Say(std::string_view message) {
        Send(Sealed(message, Online::Delivery::Reliable), Online::Delivery::Reliable);
    }

    /// Checks that this client can open and read all that it gets, whatever the others have sent. `read` takes one
    /// message off the front of a packet, and returns whether it could.
    void Listen(const Online::ClientHandshake& handshake, const std::function<bool(std::string_view&)>& read) {
        while (const std::optional<Online::DatagramEvent> event = host->Poll()) {
            if (event->kind != Online::DatagramEvent::Kind::Received) {
                continue;
            }
            if (!std::exchange(isGreeted, true)) {
                seal = handshake.Finish(event->packet);
                Require(seal.has_value(), "the answer to a hello is sound");
                continue;
            }
            std::string plain;
            Require(helloWasSound && seal->Open(event->packet, event->delivery, plain),
                    "only a true handshake is served");
            for (std::string_view rest = plain; !rest.empty();) {
                Require(read(rest), "a client can read what the server sends");
            }
        }
    }
};

/// Runs each step of an input: `step(action, control, bytes)`.
template <class Step>
void RunSteps(const std::uint8_t* data, std::size_t size, Step step) {
    constexpr std::size_t StepHead = 3;
    std::string_view input(reinterpret_cast<const char*>(data), size);
    while (input.size() >= StepHead) {
        const std::string_view bytes = input.substr(StepHead, static_cast<std::uint8_t>(input[2]));
        step(static_cast<std::uint8_t>(input[0]), static_cast<std::uint8_t>(input[1]), bytes);
        input.remove_prefix(StepHead + bytes.size());
    }
}

}  // namespace Fuzzing
