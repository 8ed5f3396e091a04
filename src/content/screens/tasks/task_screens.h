#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The present task, for the HUD of a soldier. Like the others it fills its parent, and shows nothing until a task
/// cycle runs.
Ui::Node TaskPanels();
/// The choice of the next task. It lies between the compass and the crosshair, so that the commander can go on
/// fighting, and the HUD's other panels leave that place to it.
Ui::Node TaskChoice();
/// Tells of a new task, and of one that is done.
Ui::Node TaskNotice();

}  // namespace Content
