#pragma once

#include "content/screens/kit/node.h"

/// The short messages below the top right corner during a match. A scene has one of the two screens.
namespace Content {

/// Lists who has joined or left the room.
Ui::Node RoomNoticeScreen();
/// Lists kills, and who has joined or left the room.
Ui::Node KillFeedScreen();

}  // namespace Content
