/*
 * Runs a `Host` as a process: locks the folder, starts the chosen services, gives each a thread
 * that pumps it and lets operators' commands in through a socket. A command arrives on the
 * socket's thread, waits in `commands` under `commandsMutex` and runs on the cloud's thread
 * between two pumps, while the socket's thread waits for the result. The static functions work
 * from outside that process. `Operate` learns from the folder's lock whether to send a command to
 * a server or to open the folder itself.
 */
#include "server/host/running_host.h"

#include <cerrno>

#include "engine/core/folder_lock.h"
#include "engine/core/text.h"
#include "online/transport/simulated_network.h"
#include "server/host/operator_socket.h"

namespace Server {

using Engine::Error;
using Engine::FolderLock;
using Engine::Result;

namespace {

constexpr const char* AddressFile = "address";
constexpr const char* PermissionHint = ". Run this as the server's own user, or as root";
/// The longest that a service sleeps. It may notice a time-out, or that it must stop, this much later.
constexpr std::chrono::milliseconds CloudPatience{100};
constexpr std::chrono::milliseconds DatagramPatience{20};

// The stop is noticed only between two calls, so `pump` must return after a short time. Destroying
// the thread asks it to stop and waits for it.
std::jthread RunRepeatedly(std::function<void()> pump) {
    return std::jthread([pump = std::move(pump)](const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            pump();
        }
    });
}

/// One process at a time may use a server's folder.
Result<std::unique_ptr<FolderLock>> LockFolder(const std::filesystem::path& folder) {
    Result<std::unique_ptr<FolderLock>> lock = FolderLock::Take(folder);
    // `Operate` recognises a running server by the code FolderInUse, so this case must stay
    // distinct from other failures.
    if (!lock && lock.Failure().code == EWOULDBLOCK) {
        return Error{"Another server is using " + folder.string(), RunningHost::FolderInUse};
    }
    if (!lock && lock.Failure().code == EACCES) {
        return Error{lock.Failure().message + PermissionHint};
    }
    return lock;
}

}  // namespace

Result<> FindData(const std::filesystem::path& folder) {
    std::error_code unreadable;
    // With an error code, `exists` does not throw. False without an error means that the database
    // is absent, and false with one means that this user could not look.
    if (std::filesystem::exists(folder / Cloud::Layout::Database, unreadable)) {
        return {};
    }
    return Error{unreadable
                     ? fmt::format("Cannot look into {}: {}{}", folder.string(), unreadable.message(), PermissionHint)
                     : fmt::format("{} holds no server's data", folder.string())};
}

Result<std::unique_ptr<RunningHost>> RunningHost::Start(HostSettings settings, Services services) {
    // A copy, because `settings` is moved into the host before `StartServices` needs the folder.
    const std::filesystem::path folder = settings.cloud.folder;
    if (const Result<> prepared = Cloud::PrepareFolder(folder); !prepared) {
        return prepared.Failure();
    }
    Result<std::unique_ptr<FolderLock>> lock = LockFolder(folder);
    if (!lock) {
        return lock.Failure();
    }
    std::unique_ptr<RunningHost> running(new RunningHost(std::move(*lock), std::move(settings)));
    // On failure `running` is destroyed on return, which also stops the threads that have already
    // started.
    if (const Result<> started = running->StartServices(folder, services); !started) {
        return started.Failure();
    }
    return running;
}

// `lock` is the first member and so the last to be destroyed. The folder stays locked until the
// threads and the host are gone.
RunningHost::RunningHost(std::unique_ptr<FolderLock> lock, HostSettings settings)
    : lock(std::move(lock)), host(std::move(settings), clock) {}

// Defined here because the header only declares `FolderLock` and `OperatorSocket`, and their
// unique pointers need the complete types to delete them.
RunningHost::~RunningHost() = default;

