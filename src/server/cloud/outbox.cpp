/*
 * Gathers what is meant for each connection in `held`, until `Flush` hands it to the listener or
 * `Abandon` drops it and closes those connections.
 */
#include "server/cloud/outbox.h"

#include "online/cloud/protocol.h"

namespace Server::Cloud {

Outbox::Outbox(Online::WebListener& listener, std::size_t maxBacklogBytes)
    : listener(listener), maxBacklogBytes(maxBacklogBytes) {}

void Outbox::Send(ConnectionId connection, const Engine::Json& message) {
    Held& waiting = held[connection];
    if (waiting.close) {
        return;
    }
    // Counts what is held here and what the network has yet to take, but not the new message: with
    // a limit of 100 and 90 waiting, a message of 50 still gets in.
    if (waiting.bytes + listener.Backlog(connection) > maxBacklogBytes) {
        Overflow(connection);
        return;
    }
    waiting.bytes += waiting.messages.emplace_back(Online::Cloud::Protocol::Encode(message)).size();
}

void Outbox::Respond(ConnectionId connection, Online::HttpResponse response) {
    held[connection].response = std::move(response);
}

void Outbox::Close(ConnectionId connection) {
    held[connection].close = true;
}

void Outbox::Overflow(ConnectionId connection) {
    // Replaces the whole entry, so held messages and a response are dropped too, and the mark
    // makes `Send` ignore later messages.
    held[connection] = {.close = true};
    overflowed.insert(connection);
}

std::set<ConnectionId> Outbox::TakeOverflowed() {
    return std::exchange(overflowed, {});
}

void Outbox::Flush() {
    for (auto& [connection, waiting] : std::exchange(held, {})) {
        for (std::string& message : waiting.messages) {
            listener.Send(connection, std::move(message));
        }
        if (waiting.response) {
            listener.Respond(connection, std::move(*waiting.response));
        } else if (waiting.close) {
            listener.Close(connection);
        }
    }
}

void Outbox::Abandon() {
    overflowed.clear();
    for (const auto& [connection, waiting] : std::exchange(held, {})) {
        listener.Close(connection);
    }
}

}  // namespace Server::Cloud
