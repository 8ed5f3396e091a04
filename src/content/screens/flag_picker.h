#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The window of a CountryFlagSelector. It covers the whole screen, and is closed at first.
Ui::Node FlagPicker();

}  // namespace Content
