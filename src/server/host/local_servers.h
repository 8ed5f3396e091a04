#pragma once

#include <filesystem>
#include <memory>

#include "engine/core/result.h"
#include "online/transport/web_address.h"

namespace Server {

class RunningHost;
class StandbyHost;

/// The servers that a game uses if it was given no address. Keep this for as long as the game runs.
struct LocalServers {
    Online::WebAddress address;
    /// Empty when another process hosts.
    std::shared_ptr<RunningHost> host;
    /// When another process hosts: takes over at the same address once that process has ended.
    std::shared_ptr<StandbyHost> standby;
};

/// Hosts cloud, relay and chat on loopback, with their data in `folder`, or finds the process that already does.
Engine::Result<LocalServers> HostOrJoin(const std::filesystem::path& folder);

}  // namespace Server
