#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "game/base/framework/singleton.h"
#include "rules/game_values.h"

namespace Tollvane::Markers {
struct MarkerMapProfile;
}

namespace Kestrum::Morvask2::GameManagement {

/// One side of a mode.
struct GameTeam {
    enum class Squad { Squad1, Squad2, Squad3, Squad4 };

    std::uint8_t TeamCode = 0;    ///< 1 or 2, as in a player's team property.
    Squad squad = Squad::Squad1;  ///< Selects its names and its icon.

    /// Localised.
    std::string GetTeamName() const;
    std::string GetTeamShortName() const;
};

struct GameModeProfile {
    int tdm_KillGoal = 0;  ///< The score of one side that ends a team deathmatch.
    std::vector<GameTeam> Teams;

    /// A team of code 0 if there is no such team.
    GameTeam GetTeam(std::uint8_t teamCode) const;
};

struct GameMapProfile {
    std::shared_ptr<const Tollvane::Markers::MarkerMapProfile> minimapProfile;
};

/// Which mode a match scene plays, and on what map. It is on the entity named "GameModeHelper".
class GameModeHelper final : public Component {
public:
    /// Empty in a scene without one.
    static Ref<GameModeHelper> Instance() { return SceneInstance<GameModeHelper>(); }

    GameValues::GameMode gameMode = GameValues::GameMode::Sandbox;
    GameMapProfile MapProfile;
    GameManagement::GameModeProfile GameModeProfile;
};

}  // namespace Kestrum::Morvask2::GameManagement
