#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Content {

/// The report window, which outlasts the menu, and the lobby's button for it.
void BuildReports(const MenuShell& shell);

}  // namespace Content
