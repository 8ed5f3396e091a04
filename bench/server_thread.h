#pragma once

#include <functional>
#include <thread>

#include <pthread.h>
#include <sys/resource.h>

#include "clocks.h"

namespace Bench {

/// Pumps a server on a thread of its own, whose processor time can be read.
class ServerThread {
public:
    explicit ServerThread(std::function<void()> pump)
        : thread([pump = std::move(pump)](const std::stop_token& stop) {
              while (!stop.stop_requested()) {
                  pump();
              }
          }) {}

    double ProcessorSeconds() {
        clockid_t clock{};
        pthread_getcpuclockid(thread.native_handle(), &clock);
        return SecondsOn(clock);
    }

private:
    std::jthread thread;
};

/// Raises the limit on open files, as each client of a benchmark has a socket of its own.
inline void AllowManySockets() {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

}  // namespace Bench
