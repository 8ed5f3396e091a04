#include "engine/core/parallel.h"

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

#include "engine/core/guard.h"

namespace Engine {

void ParallelFor(int count, const std::function<void(int)>& work) {
    std::atomic<int> next = 0;
    const auto drain = [&] {
        for (int index = next++; index < count; index = next++) {
            Guarded([&] { work(index); });
        }
    };

    const int threadCount = std::min(count, static_cast<int>(std::thread::hardware_concurrency()));
    std::vector<std::jthread> others;
    for (int started = 1; started < threadCount; ++started) {
        others.emplace_back(drain);
    }
    drain();
}

}  // namespace Engine
