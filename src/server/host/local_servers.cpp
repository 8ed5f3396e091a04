#include "server/host/local_servers.h"

#include <condition_variable>

#include "server/host/running_host.h"

namespace Server {
namespace {

/// How long another copy of the game, which holds the folder, gets to finish starting or stopping.
constexpr std::chrono::seconds Patience{20};
constexpr std::chrono::milliseconds RetryDelay{50};
constexpr std::chrono::milliseconds TakeOverDelay{500};

Engine::Result<std::unique_ptr<RunningHost>> StartOnLoopback(const std::filesystem::path& folder) {
    // Use the port of the last run if it is free, so that other games that were connected find the server again.
    const std::optional<Online::WebAddress> last = RunningHost::LastAddress(folder);
    HostSettings settings{
        .cloud = {.folder = folder}, .cloudPort = last ? last->port : std::uint16_t{0}, .relayPort = 0, .chatPort = 0};
    auto started = RunningHost::Start(settings);
    if (!started && last && started.Failure().code != RunningHost::FolderInUse) {
        settings.cloudPort = 0;
        return RunningHost::Start(settings);
    }
    return started;
}

}  // namespace

/// Waits until the folder is free, and then hosts the servers itself. Players keep their accounts, but rooms end with
/// the old relay.
class StandbyHost {
public:
    explicit StandbyHost(const std::filesystem::path& folder)
        : thread([this, folder](const std::stop_token& stop) { WaitForFolder(folder, stop); }) {}

private:
    void WaitForFolder(const std::filesystem::path& folder, const std::stop_token& stop) {
        std::mutex mutex;
        std::unique_lock lock(mutex);
        std::condition_variable_any pause;
        while (!host && !pause.wait_for(lock, stop, TakeOverDelay, [&] { return stop.stop_requested(); })) {
            if (auto started = StartOnLoopback(folder)) {
                host = std::move(*started);
            }
        }
    }

    std::unique_ptr<RunningHost> host;
    std::jthread thread;  ///< Last, so that it ends before the host does.
};

Engine::Result<LocalServers> HostOrJoin(const std::filesystem::path& folder) {
    const auto deadline = std::chrono::steady_clock::now() + Patience;
    while (true) {
        auto started = StartOnLoopback(folder);
        if (started) {
            return LocalServers{(*started)->Address(), std::move(*started)};
        }
        if (started.Failure().code != RunningHost::FolderInUse || std::chrono::steady_clock::now() > deadline) {
            return started.Failure();
        }
        const Engine::Result<> serving = RunningHost::FindServing(folder);
        if (!serving && serving.Failure().code == RunningHost::NotResponding) {
            return serving.Failure();
        }
        if (serving) {
            if (const std::optional<Online::WebAddress> address = RunningHost::LastAddress(folder)) {
                return LocalServers{*address, nullptr, std::make_shared<StandbyHost>(folder)};
            }
        }
        std::this_thread::sleep_for(RetryDelay);
    }
}

}  // namespace Server
