#pragma once

namespace Engine {

/// From now on hands each large block back to the system as soon as it is freed. Otherwise the C library, once it has
/// seen a large block go, keeps room for the next. Call it first in a program that draws.
void ReturnLargeBlocks();

/// Hands the heap's free pages back to the system. It takes some milliseconds: call it after heavy building.
void ReturnFreedMemory();

}  // namespace Engine
