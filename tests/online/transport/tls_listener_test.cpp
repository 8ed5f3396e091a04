/*
 * Exercises a real TLS WebSocket listener on the loopback address, with clients made by
 * MakeTlsConnector or written by hand on OpenSSL BIOs. The test thread polls the listener in loops
 * until an expected event arrives, so a missing event shows as a test that hangs. Clients that
 * block run on threads of their own, because the test thread has to go on polling meanwhile. Those
 * threads report back through atomics, and their jthreads join at the end of the scope.
 */
#include <csignal>
#include <thread>

#include <gtest/gtest.h>
#include <openssl/ssl.h>

#include "online/transport/tls_web.h"
#include "support/basics/folders.h"

namespace Online {
namespace {

using namespace std::chrono_literals;

class TlsListener : public testing::Test {
protected:
    // Has to run before anything else in a test, since bound and address are empty until then. The
    // port comes from the bound listener, and the fingerprint is read from the certificate just
    // written, so that the client's address fits this one listener.
    void Listen(TlsListenerSettings settings) {
        settings.files = {folder.Path() / "certificate.pem", folder.Path() / "certificate.key"};
        ASSERT_TRUE(CreateSelfSignedCertificate(settings.files));
        bound = std::move(*ListenWithTls(settings));
        address = {"127.0.0.1", bound.port, *ReadFingerprint(settings.files.certificate)};
    }

    // Looks at the events of a single poll and drops those of other kinds. A test that needs two
    // kinds from the same poll has to read the events itself.
    bool PollReports(WebEvent::Kind kind) const {
        return std::ranges::count(bound.listener->Poll(5ms), kind, &WebEvent::kind) > 0;
    }

    // Declared before the listener and so destroyed after it, which keeps the certificate files in
    // place for as long as the listener lives.
    Testing::TemporaryFolder folder;
    BoundWebListener bound;
    WebAddress address;
};

TEST_F(TlsListener, OneHostCannotTakeEveryPlace) {
    Listen({.maxConnectionsPerHost = 1});
    const std::unique_ptr<WebConnector> connector = MakeTlsConnector();
    // Listener and connector share this thread, so the loop has to poll both in turn for the
    // handshake to advance. A socket that closes before the listener reports Opened counts as
    // refused and gives null.
    const auto tryToOpen = [&]() -> std::unique_ptr<WebSocket> {
        std::unique_ptr<WebSocket> socket = connector->Connect(address);
        while (!PollReports(WebEvent::Kind::Opened)) {
            connector->Poll();
            if (socket->IsClosed()) {
                return nullptr;
            }
        }
        return socket;
    };
    // Held on purpose: while this socket lives, the host's one place is taken and the second
    // attempt must fail.
    std::unique_ptr<WebSocket> first = tryToOpen();
    ASSERT_TRUE(first);
    EXPECT_FALSE(tryToOpen());

    first.reset();
    // The third attempt has to wait until the listener itself has noticed the end of the first
    // connection, as its place is counted there.
    while (!PollReports(WebEvent::Kind::Closed)) {
        connector->Poll();
    }
    EXPECT_TRUE(tryToOpen());
}

/// Opens a WebSocket that sends only what the test writes. A write after the link's end does not kill this thread.
std::unique_ptr<BIO, decltype(&BIO_free_all)> OpenByHand(const WebAddress& address) {
    // The signal mask belongs to the calling thread and stays in force after the return, so this
    // function has to be called on the thread that writes later.
    sigset_t brokenPipe;
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);

