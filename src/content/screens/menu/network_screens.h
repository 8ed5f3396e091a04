#pragma once

#include "content/screens/kit/kit.h"

namespace Content {

/// Builds the screen for a lost connection and its TimeoutHelper, unless an earlier scene has done so.
void BuildDisconnectScreen();

/// A line with the ping, the number of players, the traffic and the time. It is in the margin that all screens leave
/// free.
Ui::Node ConnectionLine();
/// A plate with the ping, the number of players, the traffic and the time.
Ui::Node ConnectionReadout();

}  // namespace Content
