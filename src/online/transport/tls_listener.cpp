/*
 * Serves HTTP requests and WebSockets over TLS on one port, without a thread of its own: sockets
 * make progress while the caller is inside `Poll`. Each admitted socket becomes a link that does
 * the handshake, reads one request, and then either turns into a WebSocket or waits for `Respond`.
 * Links append what happens to a shared `Reception`, and `Poll` hands the collected events over.
 * The caller names a connection by its id, which finds nothing once the link has ended. No lock
 * guards this state, so all calls except `Wake` belong on the thread that polls.
 */
#include <unordered_map>

#include <fmt/format.h>
#include <linux/sockios.h>
#include <sys/ioctl.h>

#include "engine/core/files.h"
#include "online/transport/tls_detail.h"

namespace Online {
namespace {

using namespace Tls;
using namespace std::chrono_literals;

// Counts from the accept and covers the handshake, the request and, unless it becomes a WebSocket,
// also the caller's time to answer: only `Write` restarts the timer and only `BeginMessages` stops
// it.
constexpr std::chrono::seconds RequestDeadline = 15s;
// Time for sending a whole response. A file of 12 MB, for example, needs a client that takes at
// least 100 KB per second.
constexpr std::chrono::seconds ResponseDeadline = 120s;
constexpr std::chrono::milliseconds AcceptRetryDelay = 100ms;
constexpr std::chrono::milliseconds StallCheckInterval = 1s;
/// The suites of TLS 1.2 that check a message before they decrypt it, as all suites of TLS 1.3 do.
constexpr const char* AuthenticatedCiphers = "ECDHE+AESGCM:ECDHE+CHACHA20";
/// Key exchanges that take a tenth of a millisecond. The system's own list also has some that take a tenth of a second,
/// which strangers could use to keep the server busy.
constexpr const char* QuickGroups = "X25519:P-256";
// A request whose header or body exceeds its limit fails the read, which ends the connection
// without an answer.
constexpr std::uint32_t MaxHeaderBytes = 8 * 1024;
constexpr std::uint64_t MaxFormBytes = 8 * 1024;
/// A connection that has delivered this much waits for the next poll, so it cannot starve others.
constexpr int MessagesPerPoll = 32;
/// A poll ends after this time even if work is left. `MessagesPerPoll` does not limit handshakes and control frames, so
/// a flood of them could keep it busy forever.
constexpr std::chrono::milliseconds LongestPoll = 50ms;

class IncomingLink;

/// What the connections report to their listener.
struct Reception {
    std::vector<WebEvent> events;
    // Shares ownership with the pending operations of each link. An id leaves the map when its
    // link ends, even if handlers still hold the link.
    std::unordered_map<WebConnectionId, std::shared_ptr<IncomingLink>> links;
    std::unordered_map<std::string, std::size_t> linksPerHost;
    // Links that have no read pending because they used up their share of messages. The next poll
    // resumes those that still exist.
    std::vector<WebConnectionId> paused;
    std::uint64_t pollNumber = 0;
};

// After the handshake a link goes one of two ways. As a WebSocket it sets `open` and reports
// Opened, messages and Closed. Otherwise it reports a single Request, sends a single response and
// ends without a further event.
class IncomingLink final : public Link {
public:
    IncomingLink(Socket socket, Asio::ssl::context& tls, Reception& reception, WebConnectionId id, std::string peer)
        : Link(std::move(socket), tls), reception(reception), id(id), peer(std::move(peer)) {}

    using Link::ReadNext;

    void Start() {
        DisableSendDelay();
        EndAfter(RequestDeadline);
        stream.next_layer().async_handshake(Asio::ssl::stream_base::server, Then([this] { ReadRequest(); }));
    }

