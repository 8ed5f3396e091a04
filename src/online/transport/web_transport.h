#pragma once

// The seam for everything that travels over TLS: WebSocket messages and HTTPS requests. The real
// form is in tls_web.h, the in-memory one in simulated_web.h. Neither calls back: the owner polls.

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
/// The same for a message or a download on its way to a client.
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
    /// From a server: sent in place of `body`, a piece at a time as the client takes it.
    std::filesystem::path file = {};
};

/// A client's ordered, reliable link for whole messages. Destroying it closes it.
class WebSocket {
public:
    virtual ~WebSocket() = default;

    /// May be called while the link is still being made; the message then waits.
    virtual void Send(std::string message) = 0;
    virtual std::optional<std::string> Receive() = 0;
    /// The link failed or was closed. Messages that arrived before can still be received.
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

/// A client's way out. It must outlive the links and exchanges that it makes.
class WebConnector {
public:
    virtual ~WebConnector() = default;

    virtual std::unique_ptr<WebSocket> Connect(const WebAddress& server) = 0;
    virtual std::unique_ptr<HttpExchange> Request(const WebAddress& server, HttpRequest request) = 0;
    /// Moves every link on as far as it can go without waiting.
    virtual void Poll() = 0;
};

/// Names a WebSocket or a waiting HTTPS request on the server. Never reused by one listener.
using WebConnectionId = std::uint64_t;

struct WebEvent {
    enum class Kind { Opened, Message, Closed, Request };

    Kind kind = Kind::Opened;
    WebConnectionId connection = 0;
    std::string peer;     ///< Opened and Request: the other side's host
    std::string message;  ///< Message
    HttpRequest request;  ///< Request, to be answered with `Respond`
};

/// A server's way in. Calls that name a connection that is gone do nothing.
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
