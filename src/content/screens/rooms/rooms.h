#pragma once

#include "content/screens/menu/menu_shell.h"

namespace Content {

/// The panel "Operation": the room browser and the room panel. Their components are on "Relay Client Manager".
void BuildRooms(const MenuShell& shell);

}  // namespace Content