    /// Ends the connection if bytes have waited for the client for `longest` and it has received none of them. Call
    /// this regularly.
    void EndIfStalled(std::chrono::steady_clock::time_point now, std::chrono::milliseconds longest) {
        int untaken = 0;  // bytes in the system's buffer, not yet received by the client
        ioctl(Beast::get_lowest_layer(stream).native_handle(), SIOCOUTQ, &untaken);
        // Any change in the count restarts the clock, and so does an empty buffer. With 5000 bytes
        // at one check and 5000 at the next, the clock runs on; with 3000 it restarts. As
        // `lastUntaken` begins at 0, the first check always sets `lastTaken` before it is
        // compared.
        if (std::exchange(lastUntaken, untaken) != untaken || untaken == 0) {
            lastTaken = now;
        } else if (now - lastTaken >= longest) {
            End();
        }
    }

    void Respond(HttpResponse answer) {
        // Lets through one answer per request. A second answer, or one for a WebSocket, is
        // dropped, so a response is never overwritten while it is being sent.
        if (!std::exchange(awaitsResponse, false)) {
            return;
        }
        if (answer.file.empty()) {
            textResponse.body() = std::move(answer.body);
            Write(textResponse, answer);
            return;
        }
        ErrorCode unreadable;
        fileResponse.body().open(answer.file.c_str(), Beast::file_mode::scan, unreadable);
        if (unreadable) {
            End();
        } else {
            Write(fileResponse, answer);
        }
    }

private:
    template <class Body>
    void Write(Http::response<Body>& response, const HttpResponse& answer) {
        response.result(static_cast<unsigned>(answer.status));
        // The parser takes one request only, so the client is told not to send another on this
        // connection.
        response.keep_alive(false);
        if (!answer.contentType.empty()) {
            response.set(Http::field::content_type, answer.contentType);
        }
        response.set(Http::field::cache_control, "no-store");
        response.set("X-Content-Type-Options", "nosniff");
        response.set("Referrer-Policy", "no-referrer");
        response.prepare_payload();
        // Replaces what is left of the request's deadline. The response itself is a member because
        // the write goes on after this method returns.
        EndAfter(ResponseDeadline);
        Http::async_write(stream.next_layer(), response, Then([this] {
                              // The shutdown waits for the client's own closing message, which may
                              // never come, so the grace period bounds it.
                              EndAfter(ClosingGrace);
                              stream.next_layer().async_shutdown(Then([this] { End(); }));
                          }));
    }

    void ReadRequest() {
        parser.header_limit(MaxHeaderBytes);
        parser.body_limit(MaxFormBytes);
        Http::async_read(stream.next_layer(), buffer, parser, Then([this] { OnRequest(); }));
    }

    void OnRequest() {
        auto& request = parser.get();
        if (Beast::websocket::is_upgrade(request)) {
            stream.async_accept(request, Then([this] {
                                    Report(WebEvent::Kind::Opened).peer = peer;
                                    BeginMessages(MaxMessageBytesToServer);
                                }));
            return;
        }
        awaitsResponse = true;
        WebEvent& event = Report(WebEvent::Kind::Request);
        event.peer = peer;
        event.request = {.method = std::string(request.method_string()),
                         .target = std::string(request.target()),
                         .body = std::move(request.body())};
    }

    void OnMessage(std::string message) override {
        Report(WebEvent::Kind::Message).message = std::move(message);
        // The first message in a new poll restarts the count. Messages 1 to 31 each start another
        // read, and the 32nd pauses the link until the next poll.
        if (std::exchange(countedPoll, reception.pollNumber) != reception.pollNumber) {
            messagesThisPoll = 0;
        }
        if (++messagesThisPoll < MessagesPerPoll) {
            ReadNext();
        } else {
            reception.paused.push_back(id);
        }
    }

    // Runs once, from `End`. Whoever calls `End` must hold a shared pointer to this link, as
    // erasing it from the map may drop the last other one.
    void OnEnded() override {
        if (open) {
            Report(WebEvent::Kind::Closed);
        }
        // Undoes the count made in `Admit`. Removing zeros keeps the map from growing with every
        // address ever seen.
        if (--reception.linksPerHost.at(peer) == 0) {
            reception.linksPerHost.erase(peer);
        }
        reception.links.erase(id);
    }

    // The reference is valid only until the next event is added, as the vector may then move its
    // elements.
    WebEvent& Report(WebEvent::Kind kind) {
        WebEvent& event = reception.events.emplace_back();
        event.kind = kind;
        event.connection = id;
        return event;
    }

