#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "online/transport/disconnect_cause.h"
#include "online/transport/packet_batch.h"

namespace Online {

/// A client's sealed line to a server: messages in, batched messages out. It knows nothing of what they mean.
class SealedLink {
public:
    SealedLink(DatagramNetwork& network, const HostAndPort& address, const SealingKey& serverKey);
    ~SealedLink();

    /// What is left to read of the packet that came last, or else of the next one; take messages off its front. Null
    /// when there is none. Also drives the handshake, so call it from the start.
    std::string_view* Unread();
    /// How the packet came whose rest `Unread` answered.
    Delivery UnreadDelivery() const { return unreadDelivery; }
    /// Queues until Flush. Does nothing before the link is sealed.
    void SendEncoded(std::string_view message, Delivery delivery);
    void Flush();

    bool IsSealed() const { return seal.has_value(); }
    /// Gives up on a server that sends nonsense.
    void Fail() { end = DisconnectCause::ProtocolError; }
    /// Set once the link has failed or the server has closed it.
    std::optional<DisconnectCause> End() const { return end; }
    /// As on the wire, if every packet and every receipt for a reliable one took a datagram of its own.
    std::int64_t BytesIn() const { return bytesIn; }
    std::int64_t BytesOut() const { return bytesOut; }

private:
    void Handle(const DatagramEvent& event);
    void Open(const DatagramEvent& event);
    void SendPacket(std::string_view plain, Delivery delivery);

    std::unique_ptr<DatagramHost> host;
    PeerId server = 0;
    ClientHandshake handshake;
    std::optional<Seal> seal;
    std::optional<DisconnectCause> end;
    PacketBatch reliable;
    PacketBatch unreliable;
    std::string sealed;
    std::string opened;
    std::string_view unread;  ///< the rest of `opened`
    Delivery unreadDelivery = Delivery::Reliable;
    std::int64_t bytesIn = 0;
    std::int64_t bytesOut = 0;
};

}  // namespace Online
