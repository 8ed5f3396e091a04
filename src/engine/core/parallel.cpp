/*
 * Spreads the calls over threads that each claim the next index from a shared counter, so a slow
 * call holds up only its own thread, and the caller works along with them.
 */
#include "engine/core/parallel.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <thread>
#include <vector>

namespace Engine {

void ParallelFor(int count, const std::function<void(int)>& work) {
    std::atomic<int> next = 0;
    std::atomic<bool> failed = false;
    std::exception_ptr firstFault;
    const auto drain = [&] {
        try {
            for (int index = next++; index < count && !failed; index = next++) {
                work(index);
            }
        } catch (...) {
            // Only the first thread to flip the flag stores its exception, so `firstFault` needs
            // no lock.
            if (!failed.exchange(true)) {
                firstFault = std::current_exception();
            }
        }
    };

    const int threadCount = std::min(count, static_cast<int>(std::thread::hardware_concurrency()));
    std::vector<std::jthread> others;
    for (int started = 1; started < threadCount; ++started) {
        others.emplace_back(drain);
    }
    drain();
    // Joins the threads; until then one may still write `firstFault`.
    others.clear();
    if (firstFault) {
        std::rethrow_exception(firstFault);
    }
}

}  // namespace Engine
