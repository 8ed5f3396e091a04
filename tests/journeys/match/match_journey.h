#pragma once

#include <gtest/gtest.h>

#include "engine/ui/widgets/modal_window.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/enemies/enemy_calls.h"
#include "game/match/mode/match_controller.h"
#include "game/match/soldier/game_controller.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/services/loading/timeout_helper.h"
#include "online/replication/relay_service.h"
#include "rules/user_tree.h"
#include "server/host/host.h"
#include "support/playtest/match_room.h"
#include "support/playtest/menu_steps.h"
#include "support/playtest/observations.h"
#include "support/playtest/soldier_controls.h"
#include "support/playtest/veteran.h"

namespace Testing {

inline int EnemyCount(Player& player) {
    return static_cast<int>(player.FindAll<Kestrum::Morvask2::Enemy::EnemyBehaviour>().size());
}

enum class Link { Clean, Poor };

inline std::string NameOf(Link link) {
    return link == Link::Clean ? "CleanLink" : "PoorLink";
}

inline std::string LinkName(const testing::TestParamInfo<Link>& info) {
    return NameOf(info.param);
}

/// The poor link has 150 ms of delay each way and 5 % loss.
inline void Connect(Playtest& world, Link link) {
    if (link == Link::Poor) {
        world.network.SetConditions({.delay = 150ms, .loss = 0.05});
    }
}

/// Plays each journey on a perfect network, and again on a poor one.
class MatchJourney : public testing::TestWithParam<Link> {
protected:
    MatchJourney() { Connect(world, GetParam()); }

    static bool IsClean() { return GetParam() == Link::Clean; }

    /// The pictures are the same on both links, so only one draws them.
    static void Picture(Player& player, std::string_view name) {
        if (IsClean()) {
            player.Screenshot(name);
        }
    }

    /// Waits, and returns the seconds that it took.
    double SecondsUntil(const std::function<bool()>& condition, Engine::Duration limit = 40s,
                        std::source_location where = std::source_location::current()) {
        const Engine::Duration start = world.clock.Now();
        world.RunUntil(condition, limit, where);
        return Engine::ToSeconds(world.clock.Now() - start);
    }

    /// A number of the player's record on the server.
    int Stored(Player& player, const Path& route) { return StoredNumber(world, player, route); }

    /// Sends what the shooter's game sends for a deadly hit; aiming and firing have journeys of their own.
    void KillEnemies(Player& shooter, int count) {
        using Kestrum::Morvask2::Enemy::EnemyBehaviour;
        using Kestrum::Morvask2::GameManagement::GameController;
        const int left = EnemyCount(shooter) - count;
        shooter.Inside([&] {
            const std::vector<Engine::Ref<EnemyBehaviour>> enemies = shooter.FindAll<EnemyBehaviour>();
            for (int index = 0; index < count; ++index) {
                enemies[index]->view->Call(Kestrum::Morvask2::EnemyCalls::BulletHit, Online::Target::Master,
                                           std::uint8_t{0}, EnemyBehaviour::maxHP,
                                           GameController::Instance()->GetMyViewId(), false, std::uint8_t{0});
            }
        });
        world.RunUntil([&] { return EnemyCount(shooter) == left; });
    }

    /// Leaves the match, and waits for the main menu.
    void Leave(Player& player) {
        LeaveMatch(player);
        WaitForMenu(world, player);
        EXPECT_FALSE(player.Find<Kestrum::Networking::TimeoutHelper>(Engine::Inactive::Include)->window->IsOpen());
        world.RunUntil([&] { return Stored(player, Rules::UserTree::IsOnline) == Rules::InMenu; });
    }

    Playtest world;
};

}  // namespace Testing
