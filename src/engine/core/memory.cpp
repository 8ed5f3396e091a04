#include "engine/core/memory.h"

#include <malloc.h>

namespace Engine {

void LimitSpareMemory() {
#ifdef __GLIBC__
    constexpr int LargeBlock = 256 << 10;   // bytes
    constexpr int RoomAtTheTop = 16 << 20;  // bytes; as setting one limit fixes the other at next to nothing
    constexpr int MostHeaps = 4;            // fewer would have workers wait for each other while they build
    mallopt(M_MMAP_THRESHOLD, LargeBlock);
    mallopt(M_TRIM_THRESHOLD, RoomAtTheTop);
    mallopt(M_ARENA_MAX, MostHeaps);
#endif
}

void ReturnFreedMemory() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

}  // namespace Engine
