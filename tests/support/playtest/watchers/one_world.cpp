/*
 * Compares what the games of a settled match show of the same things, and reports a player whose
 * game differs for too long from the one that decides. In each look every game is turned into
 * Sightings, readings under a name that must be the same in all games, with a mark on the game
 * that owns the thing or is master. Compare() then picks the deciding reading and holds the others
 * against it. Two times run from look to look in the memory: since when the deciding reading has
 * rested, and since when a viewer has differed from it.
 */
#include "support/playtest/watchers/one_world.h"

#include <cmath>

#include <fmt/format.h>

#include "engine/animation/animator.h"
#include "engine/render/sky.h"
#include "engine/ui/image.h"
#include "game/match/enemies/enemy_behaviour.h"
#include "game/match/operation/sandbox_task.h"
#include "game/match/operation/task_information.h"
#include "game/match/operation/task_panels.h"
#include "game/match/soldier/player_animation.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/match/world/world_manager.h"
#include "rules/room_keys.h"
#include "support/playtest/match_room.h"
#include "support/playtest/observations.h"
#include "support/playtest/playtest.h"
#include "support/playtest/watchers/settled_room.h"

namespace Testing {

using namespace Engine;
using Kestrum::Morvask2::Enemy::EnemyBehaviour;
using Kestrum::Morvask2::GameManagement::SandboxTask;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::Vehicle::SoldierSeat;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;
using Kestrum::Morvask2::World::WorldManager;
using Online::NetworkView;

namespace {

constexpr Duration Quiet = 2s;
/// A state that rests is repeated once a second, and a poor link may lose several repeats in a row.
constexpr Duration Repetition = 1s;
// Together with Quiet this gives 2 s + 3 * 1 s = 5 s of patience before the link's delay is added,
// and 10 s for the clock.
constexpr int MostRepeats = 3;
constexpr float Stillness = 0.1f;       ///< m
constexpr float SamePlace = 1;          ///< m
constexpr float HourInMetres = 10;      ///< Clocks are compared like places, and may be six minutes apart.
constexpr Duration ClockInterval = 5s;  ///< between two settings of the clock

const std::string Clock = "the clock";
const std::string TheTask = "the task";

struct Sighting {
    Reading reading;
    bool decides = false;
};
using Sightings = std::map<std::string, Sighting>;

// Only a soldier on foot gets a place. For a dead or seated one it stays at zero in every game, so
// that the state alone is compared; the vehicle's own place is compared as a separate thing.
Reading ReadSoldier(const PlayerBehaviour& soldier) {
    const std::string pose = fmt::format("in the pose \"{}\"", soldier.playerAnimation->anim->CurrentState());
    if (!soldier.IsAlive()) {
        return {.state = "dead, " + pose};
    }
    const SoldierSeat& seat = SoldierSeat::Of(soldier);
    if (const Ref<VehicleBehaviour> vehicle = seat.CurrentVehicleBehaviour()) {
        return {.state = fmt::format("in seat {} of vehicle {}, {}", seat.CurrentSeatNumber(), vehicle->Id(), pose)};
    }
    return {.state = "on foot, " + pose, .place = soldier.playerObject->Position()};
}

// The name returned first is what matches copies across games, so it may hold only what all games
// agree on, such as a network id or a user id. Roots of other kinds give nothing and are not
// compared.
std::optional<std::pair<std::string, Reading>> Read(const Entity& root) {
    if (const auto soldier = root.Get<PlayerBehaviour>()) {
        return std::pair("the soldier " + soldier->userId, ReadSoldier(*soldier));
    }
    if (const auto enemy = root.Get<EnemyBehaviour>()) {
        return std::pair(fmt::format("enemy {}", enemy->view->Id()),
                         Reading{.state = enemy->IsAlive() ? "alive" : "dead", .place = root.Position()});
    }
    if (const auto vehicle = root.Get<VehicleBehaviour>()) {
        return std::pair(fmt::format("{} {}", root.Name(), vehicle->Id()),
                         Reading{.state = vehicle->IsExploded() ? "exploded" : "whole", .place = root.Position()});
    }
    if (const auto task = root.Get<SandboxTask>()) {
        return std::pair(TheTask, Reading{.state = task->Location() ? task->Location()->GetEntity().Path() : ""});
    }
    return std::nullopt;
}

/// The task's progress, as the player reads it.
std::string ProgressIn(Player& player) {
    const Ref<PlayerBehaviour> soldier = SoldierOf(player);
    const auto panel = soldier ? soldier->GetEntity().GetInChildren<Kestrum::Morvask2::TaskFullStateUI>() : nullptr;
    // Rounded to whole percents, because states are compared as text: fills of 0.421 and 0.424
    // both read "42 %". Without a soldier or a panel the text is empty.
    return panel ? fmt::format("{:.0f} %", 100 * panel->m_taskProgress->Fill()) : "";
}

// Kills are listed in the order of relay.Players(), and the text is compared as a whole, so
// another order would count as another score.
std::string ScoreIn(const Online::RelayService& relay) {
    std::string score =
        fmt::format("{} : {}", relay.CurrentRoom()->properties.GetOr<int>(Rules::RoomKeys::TEAM1_SCORE, 0),
                    relay.CurrentRoom()->properties.GetOr<int>(Rules::RoomKeys::TEAM2_SCORE, 0));
    for (const Online::PlayerRef& member : relay.Players()) {
        score += fmt::format(", {} {}", member->nickname,
                             member->properties.GetOr<int>(Rules::RoomKeys::PLAYER_KILL_COUNT, 0));
    }
    return score;
}

Sightings SightingsOf(Player& player) {
    Sightings sightings;
    for (const Entity& root : player.GetApp().GetWorld().Roots()) {
        const Ref<NetworkView> view = root.Get<NetworkView>();
        if (!view || view->Id() == 0) {
            continue;
        }
        if (auto read = Read(root)) {
            sightings[std::move(read->first)] = {std::move(read->second), view->IsMine()};
        }
    }
    const Online::RelayService& relay = RelayOf(player);
    // The progress is read only where the task itself was found, and the master decides on it,
    // whoever owns the task's view.
    if (sightings.contains(TheTask)) {
        sightings["the task's progress"] = {{.state = ProgressIn(player)}, relay.IsMaster()};
    }
    sightings["the score"] = {{.state = ScoreIn(relay)}, relay.IsMaster()};
    return sightings;
}

std::optional<float> HourIn(Player& player) {
    // Instance() is not told which game is meant, so it has to be called inside the player's own.
    return player.Inside([]() -> std::optional<float> {
        const Ref<WorldManager> world = WorldManager::Instance();
        return world && world->sky ? std::optional(world->sky->Hour()) : std::nullopt;
    });
}

/// Clocks never rest, so what is compared is how far each one is from the master's.
void ReadClocks(const std::vector<Player*>& members, std::vector<Sightings>& sightings) {
    // Without a master, or without a sky in the master's game, no clock is entered for anyone and
    // the clock is left out of this look.
    const auto master = std::ranges::find_if(members, [](Player* member) { return RelayOf(*member).IsMaster(); });
    const std::optional<float> masterHour = master == members.end() ? std::nullopt : HourIn(**master);
    for (std::size_t index = 0; masterHour && index < members.size(); ++index) {
        if (const std::optional<float> hour = HourIn(*members[index])) {
            // The remainder takes the short way round midnight: 0.02 h against the master's 23.98
            // h is -23.96 h, which becomes 0.04 h ahead, or 0.4 m, and still agrees.
            const float ahead = std::remainder(*hour - *masterHour, 24.0f);
            // The master is always 0 ahead of itself, so the deciding reading of the clock rests
            // although the hour moves on. The index must be the member's own, as sightings run
            // parallel to members.
            sightings[index][Clock] = {{.place = {ahead * HourInMetres, 0, 0}}, members[index] == *master};
        }
    }
}

std::string Describe(const Reading& reading) {
    return fmt::format("{} at ({:.1f}, {:.1f}, {:.1f})", reading.state, reading.place.x, reading.place.y,
                       reading.place.z);
}

// States must match to the letter; only places have a tolerance.
bool Agree(const Reading& first, const Reading& second, float distance) {
    return first.state == second.state && glm::distance(first.place, second.place) <= distance;
}

}  // namespace

void OneWorld::Look() {
    // Only what is seen in this look is carried over. When a room is not settled for one look, its
    // times are forgotten and start again.
    Memory present;
    for (const SettledRoom& room : SettledRooms(world)) {
        if (room.members.size() > 1) {
            Compare(room, present);
        }
    }
    memory = std::move(present);
}

void OneWorld::Compare(const SettledRoom& room, Memory& present) {
    const Duration now = world.clock.Now();
    const Duration limit = Quiet + MostRepeats * Repetition + world.network.LongestWay();
    std::string place = room.name;
    std::vector<Sightings> sightings;
    std::set<std::string> things;
    for (Player* member : room.members) {
        // The members are part of the key, so that all times start anew when somebody comes or
        // goes and the games have to catch up.
        place += " " + member->Name();
        sightings.push_back(SightingsOf(*member));
    }
    ReadClocks(room.members, sightings);
    for (const Sightings& game : sightings) {
        for (const auto& [thing, sighting] : game) {
            things.insert(thing);
        }
    }
    for (const std::string& thing : things) {
        // If no game decides on a thing, it is gone from the one that did. (Another watcher reports things without an
        // owner.)
        Reading decided{.state = "gone"};
        for (const Sightings& game : sightings) {
            if (const auto found = game.find(thing); found != game.end() && found->second.decides) {
                decided = found->second.reading;
            }
        }
        const Key key(place, thing);
        const auto before = memory.rests.find(key);
        // The comparison is with the reading at which the rest began, not with the last look, so
        // slow drift is noticed too: at 0.04 m a look, the third look is 0.12 m away and starts a
        // new rest.
        const bool isSame = before != memory.rests.end() && Agree(before->second.reading, decided, Stillness);
        const Rest& rest = present.rests[key] = isSame ? before->second : Rest{decided, now};
        const Duration patience = limit + (thing == Clock ? ClockInterval : 0s);
        for (std::size_t index = 0; index < sightings.size(); ++index) {
            Player* viewer = room.members[index];
            const auto found = sightings[index].find(thing);
            // A thing missing here agrees with one that is gone for the decider, since both
            // readings have the same state and a place of zero.
            const Reading seen = found == sightings[index].end() ? Reading{.state = "gone"} : found->second.reading;
            if (Agree(seen, decided, SamePlace)) {
                continue;
            }
            const auto since = memory.differsSince.find({key, viewer});
            const Duration start = since == memory.differsSince.end() ? now : since->second;
            // Written only while the readings differ, so a single look in agreement ends the
            // spell.
            present.differsSince[{key, viewer}] = start;
            // The later of the two times counts. With a patience of 5 s, a thing that differs
            // since 8 s but rests only since 10 s is reported from 15 s on.
            if (now - std::max(start, rest.since) >= patience) {
                Report("One world", *viewer,
                       fmt::format("{} is {} here and {} for who decides", thing, Describe(seen), Describe(decided)));
            }
        }
    }
}

}  // namespace Testing
