/// The interface toolkit in one include, for source files. Headers that only hold Refs include "engine/ui/forward.h".
#pragma once

#include "engine/ui/animator.h"
#include "engine/ui/canvas.h"
#include "engine/ui/element.h"
#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/modal_window.h"
#include "engine/ui/widgets/scroll_view.h"
#include "engine/ui/widgets/slider.h"
#include "engine/ui/widgets/text_input.h"
#include "engine/ui/widgets/toggle.h"
