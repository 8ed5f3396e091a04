#pragma once

namespace Engine {

/// Hands the heap's free pages back to the system. It takes some milliseconds: call it after heavy building.
void ReturnFreedMemory();

}  // namespace Engine
