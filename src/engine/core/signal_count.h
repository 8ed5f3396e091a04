#pragma once

namespace Engine {

/// The handlers that all the signals of this thread hold together. For finding leaks: no behaviour may depend on it.
int HeldHandlerCount();

}  // namespace Engine
