#pragma once

#include <map>
#include <set>

#include "engine/core/json.h"
#include "online/transport/web_transport.h"

namespace Server::Cloud {

using ConnectionId = Online::WebConnectionId;

/// Holds back everything that the server says until the commit, so nobody hears of a write that a crash could undo.
class Outbox {
public:
    Outbox(Online::WebListener& listener, std::size_t maxBacklogBytes);

    void Send(ConnectionId connection, const Engine::Json& message);
    void Respond(ConnectionId connection, Online::HttpResponse response);
    void Close(ConnectionId connection);

    /// Bytes that the network has not taken yet.
    std::size_t Backlog(ConnectionId connection) const { return listener.Backlog(connection); }
    /// Closes a connection for which too many bytes are waiting. It gets no further message.
    void Overflow(ConnectionId connection);
    /// The connections that have overflowed since the last call.
    std::set<ConnectionId> TakeOverflowed();

    void Flush();
    /// After a failed commit: drops everything that was held back, and closes the connections for which it was meant.
    void Abandon();

private:
    struct Held {
        std::vector<std::string> messages;
        std::size_t bytes = 0;
        std::optional<Online::HttpResponse> response;
        bool close = false;
    };

    Online::WebListener& listener;
    const std::size_t maxBacklogBytes;
    std::map<ConnectionId, Held> held;
    std::set<ConnectionId> overflowed;
};

}  // namespace Server::Cloud
