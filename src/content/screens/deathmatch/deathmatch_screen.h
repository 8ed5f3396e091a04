#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The canvas of TDM_UI. The scene gives it its waiting camera.
Ui::Node DeathmatchScreen();

}  // namespace Content
