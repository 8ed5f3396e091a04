#pragma once

#include <functional>

namespace Engine {

/// Calls `work` for 0..count-1 on all cores, and returns when all calls have ended. Use it to build content, not within
/// a frame.
/// After an exception no further call begins, and the caller gets the first exception.
void ParallelFor(int count, const std::function<void(int)>& work);

}  // namespace Engine
