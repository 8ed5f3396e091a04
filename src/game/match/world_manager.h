#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "game/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {

/// The world of a match, on the entity tagged "WorldManager".
class WorldManager final : public Component {
public:
    std::vector<Ref<Entity>> worldBounds;  ///< The four corners of the operation area.
};

}  // namespace Kestrum::Morvask2::GameManagement