    Reception& reception;
    const WebConnectionId id;
    const std::string peer;
    Http::request_parser<Http::string_body> parser;
    Http::response<Http::string_body> textResponse;
    Http::response<Http::file_body> fileResponse;
    bool awaitsResponse = false;
    std::uint64_t countedPoll = 0;
    int messagesThisPoll = 0;
    int lastUntaken = 0;
    std::chrono::steady_clock::time_point lastTaken;
};

class TlsListener final : public WebListener {
public:
    /// Throws `boost::system::system_error`.
    TlsListener(const TlsListenerSettings& settings, Asio::ssl::context tls) : settings(settings), tls(std::move(tls)) {
        // Takes a numeric address only. A host name such as "localhost" throws, which
        // `ListenWithTls` turns into an error.
        const Tcp::endpoint endpoint(Asio::ip::make_address(settings.bindAddress), settings.port);
        acceptor.open(endpoint.protocol());
        // Must precede the bind. It lets a restarted server take its port again while old
        // connections are still winding down.
        acceptor.set_option(Tcp::acceptor::reuse_address(true));
        acceptor.bind(endpoint);
        acceptor.listen();
        AcceptNext();
    }

    // NOLINTNEXTLINE(bugprone-exception-escape): Asio throws here only when the system fails it.
    ~TlsListener() override {
        RunReadyHandlers();  // sends the last answers
    }

    std::uint16_t Port() const { return acceptor.local_endpoint().port(); }

    // May return no events before `patience` is over, since any handler ends the wait, even a step
    // of a handshake.
    std::vector<WebEvent> Poll(std::chrono::milliseconds patience) override {
        ++reception.pollNumber;
        EndStalledLinks();
        for (const WebConnectionId id : std::exchange(reception.paused, {})) {
            if (const auto link = Find(id)) {
                link->ReadNext();
            }
        }
        // Ending a stalled WebSocket has just reported Closed, and that event should not wait.
        if (reception.events.empty() && patience > 0ms) {
            io.run_one_for(patience);
        }
        RunReadyHandlers();
        return std::exchange(reception.events, {});
    }

    void Wake() override {
        // The empty handler makes `run_one_for` return. Posted while no poll runs, it stays queued
        // for the next one. Asio allows posting from any thread.
        Asio::post(io, [] {});
    }

    void Send(WebConnectionId connection, std::string message) override {
        if (const auto link = Find(connection)) {
            link->Send(std::move(message));
        }
    }

    std::size_t Backlog(WebConnectionId connection) const override {
        const auto link = Find(connection);
        return link ? link->Backlog() : 0;
    }

    void Close(WebConnectionId connection) override {
        if (const auto link = Find(connection)) {
            link->Close();
        }
    }

    void Respond(WebConnectionId connection, HttpResponse response) override {
        if (const auto link = Find(connection)) {
            link->Respond(std::move(response));
        }
    }

private:
    // Returns shared ownership so that the link outlives a call that ends it and erases it from
    // the map.
    std::shared_ptr<IncomingLink> Find(WebConnectionId id) const {
        const auto found = reception.links.find(id);
        return found == reception.links.end() ? nullptr : found->second;
    }

    void EndStalledLinks() {
        const auto now = std::chrono::steady_clock::now();
        if (now < nextStallCheck) {
            return;
        }
        nextStallCheck = now + StallCheckInterval;
        // Iterates over a copy, because ending a link erases it from the original map.
        for (const auto& [id, link] : std::unordered_map(reception.links)) {
            link->EndIfStalled(now, settings.longestStall);
        }
    }

    void RunReadyHandlers() {
        // The time is checked after each handler, so at least one runs if any is ready. The rest
        // stay queued for the next call.
        const auto end = std::chrono::steady_clock::now() + LongestPoll;
        while (io.poll_one() > 0 && std::chrono::steady_clock::now() < end) {
        }
    }