// The chosen services are all started before the first thread begins to pump, so no start runs
// beside a pump.
Result<> RunningHost::StartServices(const std::filesystem::path& folder, Services services) {
    if (services.cloud) {
        if (Result<> started = host.StartCloud(); !started) {
            return started;
        }
        description += fmt::format("Play with: ./play --server {}\nThe cloud's public key: {}\n", Address().ToString(),
                                   host.RunningCloud()->TokenVerifier().ToText());
    }
    if (services.relay) {
        if (Result<> started = host.StartRelay(); !started) {
            return started;
        }
        description += fmt::format("The relay is at: {}\nThe relay's public key: {}\n", host.RelayAddress(),
                                   host.RunningRelay()->ApplicationId());
    }
    if (services.chat) {
        if (Result<> started = host.StartChat(); !started) {
            return started;
        }
        description += fmt::format("The chat is at: {}\n", host.ChatAddress());
        chatThread = RunRepeatedly([this] { host.PumpChat(DatagramPatience); });
    }
    if (services.relay) {  // started after the chat, because it tells the chat who has left a room
        relayThread = RunRepeatedly([this] { host.PumpRelay(DatagramPatience); });
    }
    // Without a cloud there is neither an address file nor an operator socket, because commands
    // run on the cloud's thread.
    if (!services.cloud) {
        return {};
    }
    // This thread must run before the socket opens, or the first command would wait for a result
    // that nobody produces.
    cloudThread = std::jthread(std::bind_front(&RunningHost::RunCloud, this));
    if (Result<> written = Engine::WriteFileAtomically(folder / AddressFile, Address().ToString() + "\n"); !written) {
        return written;
    }
    // Open the socket last, because `FindServing` takes its answer to mean that all of the above is done.
    auto opened = OperatorSocket::Open(folder, std::bind_front(&RunningHost::OperateOnCloudThread, this));
    if (!opened) {
        return opened.Failure();
    }
    operatorSocket = std::move(*opened);
    return {};
}

void RunningHost::RunCloud(const std::stop_token& stop) {
    // Cuts short the pump's wait when the stop is requested, instead of letting it last up to 100
    // ms.
    const std::stop_callback wakeAtTheEnd(stop, [this] { host.RunningCloud()->Wake(); });
    while (!stop.stop_requested()) {
        host.PumpCloud(CloudPatience);
        std::unique_lock guard(commandsMutex);
        // The list is taken under the mutex, but the commands run without it, so a long command
        // does not block queueing. The exchange leaves an empty list, so each command runs once.
        std::vector<Command> due = std::exchange(commands, {});
        guard.unlock();
        for (Command& command : due) {
            command();
        }
    }
}

Result<std::string> RunningHost::OperateOnCloudThread(const std::vector<std::string>& words) {
    std::unique_lock guard(commandsMutex);
    // The task may refer to `words`, because this call does not return before the task is done.
    std::future<Result<std::string>> output = commands.emplace_back([&] { return host.Operate(words); }).get_future();
    guard.unlock();
    // Otherwise the command could wait until the current pump runs out.
    host.RunningCloud()->Wake();
    return output.get();
}

Result<std::string> RunningHost::Operate(const std::filesystem::path& folder, const std::vector<std::string>& words) {
    // Checked first, so that a mistyped folder does not get a cloud started in it.
    if (const Result<> found = FindData(folder); !found) {
        return found.Failure();
    }
    // Held to the end of the function, so no server can start on these files while the command
    // works on them.
    const Result<std::unique_ptr<FolderLock>> lock = LockFolder(folder);
    if (!lock) {
        return lock.Failure().code == FolderInUse ? OperatorSocket::Send(folder, words) : lock.Failure();
    }
    // No server is running, so start a cloud on a simulated network, where nobody else can reach it.
    const Engine::SystemClock clock;
    Online::SimulatedNetwork network(clock);
    Host offline({.cloud = {.folder = folder, .hashingThreads = 0}}, clock, &network);
    const Result<> started = offline.StartCloud();
    return started ? offline.Operate(words) : started.Failure();
}

std::optional<Online::WebAddress> RunningHost::LastAddress(const std::filesystem::path& folder) {
    return Online::WebAddress::Parse(Engine::Trim(Engine::ReadFile(folder / AddressFile).ValueOr("")));
}

Result<> RunningHost::FindServing(const std::filesystem::path& folder) {
    // The failure of `Send` is passed on with its code unchanged, so the two constants must agree.
    static_assert(NotResponding == OperatorSocket::NoAnswer);
    // The command is only a probe, and its text is dropped. Any answer shows that the cloud's
    // thread carries out commands.
    const Result<std::string> answer = OperatorSocket::Send(folder, {"config"});
    return answer ? Result<>() : answer.Failure();
}

}  // namespace Server
