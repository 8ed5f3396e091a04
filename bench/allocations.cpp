#include "allocations.h"

#include <cstdlib>
#include <new>

namespace {
thread_local std::int64_t allocationCount = 0;
}

std::int64_t Bench::AllocationCount() {
    return allocationCount;
}

#if !__has_feature(address_sanitizer)
void* operator new(std::size_t size) {
    ++allocationCount;
    if (void* memory = std::malloc(size)) {
        return memory;
    }
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept {
    std::free(memory);
}

void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}
#endif
