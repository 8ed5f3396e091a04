#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Content {

/// The panel "Store", with its entry in the lobby, and the game's own advert.
void BuildStore(const MenuShell& shell);

}  // namespace Content
