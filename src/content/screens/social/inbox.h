#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Content {

/// The panel "Inbox", with its entry and marker in the lobby.
void BuildInbox(const MenuShell& shell);

}  // namespace Content
