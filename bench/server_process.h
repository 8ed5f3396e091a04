#pragma once

#include <functional>
#include <string>

#include <sys/types.h>

namespace Bench {

/// A server in a process of its own, so that what it costs can be told from what its clients do. Start it while this
/// process has no other thread, as it forks.
class ServerProcess {
public:
    /// Calls `announce` with the server's address once it can be reached, and then serves until it is killed.
    using Serve = std::function<void(const std::function<void(const std::string& address)>& announce)>;

    explicit ServerProcess(const Serve& serve);
    ServerProcess(const ServerProcess&) = delete;
    ~ServerProcess();

    const std::string& Address() const { return address; }
    double Megabytes() const;
    double ProcessorSeconds() const;

private:
    pid_t process = 0;
    std::string address;
};

}  // namespace Bench
