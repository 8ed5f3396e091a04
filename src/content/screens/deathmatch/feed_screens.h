#pragma once

#include "content/screens/kit/node.h"

/// The rows that come and go below a match's top right corner. A scene has one of the two screens.
namespace Content {

/// Who has joined or left the room.
Ui::Node RoomNoticeScreen();
/// Kills, with those notices among them.
Ui::Node KillFeedScreen();

}  // namespace Content
