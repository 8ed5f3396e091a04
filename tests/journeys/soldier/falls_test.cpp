/// Tests where the dead lie.
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "engine/scene/scene.h"
#include "game/match/combat/shot_layers.h"
#include "game/match/enemies/enemy_calls.h"
#include "support/playtest/range.h"
#include "training_ground.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::GroundLayers;
namespace EnemyCalls = Kestrum::Morvask2::EnemyCalls;
namespace GameLayers = Kestrum::Morvask2::GameLayers;

/// A tight place to die in, with its scenery about the origin.
struct Place {
    const char* name;
    float east = 0;    ///< m, on the range
    float yaw = 0;     ///< degrees: where the victim looks
    float height = 0;  ///< m: what he stands on
    std::vector<Obstacle> scenery;

    Vec3 Foot() const { return Range::At(east, 0) + Axis::Up * height; }
};

// All eight boxes stand on the ground and each is 0.18 m taller than the last, so no gap opens
// under a step. The parameter is where the middle of the first box lies. With -1.2 the fifth box
// is at -1.2 + 0.3 * 4 = 0 and is 0.18 * 5 = 0.9 m tall, just the height at which the victim of
// "stairs down" stands.
std::vector<Obstacle> Stairs(float lowestStep) {
    std::vector<Obstacle> stairs;
    for (int step = 0; step < 8; ++step) {
        const auto number = static_cast<float>(step);
        stairs.push_back({{0, 0, lowestStep + 0.3f * number}, {2, 0.18f * (number + 1), 0.3f}});
    }
    return stairs;
}

class Falls : public testing::Test {
protected:
    static std::vector<Obstacle> AllScenery(const std::vector<Place>& places) {
        std::vector<Obstacle> all;
        for (const Place& place : places) {
            // Taken by value: the copy moves to its spot on the range while the place keeps its
            // scenery about the origin.
            for (Obstacle obstacle : place.scenery) {
                obstacle.foot.x += place.east;
                all.push_back(obstacle);
            }
        }
        return all;
    }

    /// Checks that no limb is in anything solid, behind a wall or far above the ground.
    static void ExpectLiesFree(Player& player, const Entity& figure, const Place& place) {
        SCOPED_TRACE(fmt::format("{} in {}'s game", place.name, player.Name()));
        const App::Scope scope(player.GetApp());
        const Vec3 chest = place.Foot() + Axis::Up;
        for (const char* name : {"Hips", "Head", "LeftForeArm", "LeftHand", "RightForeArm", "RightHand", "LeftLeg",
                                 "LeftFoot", "RightLeg", "RightFoot"}) {
            // The probe sits 0.12 m above the joint, since a limb at rest on the ground would
            // otherwise count as stuck in it.
            const Vec3 limb = figure.FindDescendant(name)->Position() + Axis::Up * 0.12f;
            EXPECT_FALSE(Physics::IsOccupied({limb, limb, 0.03f}, {GroundLayers})) << name;
            // A limb that went right through a thin wall is in free air again and passes the check
            // above. The line from the chest finds the wall between.
            EXPECT_FALSE(Physics::Raycast({chest, limb - chest}, glm::distance(chest, limb), {GroundLayers})) << name;
            // Counted from the raised probe, so the joint itself may be at most 0.58 m above
            // something solid.
            EXPECT_TRUE(Physics::Raycast({limb, -Axis::Up}, 0.7f, {GroundLayers})) << name;
        }
    }

    // Members are set up in the order of their declaration: the range is built from this list, and
    // the references below point into the range.
    const std::vector<Place> places{
        {"wall", -24, 10, 0, {{{0, 0, 0.45f}, {5, 2.5f, 0.2f}}}},
        {"passage", -16, 90, 0, {{{0.7f, 0, 0}, {0.2f, 2.5f, 5}}, {{-0.7f, 0, 0}, {0.2f, 2.5f, 5}}}},
        {"corner", -8, 45, 0, {{{0.45f, 0, 0}, {0.2f, 2.5f, 5}}, {{0, 0, 0.45f}, {5, 2.5f, 0.2f}}}},
        {"stairs up", 0, 0, 0, Stairs(0.45f)},
        {"stairs down", 8, 180, 0.9f, Stairs(-1.2f)},
        {"window sill",
         16,
         0,
         1,
         {{{0, 0, 0}, {1.2f, 1, 0.4f}}, {{1.6f, 0, 0}, {2, 2.5f, 0.4f}}, {{-1.6f, 0, 0}, {2, 2.5f, 0.4f}}}},
        {"vehicle", 24, 90, 0, {{{1.6f, 0.3f, 0}, {2.4f, 1.6f, 5}, GameLayers::VEHICLE}}},
    };
    Range range{AllScenery(places)};
    Playtest& world = range.world;
    Player& wolf = range.master;
    Player& hawk = range.Enter("hawk", Range::At(0, -50));
};

TEST_F(Falls, SoldiersLieOnThisSideOfWalls) {
    SoldierControls hands(world, wolf);
    for (const Place& place : places) {
        hands.PlaceAt(place.Foot());
        hands.AimAt(place.Foot() + Euler(0, place.yaw, 0) * Vec3(0, 1.5f, 9));
        world.RunFor(300ms);
        wolf.Inside([&] { hands.Soldier().DecreaseHP(PlayerBehaviour::MaxHP); });
        world.RunFor(2s + world.network.LongestWay());
        for (Player* player : {&wolf, &hawk}) {
            ExpectLiesFree(*player, *SoldierOf(wolf, *player)->playerObject, place);
        }
        ScreenshotFrom(hawk, place.Foot() + Vec3(-1, 5.5f, -1.2f), place.Foot(), fmt::format("falls/{}", place.name));
        // The next place needs a living victim, so the loop waits for the new life.
        world.RunUntil([&] { return hands.Soldier().IsAlive(); });
    }
}

TEST_F(Falls, EnemiesLieOnThisSideOfWalls) {
    for (const bool isHeadshot : {false, true}) {
        for (const Place& place : places) {
            const EnemyRef enemy = range.AddEnemy(place.Foot(), place.yaw);
            wolf.Inside([&] {
                enemy->view->Call(EnemyCalls::EnemyDead, Online::Target::All, std::uint8_t{0}, -1, isHeadshot,
                                  std::uint8_t{0});
            });
        }
        world.RunFor(2s + world.network.LongestWay());
        for (Player* player : {&wolf, &hawk}) {
            auto place = places.begin();
            for (const auto& fall : player->FindAll<Animator>()) {
                if (fall->GetEntity().Name() == "DeadBodie") {
                    // The first body is held against the first place, the second against the
                    // second. This relies on the bodies being listed in the order in which the
                    // enemies were added and killed.
                    ExpectLiesFree(*player, fall->GetEntity(), *place++);
                    // Bodies left over would be counted again in the round of headshots.
                    player->Inside([&] { fall->GetEntity().Destroy(); });
                }
            }
            // Fails if fewer bodies than places were found.
            EXPECT_EQ(place, places.end());
        }
    }
}

}  // namespace
}  // namespace Testing
