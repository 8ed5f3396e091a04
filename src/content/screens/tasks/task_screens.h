#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The current task, for a soldier's HUD. This node and the next two show nothing before the countdown to the first
/// task.
Ui::Node TaskPanels();
/// The choice of the next task. It lies between the compass and the crosshair, so that the commander can go on
/// fighting. The HUD's other panels leave this place free.
Ui::Node TaskChoice();
/// Announces a new task, and the end of one.
Ui::Node TaskNotice();

}  // namespace Content
