/*
 * Sets up a running task for the enemy tests, finds enemies and places in it, and measures how the
 * enemies behave. The enemy list and the scenery checks go through the current host's game, so
 * they keep working after the master has changed. The watch hooks into the Present phase of one
 * player's game and keeps a track for each enemy from frame to frame. It only collects faults
 * while the match runs; a test fails for them when it asks for the verdict at the end.
 */
#include "operation.h"

#include <gtest/gtest.h>

#include "content/maps/maps.h"
#include "engine/animation/animator.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/enemies/state_controller.h"
#include "game/match/soldier/player_behaviour.h"

namespace Testing {

using namespace Engine;

// The members are built in the order of the header, each from those before it. An index beyond the
// map's tasks throws from at() before any task is started.
Operation::Operation(int map, int siteIndex, const PlayerSetup& setup)
    : room(world, {.map = map}),
      master(room.Enter("wolf", setup)),
      hands(world, master),
      site(Content::Maps::PrepareMap(static_cast<Content::Maps::MapId>(map)).tasks.at(siteIndex)) {
    StartTask(world, master, siteIndex);
}

// The finger goes down before the frame and up after it, so a glance lasts exactly one frame. With
// frames of 1/30 s, 900 steps put 30 s between glances.
void Operation::Step() {
    constexpr int StepsBetweenGlances = 900;
    const bool glances = ++steps % StepsBetweenGlances == 0;
    if (glances) {
        master.FingerDown(0, {700, 450});
    }
    world.Step();
    if (glances) {
        master.FingerUp(0);
    }
}

EnemyRef Operation::First(EnemyType type) const {
    for (const EnemyRef& enemy : Enemies()) {
        if (enemy->Type() == type) {
            return enemy;
        }
    }
    throw std::runtime_error("the task has no enemy of that class");
}

void Operation::KeepOnly(const std::vector<EnemyRef>& kept) {
    // The list is a copy, so destroying enemies does not disturb the loop.
    for (const EnemyRef& enemy : Enemies()) {
        if (std::ranges::find(kept, enemy) == kept.end()) {
            host->Inside([&] { enemy->view->DestroyObject(); });
        }
    }
    world.Step();
}

bool Operation::IsClear(Vec3 from, Vec3 to) const {
    const App::Scope scope(host->GetApp());
    // The direction is not normalised, so the length is given separately and the ray ends at the
    // second point. Only scenery layers are asked for, so a soldier in between does not count.
    return !Physics::Raycast({from, to - from}, glm::distance(from, to), {Kestrum::Morvask2::SceneryLayers});
}

// Tries bearings ever further from straight ahead, on alternate sides: 0, 0, 3, -3, 6, -6 and so
// on up to 177 and -177 degrees. The first place that meets every condition wins, and if none does
// it throws.
Vec3 Operation::PlaceNear(const EnemyRef& enemy, float distance, bool inView) const {
    const App::Scope scope(host->GetApp());
    const Vec3 feet = PositionOf(enemy);
    for (int step = 0; step < 120; ++step) {
        const int turns = step / 2;
        const auto bearing = static_cast<float>((step % 2 == 0 ? 3 : -3) * turns);
        const Vec3 wanted = feet + Euler(0, bearing, 0) * enemy->GetEntity().Forward() * distance;
        // The mesh point may lie up to 15% of the distance from the wanted one, so 72 m allows
        // 10.8 m. A point on a part of the mesh that cannot be reached from the enemy is passed
        // over.
        const std::optional<Vec3> place = Navigation::NearestPoint(wanted, 0.15f * distance);
        if (!place || !Navigation::CurrentMesh()->AreConnected(feet, *place)) {
            continue;
        }
        const auto agrees = [&](Vec3 offset) { return IsClear(feet + offset, *place + offset) == inView; };
        // Three lines are tested: one at 0.9 m above the feet, and two at 1.6 m, shifted 0.8 m to
        // either side. All must be clear, or all blocked, so a half-covered place serves neither
        // wish.
        const Vec3 aside = glm::cross(Axis::Up, Normalized(*place - feet)) * 0.8f;
        if (agrees(Axis::Up * 0.9f) && agrees(Axis::Up * 1.6f + aside) && agrees(Axis::Up * 1.6f - aside)) {
            return *place;
        }
    }
    throw std::runtime_error("there is no such place near the enemy");
}

void Operation::Shield(Player& player) {
    // The soldier is looked up once, so the handler stays with the one that the player has at this
    // moment.
    const auto soldier = SoldierOf(player);
    player.GetApp().On(Phase::Present).Add(soldier, [soldier] {
        if (soldier->GetCurrentHP() < soldier->GetMaxHP()) {
            soldier->AddDeltaHP(soldier->GetMaxHP());
        }
    });
}

EnemyWatch::EnemyWatch(Player& player) {
    // The handler keeps a reference to the player, who must therefore outlast the watch.
    player.GetApp().On(Phase::Present).Add(this, [this, &player] { Look(player); });
}

void EnemyWatch::Look(Player& player) {
    constexpr float Headway = 1;           // m
    constexpr float StuckAfter = 4;        // s
    constexpr float SpinningAfter = 720;   // degrees
    constexpr float LongestHop = 0.3f;     // s in the air, as off the side of a stair
    constexpr float FrozenAfter = 15;      // s
    constexpr float KneelingWaist = 0.5f;  // m

    const float delta = Time::Delta();
    const std::vector<EnemyRef> enemies = EnemiesOf(player);
    for (const EnemyRef& enemy : enemies) {
        const Entity& body = enemy->GetEntity();
        const NavigationAgent& agent = *enemy->controller->nav;
        const std::string& state = StateOf(enemy);
        Track& track = tracks[enemy->view->Id()];

        const bool wantsToMove = agent.speed > 0 && !agent.HasArrived();
        // Both sums start again whenever the enemy gets more than 1 m from its anchor or has
        // nowhere to go. Four seconds of trying within that metre count as stuck, and two full
        // turns within it as spinning.
        if (!wantsToMove || glm::distance(track.anchor, body.Position()) > Headway) {
            track.anchor = body.Position();
            track.withoutHeadway = track.turned = 0;
        }
        track.withoutHeadway += delta;
        track.turned += Angle(std::exchange(track.forward, body.Forward()), body.Forward());
        // The exchange stores the new state and yields the old one, so the time starts at 0 in the
        // frame of a change.
        track.inState = std::exchange(track.state, state) == state ? track.inState + delta : 0;
        track.inAir = Navigation::NearestPoint(body.Position(), 0.4f) ? 0 : track.inAir + delta;
        const bool moves = glm::length(agent.Velocity()) > 0.3f;

        // At most one fault is noted per enemy and frame, the gravest first. An upward axis below
        // 0.999 means a tilt of more than about 2.6 degrees.
        if (!IsFinite(body.Position()) || !IsFinite(body.Rotation()) || body.Up().y < 0.999f) {
            Complain(enemy, "has lost its pose");
        } else if (!agent.IsOnMesh() || track.inAir > LongestHop) {
            Complain(enemy, "is off the mesh");
        } else if (track.withoutHeadway > StuckAfter) {
            Complain(enemy, "is stuck");
        } else if (track.turned > SpinningAfter) {
            Complain(enemy, "spins");
        } else if (state != "Idle" && !moves && track.inState > FrozenAfter && !wantsToMove && state != "Search") {
            // Standing still for long is accepted in "Idle" and "Search", and an enemy that still
            // wants to move is left to the check for being stuck.
            Complain(enemy, "is frozen");
        }

        const Animator& animator = *body.Get<Animator>();
        const auto at = [&](const char* bone) { return Flat(animator.FindBone(bone)->Position()); };
        const std::array feet{at("LeftFoot"), at("LeftToe"), at("RightFoot"), at("RightToe")};
        // In an enemy's first frame there are no earlier feet, so the present ones stand in and
        // nothing is added.
        const std::array before = std::exchange(track.feet, feet).value_or(feet);
        float least = Infinity;
        for (std::size_t bone = 0; bone < feet.size(); ++bone) {
            // In a walk one foot should rest on the ground, so the smallest movement is the slide.
            // If the four points move 0.05, 0.01, 0.06 and 0.07 m, 0.01 m is added.
            least = std::min(least, glm::distance(before[bone], feet[bone]));
        }
        metresSlid += least;
        metresGone += glm::length(agent.Velocity()) * delta;

        const auto overlaps = [&](const EnemyRef& other) {
            return other != enemy && glm::distance(PositionOf(other), body.Position()) < 0.4f;
        };
        // The sums run over enemies, not over the clock: three enemies watched for 10 s give 30.
        // Likewise two enemies inside each other both count.
        seconds += delta;
        secondsIn[state] += delta;
        if (const Ref<Entity> threat = enemy->controller->AimTarget(); threat && state == "Cover") {
            const Vec3 waist = body.Position() + Axis::Up * KneelingWaist;
            const Vec3 line = threat->Position() - waist;
            const QueryFilter blockers{.layers = enemy->controller->General().SightBlockers()};
            secondsSheltered += Physics::Raycast({waist, line}, glm::length(line), blockers) ? delta : 0;
        }
        secondsMoving += moves ? delta : 0;
        secondsInsideAnother += std::ranges::any_of(enemies, overlaps) ? delta : 0;
    }
}

void EnemyWatch::Complain(const EnemyRef& enemy, std::string_view fault) {
    const Vec3 at = PositionOf(enemy);
    // An entry that exists is left alone, so each fault of an enemy is reported once, with the
    // state and place where it first occurred.
    complaints.try_emplace(fmt::format("Enemy {} {}", enemy->view->Id(), fault),
                           fmt::format("in {} at {:.1f} {:.1f} {:.1f}", StateOf(enemy), at.x, at.y, at.z));
}

void EnemyWatch::ExpectNothingWrong() const {
    for (const auto& [fault, where] : complaints) {
        ADD_FAILURE() << fault << " " << where;
    }
}

}  // namespace Testing
