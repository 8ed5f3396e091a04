#pragma once

#include <string>

#include "engine/core/result.h"
#include "engine/core/task.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Comms {

/// Asks the cloud for a token that signs the player in to the chat or, with the name of a channel, joins that one. It
/// is good for 90 seconds, and once.
Task<Result<std::string>> RequestChatToken(std::string channel = {});

}  // namespace Kestrum::Comms
