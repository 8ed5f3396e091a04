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

struct GameTeam {
    enum class Squad { Squad1, Squad2, Squad3, Squad4 };

    std::uint8_t TeamCode = 0;    ///< 1 or 2, as in a player's team property.
    Squad squad = Squad::Squad1;  ///< Selects the team's names and its icon.

    /// Localised.
    std::string GetTeamName() const;
    std::string GetTeamShortName() const;
};

struct GameModeProfile {
    int tdm_KillGoal = 0;  ///< The team score that ends a team deathmatch.
    std::vector<GameTeam> Teams;

    /// Returns a team with code 0 if the mode has none with this code.
    GameTeam GetTeam(std::uint8_t teamCode) const;
};

struct GameMapProfile {
    std::shared_ptr<const Tollvane::Markers::MarkerMapProfile> minimapProfile;
};

/// Which mode a match scene plays, and on what map. It is on the entity named "GameModeHelper".
class GameModeHelper final : public Component {
public:
    /// The scene's instance, or empty.
    static Ref<GameModeHelper> Instance() { return SceneInstance<GameModeHelper>(); }

    GameValues::GameMode gameMode = GameValues::GameMode::Sandbox;
    GameMapProfile MapProfile;
    GameManagement::GameModeProfile GameModeProfile;
};

}  // namespace Kestrum::Morvask2::GameManagement
