#pragma once

#include <vector>

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {
struct BulletDecals;
}

namespace Content {

/// Every kind of bullet impact, each named as its pool is.
std::vector<Template> ImpactTemplates();
Kestrum::Morvask2::BulletDecals BuildBulletDecals();

}  // namespace Content