    // The context may be released at the end of this function, because the SSL object inside the
    // link holds a reference of its own.
    const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> tls(SSL_CTX_new(TLS_client_method()), SSL_CTX_free);
    std::unique_ptr<BIO, decltype(&BIO_free_all)> link(BIO_new_ssl_connect(tls.get()), BIO_free_all);
    BIO_set_conn_hostname(link.get(), address.HostAndPort().c_str());
    // The first write also makes the TCP connection and the TLS handshake.
    BIO_puts(link.get(),
             "GET / HTTP/1.1\r\nHost: server\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n"
             "Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n");
    std::array<char, 1024> answer{};
    // Waits for the server's answer to the upgrade, so that frames written later do not come
    // before it. The content is not examined.
    BIO_read(link.get(), answer.data(), answer.size());
    return link;
}

TEST_F(TlsListener, AClientThatTakesNothingIsGoneEvenIfItTalks) {
    Listen({.longestStall = 1s});
    std::atomic<bool> isOver = false;
    const std::jthread client([&] {
        const auto link = OpenByHand(address);
        while (!isOver) {
            // 0x8a is a final frame with opcode 10, 0x80 says masked with length 0, and the four
            // letters are the masking key. None of the six bytes is zero, so BIO_puts sends them
            // all.
            BIO_puts(link.get(), "\x8a\x80mask");  // a pong
            std::this_thread::sleep_for(10ms);
        }
    });
    WebConnectionId connection = 0;
    while (!isOver) {
        for (const WebEvent& event : bound.listener->Poll(5ms)) {
            if (event.kind == WebEvent::Kind::Opened) {
                connection = event.connection;
                // The client reads nothing after the upgrade, so this message meets a peer that
                // does not take it, although its pongs keep arriving.
                bound.listener->Send(connection, std::string(MaxMessageBytesToClient, 'x'));
            }
            // Once set, the flag must survive later events of the same poll. It also ends the
            // client's loop, without which the join at the end of the test would not return.
            isOver = isOver || event.kind == WebEvent::Kind::Closed;
        }
    }
    EXPECT_EQ(bound.listener->Backlog(connection), 0);
}

/// Opens a WebSocket and sends it frames that are no message, faster than they can be read.
void FloodWithPongs(const std::stop_token& stop, const WebAddress& address, std::atomic<int>& bursts) {
    // One burst is 10,000 frames of 6 bytes, 60,000 bytes in a single write. The loop ends on a
    // stop request or when a write fails.
    const auto link = OpenByHand(address);
    std::string pongs;
    for (int count = 0; count < 10'000; ++count) {
        pongs.append("\x8a\x80mask");
    }
    while (!stop.stop_requested() && BIO_write(link.get(), pongs.data(), static_cast<int>(pongs.size())) > 0) {
        ++bursts;
    }
}

TEST_F(TlsListener, AFloodOfControlFramesDoesNotKeepPollFromReturning) {
    Listen({});
    std::atomic<int> bursts = 0;
    const std::jthread flooder(FloodWithPongs, address, std::ref(bursts));
    // Waits for 20 bursts, 1.2 million bytes, so that the flood is well under way before an
    // ordinary player tries to connect.
    while (bursts < 20) {
        bound.listener->Poll(5ms);
    }
    const std::unique_ptr<WebConnector> connector = MakeTlsConnector();
    const std::unique_ptr<WebSocket> player = connector->Connect(address);
    while (!PollReports(WebEvent::Kind::Opened)) {
        connector->Poll();
    }
    EXPECT_FALSE(player->IsClosed());
    // Must come before the flooder is joined: a write that blocks does not look at the stop token,
    // and the end of the link makes it fail.
    bound.listener.reset();
}

TEST_F(TlsListener, OffersNoCipherThatAuthenticatesTooLateAndNoSlowGroup) {
    Listen({});
    // The outcome is 0 while the handshake runs, then 1 for success or -1 for failure. The client
    // thread blocks in the handshake while this one polls the listener.
    const auto isAccepted = [&](int version, const char* ciphers, const char* groups) {
        std::atomic<int> outcome = 0;
        const std::jthread client([&] {
            const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> tls(SSL_CTX_new(TLS_client_method()), SSL_CTX_free);
            SSL_CTX_set_max_proto_version(tls.get(), version);
            // This list governs TLS 1.2 and below. The TLS 1.3 cases therefore depend on the group
            // alone.
            SSL_CTX_set_cipher_list(tls.get(), ciphers);
            SSL_CTX_set1_groups_list(tls.get(), groups);
            const std::unique_ptr<BIO, decltype(&BIO_free_all)> link(BIO_new_ssl_connect(tls.get()), BIO_free_all);
            BIO_set_conn_hostname(link.get(), address.HostAndPort().c_str());
            outcome = BIO_do_handshake(link.get()) == 1 ? 1 : -1;
        });
        while (outcome == 0) {
            bound.listener->Poll(5ms);
        }
        return outcome == 1;
    };
    // Each refusal differs from the acceptance before it in one thing: first the cipher, where CBC
    // suites remain without GCM and CCM, then the group.
    EXPECT_TRUE(isAccepted(TLS1_2_VERSION, "ECDHE+AESGCM", "P-256"));
    EXPECT_FALSE(isAccepted(TLS1_2_VERSION, "ECDHE+AES:!AESGCM:!AESCCM", "P-256"));
    EXPECT_TRUE(isAccepted(TLS1_3_VERSION, "ECDHE+AESGCM", "X25519"));
    EXPECT_FALSE(isAccepted(TLS1_3_VERSION, "ECDHE+AESGCM", "P-521"));
}

}  // namespace
}  // namespace Online
