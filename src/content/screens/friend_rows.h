/// The rows in which other players are listed.
#pragma once

#include "content/screens/kit/kit.h"

namespace Content {

/// FR_ListUser, FR_InviteListUser and FR_PlaySelectorListUser.
Template FriendRowTemplate();
Template InviteRowTemplate();
Template PlaySelectorRowTemplate();

}  // namespace Content
