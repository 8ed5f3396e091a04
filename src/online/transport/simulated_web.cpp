// A connection's first message says what it is: `Upgrade` for a WebSocket, otherwise "<method>\n<target>\n<body>",
// which is answered by "<status>\n<content type>\n<body>".
#include "online/transport/simulated_web.h"

#include <map>

#include "engine/core/files.h"
#include "engine/core/text.h"
#include "online/transport/simulated_network.h"

namespace Online {
namespace {

// A request has at least two line breaks in it, so it can never equal this word.
constexpr std::string_view Upgrade = "upgrade";

bool IsOver(const SimulatedSocket& socket) {
    const SimulatedSocket::State state = socket.CurrentState();
    return state == SimulatedSocket::State::Closed || state == SimulatedSocket::State::Refused;
}

// Cuts the first line off `text`: from "200\ntext/html\nHi" it returns "200" and leaves
// "text/html\nHi". Without a line break it returns everything and leaves `text` empty, because
// `erase` stops at the end.
std::string TakeLine(std::string& text) {
    std::string line = text.substr(0, text.find('\n'));
    text.erase(0, line.size() + 1);
    return line;
}

class SimulatedWebSocket final : public WebSocket {
public:
    explicit SimulatedWebSocket(std::unique_ptr<SimulatedSocket> opened) : socket(std::move(opened)) {
        // Sent while still connecting; as reliable messages keep their order, it arrives before
        // anything from `Send`.
        socket->Send(std::string(Upgrade));
    }

    void Send(std::string message) override { socket->Send(std::move(message)); }
    std::optional<std::string> Receive() override { return socket->Receive(); }
    bool IsClosed() const override { return IsOver(*socket); }

private:
    std::unique_ptr<SimulatedSocket> socket;
};

class SimulatedExchange final : public HttpExchange {
public:
    SimulatedExchange(std::unique_ptr<SimulatedSocket> opened, const HttpRequest& request) : socket(std::move(opened)) {
        socket->Send(request.method + "\n" + request.target + "\n" + request.body);
    }

    // Reads the answer itself, so `TakeResponse` has nothing to give until this has been called.
    // It is also true when the connection ends without an answer.
    bool IsDone() override {
        if (std::optional<std::string> text = socket->Receive()) {
            response.emplace();
            // A status that is not a number becomes 0.
            response->status = Engine::ParseInt(TakeLine(*text)).value_or(0);
            response->contentType = TakeLine(*text);
            response->body = std::move(*text);
        }
        return response || IsOver(*socket);
    }

    std::optional<HttpResponse> TakeResponse() override { return std::move(response); }

private:
    std::unique_ptr<SimulatedSocket> socket;
    std::optional<HttpResponse> response;
};

class SimulatedConnector final : public WebConnector {
public:
    SimulatedConnector(SimulatedNetwork& network, std::string host) : network(network), host(std::move(host)) {}

    // A refusal is no error here: the socket is returned anyway and reports itself closed once the
    // refusal is back.
    std::unique_ptr<WebSocket> Connect(const WebAddress& server) override {
        return std::make_unique<SimulatedWebSocket>(network.Connect(host, server.host, server.port));
    }

    std::unique_ptr<HttpExchange> Request(const WebAddress& server, HttpRequest request) override {
        return std::make_unique<SimulatedExchange>(network.Connect(host, server.host, server.port), request);
    }

    void Poll() override {}

private:
    SimulatedNetwork& network;
    const std::string host;
};

// Turns what arrives on the sockets of one port into events. `links` holds a connection from its
// acceptance until it is over or the caller closes it.
class SimulatedWebListener final : public WebListener {
public:
    explicit SimulatedWebListener(std::unique_ptr<SimulatedListener> port) : port(std::move(port)) {}

