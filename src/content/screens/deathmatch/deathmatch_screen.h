#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The canvas of TDM_UI, with the map's picture for as long as the teams are unknown. The scene gives it its waiting
/// camera.
Ui::Node DeathmatchScreen(const Ui::Picture& map);

}  // namespace Content
