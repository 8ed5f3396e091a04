#pragma once

// The interface for everything that travels over TLS: WebSocket messages and HTTPS requests. The real implementation is
// in tls_web.h, the in-memory one in simulated_web.h. Neither calls back: the owner polls.

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "online/transport/web_address.h"

namespace Online {

/// A longer message to a server ends the connection.
constexpr std::size_t MaxMessageBytesToServer = 256 * 1024;
/// A longer message or download to a client ends the connection.
constexpr std::size_t MaxMessageBytesToClient = 16 * 1024 * 1024;

struct HttpRequest {
    std::string method = "GET";
    std::string target;
    std::string body;  ///< a URL-encoded form
};

struct HttpResponse {
    int status = 0;
    std::string contentType;
    std::string body;
    /// For a server's answer: a file to send instead of `body`, piece by piece, as fast as the client can receive it.
    std::filesystem::path file = {};
};

/// A client's ordered, reliable connection for whole messages. Destroying it closes it.
class WebSocket {
public:
    virtual ~WebSocket() = default;

    /// May be called while the connection is still being made; the message then waits.
    virtual void Send(std::string message) = 0;
    virtual std::optional<std::string> Receive() = 0;
    /// The connection failed or was closed. Messages that arrived before can still be received.
    virtual bool IsClosed() const = 0;
};

/// One HTTPS request on its way. It has no time-out of its own; destroying it abandons it.
class HttpExchange {
public:
    virtual ~HttpExchange() = default;

    virtual bool IsDone() = 0;
    /// Once done: the answer, or nothing when the server was not reached or not recognised.
    virtual std::optional<HttpResponse> TakeResponse() = 0;
    /// Once done: someone answered, but its certificate is not the one that the address calls for.
    virtual bool MetAnotherServer() const { return false; }
};

/// Makes a client's connections. It must outlive the connections and exchanges that it makes.
class WebConnector {
public:
    virtual ~WebConnector() = default;

    virtual std::unique_ptr<WebSocket> Connect(const WebAddress& server) = 0;
    virtual std::unique_ptr<HttpExchange> Request(const WebAddress& server, HttpRequest request) = 0;
    /// Makes progress on every connection, without blocking.
    virtual void Poll() = 0;
};

/// Names a WebSocket or a waiting HTTPS request on the server. Never reused by one listener.
using WebConnectionId = std::uint64_t;

struct WebEvent {
    enum class Kind { Opened, Message, Closed, Request };

    Kind kind = Kind::Opened;
    WebConnectionId connection = 0;
    std::string peer;     ///< only for Opened and Request: the other side's host
    std::string message;  ///< only for Message
    HttpRequest request;  ///< only for Request; answer it with `Respond`
};

/// A server's end of its connections. Calls for a connection that has ended do nothing.
class WebListener {
public:
    virtual ~WebListener() = default;

    /// What happened since the last call; waits up to `patience` when nothing did.
    virtual std::vector<WebEvent> Poll(std::chrono::milliseconds patience) = 0;
    /// Ends the wait of `Poll`. The only call that another thread may make.
    virtual void Wake() = 0;

    virtual void Send(WebConnectionId connection, std::string message) = 0;
    /// Bytes given to `Send` that the network has not taken yet.
    virtual std::size_t Backlog(WebConnectionId connection) const = 0;
    virtual void Close(WebConnectionId connection) = 0;
    virtual void Respond(WebConnectionId connection, HttpResponse response) = 0;
};

struct BoundWebListener {
    std::unique_ptr<WebListener> listener;
    std::uint16_t port = 0;
};

}  // namespace Online
