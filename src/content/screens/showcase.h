#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// What shows round a picture of a product or a vehicle where that is clear.
Ui::Node Showcase();

}  // namespace Content
