#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The canvas of TDM_UI, with the map's picture until the teams are known. The scene must set its waiting camera.
Ui::Node DeathmatchScreen(const Ui::Picture& map);

}  // namespace Content
