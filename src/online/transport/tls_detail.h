#pragma once

// What the two ends of the TLS transport share. Include it in those two files only, as it is slow to compile.

// clang-format off
#include <utility>  // Asio uses std::exchange without including it
// clang-format on

#include <deque>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>

#include "online/transport/tls_web.h"

namespace Online::Tls {

namespace Asio = boost::asio;
namespace Beast = boost::beast;
namespace Http = boost::beast::http;

using ErrorCode = boost::system::error_code;
using Tcp = Asio::ip::tcp;
using Socket = Asio::basic_stream_socket<Tcp, Asio::io_context::executor_type>;
using Stream = Beast::websocket::stream<Beast::ssl_stream<Socket>, /*deflateSupported=*/false>;

/// One TLS connection that may become a WebSocket. Its pending operations keep it alive.
class Link : public std::enable_shared_from_this<Link> {
public:
    Link(Socket socket, Asio::ssl::context& tls) : stream(std::move(socket), tls), deadline(stream.get_executor()) {}
    virtual ~Link() = default;

    void Send(std::string message) {
        if (ended || closing) {
            return;
        }
        backlog += message.size();
        unsent.push_back(std::move(message));
        WriteNext();
    }

    /// Closes the WebSocket after sending what is queued. If the peer stalls, ends the connection after a grace period.
    void Close() {
        if (!open) {
            End();
        } else if (!closing) {
            closing = true;
            EndAfter(ClosingGrace);
            WriteNext();
        }
    }

    void End() {
        if (std::exchange(ended, true)) {
            return;
        }
        ErrorCode ignored;
        std::ignore = Beast::get_lowest_layer(stream).close(ignored);
        deadline.cancel();
        OnEnded();
    }

    bool HasEnded() const { return ended; }
    std::size_t Backlog() const { return backlog; }

protected:
    static constexpr std::chrono::seconds ClosingGrace{2};

    virtual void OnMessage(std::string message) = 0;
    virtual void OnEnded() = 0;

    /// A completion handler that ends the connection on an error and otherwise runs `next`.
    auto Then(std::function<void()> next) {
        return [self = shared_from_this(), next = std::move(next)](ErrorCode error, auto&&...) {
            if (error || self->ended) {
                self->End();
            } else {
                next();
            }
        };
    }

    void EndAfter(std::chrono::seconds time) {
        deadline.expires_after(time);
        deadline.async_wait([self = shared_from_this()](ErrorCode cancelled) {
            if (!cancelled) {
                self->End();
            }
        });
    }

    void DisableSendDelay() {
        ErrorCode ignored;
        std::ignore = Beast::get_lowest_layer(stream).set_option(Tcp::no_delay(true), ignored);
    }

    void BeginMessages(std::size_t maxMessageBytes) {
        deadline.cancel();
        buffer.clear();
        stream.binary(true);
        stream.auto_fragment(false);
        stream.read_message_max(maxMessageBytes);
        open = true;
        WriteNext();
        ReadNext();
    }

    void ReadNext() {
        stream.async_read(buffer, Then([this] {
                              std::string message = Beast::buffers_to_string(buffer.data());
                              buffer.clear();
                              OnMessage(std::move(message));
                          }));
    }

    Stream stream;
    Beast::flat_buffer buffer;
    bool open = false;

private:
    void WriteNext() {
        if (!open || writing || ended) {
            return;
        }
        if (!unsent.empty()) {
            writing = true;
            stream.async_write(Asio::buffer(unsent.front()), Then([this] {
                                   writing = false;
                                   backlog -= unsent.front().size();
                                   unsent.pop_front();
                                   WriteNext();
                               }));
        } else if (closing) {
            writing = true;
            stream.async_close(Beast::websocket::close_code::normal, Then([this] { End(); }));
        }
    }

    Asio::steady_timer deadline;
    std::deque<std::string> unsent;
    std::size_t backlog = 0;
    bool writing = false;
    bool closing = false;
    bool ended = false;
};

}  // namespace Online::Tls
