#pragma once

#include "content/screens/kit/node.h"
#include "game/base/framework/events.h"

namespace Content {

/// A line with the newest message. A tap opens the chat.
Ui::Node ChatTicker(Kestrum::ChatRequestFrom request);

}  // namespace Content
