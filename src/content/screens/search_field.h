#pragma once

#include "content/screens/kit/basics.h"

namespace Content {

/// A text field that ends in a sign: `idle`, or during a search `cancel`, which starts out Hidden.
Ui::Node SearchField(const Words& placeholder, const Ui::Node& idle, const Ui::Node& cancel);
/// The button that ends a search.
Ui::Node CancelSearchButton();

}  // namespace Content
