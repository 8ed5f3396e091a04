#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Content {

/// Builds the window for reports, which lasts longer than the menu, and its button in the lobby.
void BuildReports(const MenuShell& shell);

}  // namespace Content
