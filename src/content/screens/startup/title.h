/// The game's face, for the first scene, the loading screen and sign-in.
#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The key picture, filling its parent. Its figures stand at the right, and the left half is calm enough for text.
Ui::Node TitleBackdrop();
/// The emblem and the game's name; its height follows from its width.
Ui::Node Logo(float width = 560);
/// The version in small print. Anchor it.
Ui::Node VersionLabel();
/// A bar for a wait of unknown length.
Ui::Node LoopingBar(float width);

/// All of these together, as the first scene shows them.
Ui::Node TitlePage();

}  // namespace Content
