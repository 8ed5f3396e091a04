#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "online/transport/disconnect_cause.h"
#include "online/transport/packet_batch.h"

namespace Online {

/// A client's sealed connection to a server. It batches the messages that it sends, and does not look inside them.
class SealedLink {
public:
    SealedLink(DatagramNetwork& network, const HostAndPort& address, const SealingKey& serverKey);
    ~SealedLink();

    /// Returns what is left of the last packet, or the next one; null if none has arrived. Remove each message from its
    /// front after reading it. Call this from the start, because it also carries out the handshake.
    std::string_view* Unread();
    /// How the packet that `Unread` last returned was delivered.
    Delivery UnreadDelivery() const { return unreadDelivery; }
    /// Queues until Flush. Does nothing before the connection is sealed.
    void SendEncoded(std::string_view message, Delivery delivery);
    void Flush();

    bool IsSealed() const { return seal.has_value(); }
    /// Gives up on a server that sends nonsense.
    void Fail() { end = DisconnectCause::ProtocolError; }
    /// Set once the connection has failed or the server has closed it.
    std::optional<DisconnectCause> End() const { return end; }
    /// An estimate of the bytes on the wire: each packet and each acknowledgement counts as a datagram.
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
