/// How the HUD tells a player at a keyboard which key does what.
#pragma once

#include <initializer_list>
#include <string>

#include "content/screens/kit/basics.h"

namespace Content {

/// False where the player has a keyboard and a mouse.
bool UsesTouchControls();

/// One or several keys, by what stands on the player's own keyboard.
struct KeyNames {
    KeyNames(Key key);
    KeyNames(std::initializer_list<Key> keys);
    KeyNames(Engine::MouseButton button);

    std::string text;
};

/// Their names on a small plate. With touch controls it is hidden.
Ui::Node KeyCap(const KeyNames& keys);

/// What the keys do, in the lower right corner: a column for KeyLines.
Ui::Node KeyList(std::string name);
Ui::Node KeyLine(const KeyNames& keys, const Words& action);
/// Lets the key press a button of the HUD, and shows it on the button's lower right corner.
Ui::Node WithKey(const Ui::Node& button, Key key);
/// The same on the lower edge, for a button so small that the corner would hide its icon.
Ui::Node WithKeyBelow(const Ui::Node& button, Key key);

}  // namespace Content
