#pragma once

namespace Engine {

/// Makes the C library return each large block to the system as soon as it is freed, and share a few heaps among all
/// threads. By default it keeps large blocks, and threads cannot reuse each other's freed memory. Call this first in a
/// program that draws.
void LimitSpareMemory();

/// Returns the heap's free pages to the system. It takes some milliseconds: call it after building much content.
void ReturnFreedMemory();

}  // namespace Engine
