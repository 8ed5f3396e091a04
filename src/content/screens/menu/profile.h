#pragma once

namespace Content {

struct MenuShell;

/// Adds the "Profile" panel, its manager and the window for a new name to the main menu.
void BuildProfile(const MenuShell& shell);

}  // namespace Content
