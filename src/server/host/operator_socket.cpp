/*
 * Carries an operator's command to the process that serves a folder, over a Unix stream socket.
 * `Send` connects, writes a JSON array of words, closes its sending half and reads the answer to
 * its end. The serving side takes one peer at a time on its own thread: it reads to the end, calls
 * the handler and writes back an object. The end of the stream marks the end of a message, so no
 * length is sent, and a message cut short shows up as JSON that does not parse.
 */
#include "server/host/operator_socket.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>

#include "engine/core/json.h"
#include "online/cloud/protocol.h"

namespace Server {
namespace {

using Engine::Error;
using Engine::Json;
using Engine::OpenFile;
using Engine::Result;

constexpr const char* SocketName = "operator.sock";
/// How long server and operator wait for each other, so that neither a stalled command nor a suspended server holds the
/// other up.
constexpr timeval Patience{.tv_sec = 5};
constexpr std::chrono::milliseconds AcceptRetryDelay{100};

int NewSocket() {
    return socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
}

void LimitWaits(const OpenFile& socket) {
    for (const int direction : {SO_RCVTIMEO, SO_SNDTIMEO}) {
        setsockopt(socket.descriptor, SOL_SOCKET, direction, &Patience, sizeof Patience);
    }
}

// The kernel completes `connect` before the server accepts. For such a socket SO_PEERCRED gives
// the process that called `listen`, so the pid is known even if the server has been suspended
// since.
Error NoAnswerFrom(const OpenFile& server, const std::filesystem::path& folder) {
    ucred holder{};
    socklen_t size = sizeof holder;
    getsockopt(server.descriptor, SOL_SOCKET, SO_PEERCRED, &holder, &size);
    return Error{
        fmt::format("Process {} serves {} and does not answer. If it is suspended, wake it with: kill -CONT {}",
                    holder.pid, folder.string(), holder.pid),
        OperatorSocket::NoAnswer};
}

/// Calls `bind` or `connect`. A socket's path may have only about 100 bytes, so this uses a short path through the
/// folder's descriptor.
bool Reach(decltype(&connect) call, const OpenFile& socket, const std::filesystem::path& folder) {
    // /proc/self/fd/N leads to the folder that descriptor N holds. With descriptor 7 the path is
    // "/proc/self/fd/7/operator.sock", 29 bytes however deep the folder lies. `opened` must stay
    // open until the call returns.
    const OpenFile opened(open(folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    sockaddr_un address{.sun_family = AF_UNIX};
    fmt::format("/proc/self/fd/{}/{}", opened.descriptor, SocketName)
        .copy(address.sun_path, sizeof address.sun_path - 1);
    return call(socket.descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
}

void SendAndFinish(const OpenFile& socket, const Json& message) {
    const std::string text = Online::Cloud::Protocol::Encode(message);
    for (std::string_view rest = text; !rest.empty();) {
        // `send` may take only part of the text, hence the loop. Without MSG_NOSIGNAL, a peer that
        // has hung up would end this process with SIGPIPE.
        const ssize_t sent = send(socket.descriptor, rest.data(), rest.size(), MSG_NOSIGNAL);
        if (sent <= 0) {
            break;
        }
        rest.remove_prefix(sent);
    }
    // This ends the reading loop of the other side. The receiving half stays open for the answer.
    shutdown(socket.descriptor, SHUT_WR);
}

/// Null if the message is cut short.
Json ReceiveToEnd(const OpenFile& socket) {
    std::string text;
    std::array<char, 65'536> buffer;
    for (ssize_t count = 0; (count = recv(socket.descriptor, buffer.data(), buffer.size(), 0)) > 0;) {
        text.append(buffer.data(), count);
    }
    return Engine::ParseJson(text).ValueOr(nullptr);
}

}  // namespace

OperatorSocket::OperatorSocket(std::filesystem::path file, Handler handler)
    : file(std::move(file)), handler(std::move(handler)), listening(NewSocket()) {}

Result<std::unique_ptr<OperatorSocket>> OperatorSocket::Open(const std::filesystem::path& folder, Handler handler) {
    std::unique_ptr<OperatorSocket> opened(new OperatorSocket(folder / SocketName, std::move(handler)));
    // `bind` fails if the path exists, and a server that was killed leaves its socket file behind.
    unlink(opened->file.c_str());
    // Nobody can connect before `listen`, so set the permissions before it.
    if (!Reach(bind, opened->listening, folder) || chmod(opened->file.c_str(), S_IRUSR | S_IWUSR) != 0 ||
        listen(opened->listening.descriptor, SOMAXCONN) != 0) {
        return Error{fmt::format("Cannot open {}: {}", opened->file.string(), std::generic_category().message(errno))};
    }
    opened->thread = std::jthread(&OperatorSocket::ServeUntilShutDown, opened.get());
    return opened;
}

// The shutdown makes the waiting `accept4` fail with EINVAL, on which the thread returns. `thread`
// is the last member, so it is joined before `listening` and `handler` go away.
OperatorSocket::~OperatorSocket() {
    unlink(file.c_str());
    shutdown(listening.descriptor, SHUT_RDWR);
}

void OperatorSocket::ServeUntilShutDown() {
    while (true) {
        const OpenFile peer(accept4(listening.descriptor, nullptr, nullptr, SOCK_CLOEXEC));
        if (peer.descriptor < 0) {
            if (errno == EINVAL) {
                return;
            }
            // Other failures, such as too few free descriptors, may pass. The pause keeps the loop
            // from spinning until then.
            std::this_thread::sleep_for(AcceptRetryDelay);
            continue;
        }
        // Peers are served one after another, so one that connects and sends nothing would
        // otherwise block those behind it.
        LimitWaits(peer);
        const Json words = ReceiveToEnd(peer);
        if (words.is_array() && std::all_of(words.begin(), words.end(), std::mem_fn(&Json::is_string))) {
            const Result<std::string> output = handler(words.get<std::vector<std::string>>());
            SendAndFinish(peer, output ? Json{{"output", *output}} : Json{{"error", output.Failure().message}});
        }
    }
}

Result<std::string> OperatorSocket::Send(const std::filesystem::path& folder, const std::vector<std::string>& words) {
    const OpenFile server(NewSocket());
    // Set the limits before connecting, because the time-out for sending also bounds `connect`
    // while the server's queue is full.
    LimitWaits(server);
    if (!Reach(connect, server, folder)) {
        return Error{"The server takes no commands: " + std::generic_category().message(errno)};
    }
    SendAndFinish(server, words);
    const Json answer = ReceiveToEnd(server);
    // No answer, or half of one, parses to null and so ends up here.
    if (!answer.is_object()) {
        return NoAnswerFrom(server, folder);
    }
    if (answer.contains("error")) {
        return Error{answer.value("error", "")};
    }
    return answer.value("output", "");
}

}  // namespace Server
