#pragma once

namespace Engine {

/// From now on hands each large block back to the system as soon as it is freed, and has threads share a few heaps.
/// Otherwise the C library, once it has seen a large block go, keeps room for the next, and what one thread has freed
/// serves no other. Call it first in a program that draws.
void LimitSpareMemory();

/// Hands the heap's free pages back to the system. It takes some milliseconds: call it after heavy building.
void ReturnFreedMemory();

}  // namespace Engine
