#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The present task and the choice of the next, for the HUD of a soldier. They fill their parent, and show nothing
/// until a task cycle runs.
Ui::Node TaskPanels();
/// Tells of a new task, and of one that is done.
Ui::Node TaskNotice();

}  // namespace Content
