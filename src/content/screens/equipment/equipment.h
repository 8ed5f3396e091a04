#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Content {

/// The "Equipment" panel, over the lobby's soldier, and its entry in the lobby.
void BuildEquipment(const MenuShell& shell);

}  // namespace Content
