#pragma once

#include "content/screens/kit/kit.h"

namespace Content {

/// Builds the screen for a lost link, with its TimeoutHelper, unless an earlier scene has.
void BuildDisconnectScreen();

/// Small print beside the frame rate: the ping and the players, and the traffic and the time.
Ui::Node PingOverlay();
Ui::Node TrafficOverlay();

}  // namespace Content
