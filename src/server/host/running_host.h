#pragma once

#include <future>

#include "server/host/host.h"

namespace Engine {
class FolderLock;
}

namespace Server {

class OperatorSocket;

/// Which services a process runs.
struct Services {
    bool cloud = true;
    bool relay = true;
    bool chat = true;
};

/// Fails when the folder holds no server's data, or none that this user may see.
Engine::Result<> FindData(const std::filesystem::path& folder);

/// A `Host` on real sockets and the real clock. Each service has its own thread, so that a flush to the disk never
/// delays a match. It locks its folder against other processes and carries out operators' commands. Destroying it stops
/// the services.
class RunningHost {
public:
    /// The `code` of the failure when another process holds the folder.
    static constexpr int FolderInUse = -1;
    static constexpr int NotResponding = -2;

    static Engine::Result<std::unique_ptr<RunningHost>> Start(HostSettings settings, Services services = {});
    ~RunningHost();

    /// Has the server in `folder` carry out an operator's command. If no server runs, carries it out on the folder's
    /// files.
    static Engine::Result<std::string> Operate(const std::filesystem::path& folder,
                                               const std::vector<std::string>& words);
    /// The address that the server in `folder` has, or had last.
    static std::optional<Online::WebAddress> LastAddress(const std::filesystem::path& folder);
    /// Succeeds when a server holds the folder and has finished starting. The failure's `code` is NotResponding when
    /// that server is suspended.
    static Engine::Result<> FindServing(const std::filesystem::path& folder);

    const Online::WebAddress& Address() const { return host.Address(); }
    /// A few lines for the operator: addresses and public keys.
    const std::string& Description() const { return description; }

private:
    using Command = std::packaged_task<Engine::Result<std::string>()>;

    RunningHost(std::unique_ptr<Engine::FolderLock> lock, HostSettings settings);

    Engine::Result<> StartServices(const std::filesystem::path& folder, Services services);
    Engine::Result<std::string> OperateOnCloudThread(const std::vector<std::string>& words);
    void RunCloud(const std::stop_token& stop);

    const std::unique_ptr<Engine::FolderLock> lock;
    Engine::SystemClock clock;
    Host host;
    std::string description;
    std::mutex commandsMutex;
    std::vector<Command> commands;
    // The members are destroyed in reverse order. The cloud's thread must end last, because a command that is still
    // running needs it.
    std::jthread cloudThread;
    std::jthread relayThread;
    std::jthread chatThread;
    std::unique_ptr<OperatorSocket> operatorSocket;
};

}  // namespace Server
