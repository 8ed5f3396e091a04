/// The rows for other players.
#pragma once

#include "content/screens/kit/kit.h"

namespace Content {

/// The rows for FR_ListUser, FR_InviteListUser and FR_PlaySelectorListUser.
Template FriendRowTemplate();
Template InviteRowTemplate();
Template PlaySelectorRowTemplate();

}  // namespace Content
