/// Everything that the source file of a behaviour usually needs. Headers include only what they use.
#pragma once

#include "engine/core/log.h"
#include "engine/core/math.h"
#include "engine/core/signal.h"
#include "engine/core/text.h"
#include "engine/scene/app.h"
#include "engine/scene/component.h"
#include "engine/scene/entity.h"
#include "engine/scene/template.h"
#include "engine/scene/tween.h"
#include "engine/scene/world.h"
