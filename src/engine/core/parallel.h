#pragma once

#include <functional>

namespace Engine {

/// Calls `work` for 0..count-1 on all cores and returns when every call has. For building content, not for frames.
void ParallelFor(int count, const std::function<void(int)>& work);

}  // namespace Engine
