/// The logo and the title picture, for the first scene, the loading screen, the sign-in, and the screen that a match
/// shows when it has lost its connection.
#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The emblem and the game's name; its height follows from its width.
Ui::Node Logo(float width);
/// The version in small print. The caller must Anchor it.
Ui::Node VersionLabel();
/// A bar for a wait of unknown length, as wide as the logo of TitleArt.
Ui::Node LoopingBar();

/// The key art with the logo, filling its parent. Its figures stand at the right.
Ui::Node TitleArt();
/// Places a bar or a column of text in the empty corner under the logo of TitleArt.
Ui::Node InTitleCorner(const Ui::Node& node);
/// Moves the card of a Dialog into the corner under the logo of TitleArt, and removes the dialog's dark cover.
Ui::Node BelowLogo(const Ui::Node& dialog);

/// The title picture with a bar and the version, as in the first scene.
Ui::Node TitlePage();

}  // namespace Content
