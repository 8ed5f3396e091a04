#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Options {

/// Keeps the Terrain on its entity at the detail of the present quality level.
class TerrainQualityManager final : public Component {
public:
    void OnCreate() override;

private:
    void UpdateQuality();
};

}  // namespace Kestrum::Morvask2::Options
