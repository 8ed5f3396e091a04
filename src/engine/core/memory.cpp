#include "engine/core/memory.h"

#include <malloc.h>

namespace Engine {

void LimitSpareMemory() {
#ifdef __GLIBC__
    constexpr int LargeBlock = 256 << 10;   // bytes
    constexpr int RoomAtTheTop = 16 << 20;  // free bytes that the heap keeps at its end; by default only 128 KiB
    constexpr int MostHeaps = 4;            // with fewer, threads that build content would wait for each other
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
