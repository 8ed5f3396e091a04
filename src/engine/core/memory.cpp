#include "engine/core/memory.h"

#include <malloc.h>

namespace Engine {

void ReturnLargeBlocks() {
#ifdef __GLIBC__
    constexpr int LargeBlock = 1 << 20;     // bytes
    constexpr int RoomAtTheTop = 64 << 20;  // bytes; as setting one limit fixes the other at next to nothing
    mallopt(M_MMAP_THRESHOLD, LargeBlock);
    mallopt(M_TRIM_THRESHOLD, RoomAtTheTop);
#endif
}

void ReturnFreedMemory() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

}  // namespace Engine