    std::vector<WebEvent> Poll(std::chrono::milliseconds) override {
        // Accepting comes first, so a new connection's first message can be reported by the same
        // call.
        while (std::unique_ptr<SimulatedSocket> socket = port->Accept()) {
            links[++lastId].socket = std::move(socket);
        }
        std::vector<WebEvent> events;
        for (auto entry = links.begin(); entry != links.end();) {
            auto& [id, link] = *entry;
            Read(id, link, events);
            // Asked after reading, because a closing by the other end counts only once its
            // messages have been taken; `Closed` therefore follows the last `Message`.
            const bool over = IsOver(*link.socket);
            // A plain request that goes away leaves no event.
            if (over && link.upgraded) {
                events.push_back({.kind = WebEvent::Kind::Closed, .connection = id});
            }
            entry = over ? links.erase(entry) : std::next(entry);
        }
        return events;
    }

    void Wake() override {}

    void Send(WebConnectionId connection, std::string message) override {
        // The connection may have ended since the caller saw its event; then the message is
        // dropped.
        if (const auto found = links.find(connection); found != links.end()) {
            found->second.socket->Send(std::move(message));
        }
    }

    std::size_t Backlog(WebConnectionId connection) const override {
        const auto found = links.find(connection);
        return found == links.end() ? 0 : found->second.socket->Backlog();
    }

    void Close(WebConnectionId connection) override { links.erase(connection); }

    void Respond(WebConnectionId connection, HttpResponse response) override {
        // A file takes precedence over `body`; one that cannot be read gives an empty body with
        // the status unchanged.
        const std::string body = response.file.empty() ? response.body : Engine::ReadFile(response.file).ValueOr("");
        Send(connection, std::to_string(response.status) + "\n" + response.contentType + "\n" + body);
        // This destroys the socket at once, yet the response still comes first, since a closing
        // never arrives before reliable messages sent earlier.
        Close(connection);
    }

private:
    struct Link {
        std::unique_ptr<SimulatedSocket> socket;
        bool upgraded = false;
    };

    static void Read(WebConnectionId id, Link& link, std::vector<WebEvent>& events) {
        while (std::optional<std::string> text = link.socket->Receive()) {
            // A message of exactly the limit passes. After `Close`, `Receive` yields nothing more,
            // so `Poll` finds the link over and drops it.
            if (text->size() > MaxMessageBytesToServer) {
                link.socket->Close();
                return;
            }
            WebEvent& event = events.emplace_back(WebEvent{.connection = id, .peer = link.socket->RemoteHost()});
            if (link.upgraded) {
                event.kind = WebEvent::Kind::Message;
                event.message = std::move(*text);
            } else if (*text == Upgrade) {
                event.kind = WebEvent::Kind::Opened;
                link.upgraded = true;
            } else {
                event.kind = WebEvent::Kind::Request;
                // Each call shortens the text, so the order of these three lines matters.
                event.request.method = TakeLine(*text);
                event.request.target = TakeLine(*text);
                event.request.body = std::move(*text);
            }
        }
    }

    std::unique_ptr<SimulatedListener> port;
    std::map<WebConnectionId, Link> links;
    // Incremented before use, so ids start at 1.
    WebConnectionId lastId = 0;
};

}  // namespace

std::unique_ptr<WebConnector> MakeSimulatedConnector(SimulatedNetwork& network, std::string host) {
    return std::make_unique<SimulatedConnector>(network, std::move(host));
}

Engine::Result<BoundWebListener> ListenSimulated(SimulatedNetwork& network, const std::string& host,
                                                 std::uint16_t port) {
    std::unique_ptr<SimulatedListener> listener = network.Listen(host, port);
    if (!listener) {
        return Engine::Error{fmt::format("Cannot listen on {} port {}", host, port)};
    }
    // Read before the listener is moved away; for port 0 this is the port that was picked.
    const std::uint16_t bound = listener->Port();
    return BoundWebListener{std::make_unique<SimulatedWebListener>(std::move(listener)), bound};
}

}  // namespace Online
