#pragma once

#include "content/screens/kit/kit.h"

namespace Content {

/// Builds the screen for a lost link, with its TimeoutHelper, unless an earlier scene has.
void BuildDisconnectScreen();

/// A plate with the ping and the players, and the traffic and the time. Further children go at its right.
Ui::Node ConnectionReadout();

}  // namespace Content
