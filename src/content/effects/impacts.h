#pragma once

#include <vector>

#include "engine/scene/template.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {
struct BulletDecals;
}

namespace Content {

/// The effects of bullets on each surface. A template's name is also that of its object pool.
std::vector<Template> ImpactTemplates();
Kestrum::Morvask2::BulletDecals BuildBulletDecals();

}  // namespace Content