    /// Accepts a connection, or closes it if there are too many in all or from its address.
    void Admit(Socket socket) {
        ErrorCode gone;
        const std::string peer = socket.remote_endpoint(gone).address().to_string();
        if (gone || reception.links.size() >= settings.maxConnections ||
            reception.linksPerHost[peer] >= settings.maxConnectionsPerHost) {
            return;
        }
        // Counted before `Start`, as `OnEnded` expects an entry for the address. With a limit of
        // 256, the 257th simultaneous connection from one address is closed.
        ++reception.linksPerHost[peer];
        // Ids begin at 1 and are not reused, so a late call for an ended connection cannot reach a
        // newer one.
        const WebConnectionId id = ++lastId;
        const auto link = std::make_shared<IncomingLink>(std::move(socket), tls, reception, id, peer);
        reception.links.emplace(id, link);
        link->Start();
    }

    // Either an accept or a retry is always pending, so `io` never runs out of work, which would
    // stop it until a restart.
    void AcceptNext() {
        // Passing `io` gives the new socket the executor type that `Socket` requires.
        acceptor.async_accept(io, [this](ErrorCode error, Socket socket) {
            if (error) {
                // Usually the process is out of file descriptors. Trying again at once would only keep the thread busy.
                acceptRetry.expires_after(AcceptRetryDelay);
                acceptRetry.async_wait([this](ErrorCode) { AcceptNext(); });
                return;
            }
            Admit(std::move(socket));
            AcceptNext();
        });
    }

    const TlsListenerSettings settings;
    Asio::ssl::context tls;
    // Declared before the acceptor and the timer, which are built on it and must be destroyed
    // first.
    Asio::io_context io{1};
    Tcp::acceptor acceptor{io};
    Asio::steady_timer acceptRetry{io};
    Reception reception;
    WebConnectionId lastId = 0;
    std::chrono::steady_clock::time_point nextStallCheck;
};

// Loads the certificate before the key, because the final check compares the two.
Engine::Result<> UseCertificate(SSL_CTX* tls, const CertificateFiles& files) {
    for (const std::filesystem::path& file : {files.certificate, files.privateKey}) {
        if (const Engine::Result<std::string> text = Engine::ReadFile(file); !text) {
            return text.Failure();  // says why the file cannot be read, which OpenSSL does not
        }
    }
    if (SSL_CTX_use_certificate_chain_file(tls, files.certificate.c_str()) != 1) {
        return Engine::Error{"Cannot read a PEM certificate from " + files.certificate.string()};
    }
    // A key of another kind than the certificate's loads without complaint, and then fails every handshake.
    if (SSL_CTX_use_PrivateKey_file(tls, files.privateKey.c_str(), SSL_FILETYPE_PEM) != 1 ||
        SSL_CTX_check_private_key(tls) != 1) {
        return Engine::Error{"Cannot read the certificate's private key from " + files.privateKey.string()};
    }
    return {};
}

}  // namespace

Engine::Result<BoundWebListener> ListenWithTls(const TlsListenerSettings& settings) {
    try {
        Asio::ssl::context tls(Asio::ssl::context::tls_server);
        SSL_CTX_set_min_proto_version(tls.native_handle(), TLS1_2_VERSION);
        // Governs TLS 1.2 only; OpenSSL configures the suites of TLS 1.3 separately.
        SSL_CTX_set_cipher_list(tls.native_handle(), AuthenticatedCiphers);
        SSL_CTX_set1_groups_list(tls.native_handle(), QuickGroups);
        // Sends no session tickets in TLS 1.3, so clients cannot use them to resume and make a
        // full handshake each time.
        SSL_CTX_set_num_tickets(tls.native_handle(), 0);
        if (const Engine::Result<> usable = UseCertificate(tls.native_handle(), settings.files); !usable) {
            return usable.Failure();
        }
        auto listener = std::make_unique<TlsListener>(settings, std::move(tls));
        // Asks the socket, as port 0 in the settings lets the system choose one. This must come
        // before the listener is moved away.
        const std::uint16_t port = listener->Port();
        return BoundWebListener{std::move(listener), port};
    } catch (const boost::system::system_error& error) {
        return Engine::Error{
            fmt::format("Cannot listen on {} port {}: {}", settings.bindAddress, settings.port, error.code().message()),
            error.code().value()};
    }
}

}  // namespace Online
