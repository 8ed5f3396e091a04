#pragma once

#include "content/screens/kit/basics.h"

namespace Content {

/// A text field with `idle` at its end. During a search, the behaviour shows `cancel` instead, which is Hidden at
/// first.
Ui::Node SearchField(const Words& placeholder, const Ui::Node& idle, const Ui::Node& cancel);
/// The button that ends a search.
Ui::Node CancelSearchButton();

}  // namespace Content
