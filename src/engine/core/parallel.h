#pragma once

#include <functional>

namespace Engine {

/// Calls `work` for 0..count-1 on all cores and returns when every call has. For building content, not for frames.
/// After a fault no further call begins, and the caller gets the first one.
void ParallelFor(int count, const std::function<void(int)>& work);

}  // namespace Engine
