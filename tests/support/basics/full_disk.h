#pragma once

#include <csignal>

#include <sys/resource.h>

namespace Testing {

/// No file of this process may be written to while it lives.
class FullDisk {
public:
    FullDisk() {
        getrlimit(RLIMIT_FSIZE, &earlierLimit);
        const rlimit nothing{.rlim_cur = 0, .rlim_max = earlierLimit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &nothing);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &earlierLimit);
        std::signal(SIGXFSZ, earlierHandler);
    }

private:
    rlimit earlierLimit{};
    const sighandler_t earlierHandler = std::signal(SIGXFSZ, SIG_IGN);
};

}  // namespace Testing
