#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Content {

/// The chat, which outlasts the menu, and the lobby's ticker that opens it.
void BuildChat(const MenuShell& shell);

}  // namespace Content
