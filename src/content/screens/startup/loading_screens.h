#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The canvas of LoadingSceneManager.
Ui::Node LoadingScreens();

}  // namespace Content
