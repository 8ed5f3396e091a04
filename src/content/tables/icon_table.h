/*
 * Declares the function that builds the interface's table of icons.
 */
#pragma once

#include "game/base/ui/dynamic_icons.h"

namespace Content {

Kestrum::Morvask2::DynamicIcons BuildDynamicIcons();

}  // namespace Content
