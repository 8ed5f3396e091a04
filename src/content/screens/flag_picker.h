#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// A closed window over the whole screen: CountryFlagSelector.
Ui::Node FlagPicker();

}  // namespace Content
