#pragma once

#include "game/ui/dynamic_icons.h"

namespace Content {

Kestrum::Morvask2::DynamicIcons BuildDynamicIcons();

}  // namespace Content
