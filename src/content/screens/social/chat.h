#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Content {

/// Builds the chat, which lasts longer than the menu, and the line in the lobby that opens it.
void BuildChat(const MenuShell& shell);

}  // namespace Content
