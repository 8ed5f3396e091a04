#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// A clan's badge (SquadBadgeUI) in a square with this side length.
Ui::Node ClanBadge(float side);

}  // namespace Content
