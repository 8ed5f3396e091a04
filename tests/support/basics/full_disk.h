#pragma once

#include <csignal>

#include <sys/resource.h>

namespace Testing {

/// While it lives, this process cannot write to any file.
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
