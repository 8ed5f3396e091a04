#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// The background for a partly transparent picture of a product or a vehicle.
Ui::Node Showcase();

}  // namespace Content
