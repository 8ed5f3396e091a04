#pragma once

#include "engine/scene/component.h"
#include "game/framework/engine.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2::GameManagement {

/// Tells which mode a match scene plays.
class GameModeHelper final : public Component {
public:
    /// Empty outside a match.
    static Ref<GameModeHelper> Instance();

    GameValues::GameMode gameMode = GameValues::GameMode::Sandbox;
};

}  // namespace Kestrum::Morvask2::GameManagement
