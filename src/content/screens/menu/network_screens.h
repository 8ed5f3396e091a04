#pragma once

#include "content/screens/kit/kit.h"

namespace Content {

/// Builds the screen for a lost link, with its TimeoutHelper, unless an earlier scene has.
void BuildDisconnectScreen();

/// The ping and the players, the traffic and the time in one line. It lies below the margin that every screen leaves
/// free, and so covers nothing.
Ui::Node ConnectionLine();
/// A plate with the ping and the players, and the traffic and the time.
Ui::Node ConnectionReadout();

}  // namespace Content
