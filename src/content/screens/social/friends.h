#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Content {

/// The panel "Friends" and the lobby's tab of invitations, with their buttons. It needs the menu's stages and lobby.
void BuildFriends(const MenuShell& shell);

}  // namespace Content
