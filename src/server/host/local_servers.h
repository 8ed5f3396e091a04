#pragma once

#include <filesystem>
#include <memory>

#include "engine/core/result.h"
#include "online/transport/web_address.h"

namespace Server {

class RunningHost;
class Understudy;

/// The servers of a game that was given none. Keep it for as long as the game runs.
struct LocalServers {
    Online::WebAddress address;
    /// Empty when another process hosts.
    std::shared_ptr<RunningHost> host;
    /// When another process hosts: serves at the same address once that one has gone.
    std::shared_ptr<Understudy> understudy;
};

/// Hosts cloud, relay and chat on loopback, with their data in `folder`, or finds the process that already does.
Engine::Result<LocalServers> HostOrJoin(const std::filesystem::path& folder);

}  // namespace Server
