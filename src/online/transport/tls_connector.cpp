#include <future>
#include <thread>

#include <boost/asio/connect.hpp>

#include "online/transport/certificate_fingerprint.h"
#include "online/transport/tls_detail.h"

namespace Online {
namespace {

using namespace Tls;
using namespace std::chrono_literals;

using Addresses = Tcp::resolver::results_type;

/// Looks up the addresses of a named server on a thread that nobody waits for, because this can take half a minute
/// without a network. An `io_context` waits for its own lookups before it ends, so a closed game would stay on the
/// screen for that long.
std::future<Addresses> LookUp(const WebAddress& server) {
    std::promise<Addresses> answer;
    std::future<Addresses> addresses = answer.get_future();
    std::thread([server, answer = std::move(answer)]() mutable {
        Asio::io_context io;
        ErrorCode unknown;  // then there are no addresses
        answer.set_value(Tcp::resolver(io).resolve(server.host, std::to_string(server.port), unknown));
    }).detach();
    return addresses;
}

/// Connects to a server and verifies it. A subclass then speaks the protocol.
class OutgoingLink : public Link {
public:
    OutgoingLink(Asio::io_context& io, Asio::ssl::context& tls, WebAddress server)
        : Link(Socket(io), tls), server(std::move(server)), nextLook(io) {}

    void Start() {
        ErrorCode isName;
        const auto address = Asio::ip::make_address(server.host, isName);
        if (isName) {
            addresses = LookUp(server);
            AwaitAddresses();
        } else {
            Connect(Addresses::create(Tcp::endpoint(address, server.port), server.host, {}));
        }
    }

protected:
    virtual void OnVerified() = 0;

    /// The handshake failed because of the server's certificate.
    bool metAnotherServer = false;

    void OnEnded() override { nextLook.cancel(); }

    const WebAddress server;

private:
    void AwaitAddresses() {
        if (addresses.wait_for(0s) == std::future_status::ready) {
            Connect(addresses.get());
            return;
        }
        nextLook.expires_after(10ms);
        nextLook.async_wait(Then([this] { AwaitAddresses(); }));
    }

    void Connect(const Addresses& to) {
        Asio::async_connect(Beast::get_lowest_layer(stream), to, Then([this] { Handshake(); }));
    }

    void Handshake() {
        DisableSendDelay();
        auto& tls = stream.next_layer();
        ErrorCode notNumeric;
        Asio::ip::make_address(server.host, notNumeric);
        if (notNumeric) {
            SSL_set_tlsext_host_name(tls.native_handle(), server.host.c_str());
        }
        tls.set_verify_mode(Asio::ssl::verify_peer);
        if (server.fingerprint.empty()) {
            tls.set_verify_callback(Asio::ssl::host_name_verification(server.host));
        } else {
            tls.set_verify_callback([this](bool, Asio::ssl::verify_context& context) {
                X509* own = X509_STORE_CTX_get0_cert(context.native_handle());
                return FingerprintOf(own) == server.fingerprint;
            });
        }
        tls.async_handshake(Asio::ssl::stream_base::client, [this, self = shared_from_this()](ErrorCode error) {
            if (error && SSL_get_verify_result(stream.next_layer().native_handle()) != X509_V_OK) {
                metAnotherServer = true;
            }
            if (error || HasEnded()) {
                End();
            } else {
                OnVerified();
            }
        });
    }

    std::future<Addresses> addresses;
    Asio::steady_timer nextLook;  ///< at `addresses`, until they are known
};

class MessageLink final : public OutgoingLink {
public:
    using OutgoingLink::OutgoingLink;

    std::deque<std::string> received;

private:
    void OnVerified() override {
        stream.async_handshake(server.HostAndPort(), "/", Then([this] { BeginMessages(MaxMessageBytesToClient); }));
    }

