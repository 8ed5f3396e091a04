#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The four task panels, for the HUD of a soldier. They fill their parent, and show nothing until a task cycle runs.
Ui::Node TaskPanels();

}  // namespace Content
