/// Everything that a screen is written with; docs/screens.md shows how. For source files only: a header that declares a
/// screen's parts needs just "content/screens/kit/node.h".
#pragma once

#include "content/screens/kit/basics.h"
#include "content/screens/kit/controls.h"
#include "content/screens/kit/displays.h"
#include "content/screens/kit/structures.h"
