#pragma once

#include <string>

#include "engine/core/result.h"
#include "engine/core/task.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Comms {

/// Asks the cloud for a token to sign in to the chat or, with a channel's name, to join that channel. The token works
/// once and for 90 seconds.
Task<Result<std::string>> RequestChatToken(std::string channel = {});

}  // namespace Kestrum::Comms
