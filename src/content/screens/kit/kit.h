/// Everything for writing a screen; docs/screens.md shows how. Include it in source files only. A header that declares
/// parts of a screen needs just "content/screens/kit/node.h".
#pragma once

#include "content/screens/kit/basics.h"
#include "content/screens/kit/controls.h"
#include "content/screens/kit/displays.h"
#include "content/screens/kit/structures.h"