    void OnMessage(std::string message) override {
        received.push_back(std::move(message));
        ReadNext();
    }
};

class RequestLink final : public OutgoingLink {
public:
    RequestLink(Asio::io_context& io, Asio::ssl::context& tls, const WebAddress& to, HttpRequest wanted)
        : OutgoingLink(io, tls, to) {
        request.method_string(wanted.method);
        request.target(wanted.target);
        request.set(Http::field::host, to.HostAndPort());
        request.keep_alive(false);
        if (!wanted.body.empty()) {
            request.set(Http::field::content_type, "application/x-www-form-urlencoded");
            request.body() = std::move(wanted.body);
        }
        request.prepare_payload();
        parser.body_limit(MaxMessageBytesToClient);
    }

    using OutgoingLink::metAnotherServer;
    std::optional<HttpResponse> response;

private:
    void OnVerified() override {
        Http::async_write(stream.next_layer(), request, Then([this] { ReadResponse(); }));
    }

    void ReadResponse() {
        Http::async_read(stream.next_layer(), buffer, parser, Then([this] {
                             auto& message = parser.get();
                             response = HttpResponse{.status = static_cast<int>(message.result_int()),
                                                     .contentType = std::string(message[Http::field::content_type]),
                                                     .body = std::move(message.body())};
                             End();
                         }));
    }

    void OnMessage(std::string) override {}

    Http::request<Http::string_body> request;
    Http::response_parser<Http::string_body> parser;
};

class TlsWebSocket final : public WebSocket {
public:
    explicit TlsWebSocket(std::shared_ptr<MessageLink> link) : link(std::move(link)) {}
    // NOLINTNEXTLINE(bugprone-exception-escape): Asio throws here only when the system fails it.
    ~TlsWebSocket() override { link->Close(); }

    void Send(std::string message) override { link->Send(std::move(message)); }
    bool IsClosed() const override { return link->HasEnded(); }

    std::optional<std::string> Receive() override {
        if (link->received.empty()) {
            return std::nullopt;
        }
        std::string message = std::move(link->received.front());
        link->received.pop_front();
        return message;
    }

private:
    std::shared_ptr<MessageLink> link;
};

class TlsExchange final : public HttpExchange {
public:
    explicit TlsExchange(std::shared_ptr<RequestLink> link) : link(std::move(link)) {}
    // NOLINTNEXTLINE(bugprone-exception-escape): Asio throws here only when the system fails it.
    ~TlsExchange() override { link->End(); }

    bool IsDone() override { return link->HasEnded(); }
    std::optional<HttpResponse> TakeResponse() override { return std::move(link->response); }
    bool MetAnotherServer() const override { return link->metAnotherServer; }

private:
    std::shared_ptr<RequestLink> link;
};

class TlsConnector final : public WebConnector {
public:
    TlsConnector() { SSL_CTX_set_min_proto_version(tls.native_handle(), TLS1_2_VERSION); }

    /// Lets the last messages and the closing frames leave, so that servers see a clean end.
    // NOLINTNEXTLINE(bugprone-exception-escape): Asio throws here only when the system fails it.
    ~TlsConnector() override { Poll(); }

    std::unique_ptr<WebSocket> Connect(const WebAddress& server) override {
        LoadAuthoritiesFor(server);
        auto link = std::make_shared<MessageLink>(io, tls, server);
        link->Start();
        return std::make_unique<TlsWebSocket>(std::move(link));
    }

    std::unique_ptr<HttpExchange> Request(const WebAddress& server, HttpRequest request) override {
        LoadAuthoritiesFor(server);
        auto link = std::make_shared<RequestLink>(io, tls, server, std::move(request));
        link->Start();
        return std::make_unique<TlsExchange>(std::move(link));
    }

    void Poll() override {
        io.restart();
        io.poll();
    }

private:
    /// Loads the system's list of certificate authorities. This takes as long as several frames, so it waits for the
    /// first server without a fingerprint.
    void LoadAuthoritiesFor(const WebAddress& server) {
        if (server.fingerprint.empty() && !std::exchange(authoritiesLoaded, true)) {
            ErrorCode ignored;  // without authorities, verification fails
            std::ignore = tls.set_default_verify_paths(ignored);
        }
    }

    Asio::ssl::context tls{Asio::ssl::context::tls_client};
    Asio::io_context io{1};
    bool authoritiesLoaded = false;
};

}  // namespace

std::unique_ptr<WebConnector> MakeTlsConnector() {
    return std::make_unique<TlsConnector>();
}

}  // namespace Online
