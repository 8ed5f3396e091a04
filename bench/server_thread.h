#pragma once

#include <ctime>
#include <functional>
#include <thread>

#include <pthread.h>
#include <sys/resource.h>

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
        timespec time{};
        clock_gettime(clock, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    }

private:
    std::jthread thread;
};

/// Each client of a benchmark has a socket of its own.
inline void AllowManySockets() {
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

}  // namespace Bench
