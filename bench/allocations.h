#pragma once

#include <cstdint>

namespace Bench {

/// How often this thread has called operator new. Always 0 under the sanitizers, which bring their own.
std::int64_t AllocationCount();

}  // namespace Bench
