#pragma once

#include "content/screens/kit/node.h"

namespace Content {

/// A clan's badge in a square of that side: SquadBadgeUI.
Ui::Node ClanBadge(float side);

}  // namespace Content
