/// Shows players at a keyboard which keys they can use.
#pragma once

#include <initializer_list>
#include <string>

#include "content/screens/kit/basics.h"

namespace Content {

/// Returns false if the player has a keyboard and a mouse.
bool UsesTouchControls();

/// One or several keys, with the names that are on the player's own keyboard.
struct KeyNames {
    KeyNames(Key key);
    KeyNames(std::initializer_list<Key> keys);
    KeyNames(Engine::MouseButton button);

    std::string text;
};

/// A small plate with the names of keys. It is hidden if the player uses touch controls.
Ui::Node KeyCap(const KeyNames& keys);

/// A list of keys and their actions in the lower right corner. Fill it with KeyLines.
Ui::Node KeyList(std::string name);
Ui::Node KeyLine(const KeyNames& keys, const Words& action);
/// Lets the key press a button of the HUD, and shows it on the button's lower right corner.
Ui::Node WithKey(const Ui::Node& button, Key key);
/// Like WithKey, but shows the key at the lower edge, for a small button whose icon would otherwise be covered.
Ui::Node WithKeyBelow(const Ui::Node& button, Key key);

}  // namespace Content
