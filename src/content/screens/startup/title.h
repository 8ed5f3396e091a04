/// The game's face, for the first scene, the loading screen and sign-in.
#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The emblem and the game's name; its height follows from its width.
Ui::Node Logo(float width);
/// The version in small print. Anchor it.
Ui::Node VersionLabel();
/// A bar for a wait of unknown length, as wide as the logo of TitleArt.
Ui::Node LoopingBar();

/// The key picture with the logo, filling its parent. Its figures stand at the right.
Ui::Node TitleArt();
/// Puts a bar or a column of words in the calm corner under that logo.
Ui::Node InTitleCorner(const Ui::Node& node);
/// Moves a Dialog's card there, and lifts its shade.
Ui::Node BelowLogo(const Ui::Node& dialog);

/// The art, a bar and the version, as the first scene shows them.
Ui::Node TitlePage();

}  // namespace Content
