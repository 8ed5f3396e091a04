#pragma once

#include <string>
#include <string_view>

#include "online/transport/datagram.h"
#include "online/transport/sealing.h"

namespace Online {

/// Gathers messages into packets, so that many share one seal and one datagram.
class PacketBatch {
public:
    /// Adds a message. If it no longer fits the packet, first passes the packet to `send(std::string_view)` and begins
    /// a new one.
    template <class Send>
    void Add(std::string_view message, Send send) {
        if (bytes.size() + message.size() > LargestUnsplitPacket - Seal::Overhead) {
            Flush(send);
        }
        bytes.append(message);
    }

    template <class Send>
    void Flush(Send send) {
        if (!bytes.empty()) {
            send(std::string_view(bytes));
            bytes.clear();
        }
    }

    bool IsEmpty() const { return bytes.empty(); }

private:
    std::string bytes;
};

}  // namespace Online
