/*
 * Checks the rules a match is run by: weighted draws, the pair of offered tasks, team choice, kill
 * feed messages, the hours of the day, the weather cycle and spawn positions. Most of these are
 * asked directly with small inputs, while the spawn test builds a box and a ground collider in an
 * app. Where chance is involved, a test repeats the draw a few hundred times and checks a rule
 * that must hold for each result, or what the whole run has covered.
 */
#include <set>

#include <gtest/gtest.h>

#include "engine/physics/collider.h"
#include "game/match/deathmatch/team_choice.h"
#include "game/match/feed/kill_feed_manager.h"
#include "game/match/mode/spawn_point.h"
#include "game/match/mode/weighted_draw.h"
#include "game/match/operation/task_draw.h"
#include "game/match/world/world_manager.h"
#include "online/relay/relay_value.h"
#include "support/basics/test_app.h"

namespace Testing {
namespace {

using namespace Engine;
using namespace Kestrum::Morvask2;
using namespace GameManagement;
using namespace Kestrum::Morvask2::World;

// Valid map numbers are 0 to 2, so this count also serves as the first number that must fail to
// load.
constexpr int OperationMaps = 3;
constexpr std::array<float, 3> ClassChances{50, 30, 20};

TEST(WeightedDraw, TakesTheFirstEntryThatTheRollReaches) {
    const std::vector<float> gap{50, 0, 50};
    // The roll is scaled by the sum of the weights: 0.5 of 100 is 50, which the first entry just
    // reaches. At 50.1 the running sum is still 50 after the zero entry, so the third is taken.
    EXPECT_EQ(PickWeighted(gap, 0.5), 0);
    EXPECT_EQ(PickWeighted(gap, 0.501), 2);
    EXPECT_EQ(PickWeighted(std::vector<float>{0, 0, 0}, 0.9), 0);
    // An empty list also gives 0, so a caller that uses the result as an index has to check for
    // emptiness itself.
    EXPECT_EQ(PickWeighted({}, 0.9), 0);
}

TEST(TaskDraw, OffersDifferentTasksThatAreNotBothTheLastOne) {
    // The first number is the type and the second the id. Two of the three tasks share id 0, which
    // is passed below as the last one, so a valid pair has to contain id 1.
    const std::vector<TaskCandidate> tasks{{0, 0}, {0, 1, TaskClass::Gold}, {2, 0, TaskClass::Silver}};
    Random random;
    for (int round = 0; round < 200; ++round) {
        const auto [first, second] = PickTaskPair(tasks, ClassChances, 0, random).value();
        EXPECT_NE(first, second);
        EXPECT_TRUE(first.id == 1 || second.id == 1);
    }
}

TEST(TaskDraw, EndsWhenNoPairKeepsTheRules) {
    Random random;
    // Both tasks carry the last id, so no pair can keep that rule. It is waived instead of drawing
    // forever, but the two tasks still differ.
    const std::vector<TaskCandidate> sameId{{0, 0}, {1, 0}};
    const auto waived = PickTaskPair(sameId, ClassChances, 0, random).value();
    EXPECT_NE(waived[0].type, waived[1].type);

    const std::vector<TaskCandidate> one{{1, 4, TaskClass::Gold}};
    // A single candidate is offered twice, even when it was the last one.
    EXPECT_EQ(PickTaskPair(one, ClassChances, 4, random), (std::array{one[0], one[0]}));
    // The only task is Gold, whose chance is the 0 here, so there is nothing to draw from and the
    // result is empty.
    EXPECT_FALSE(PickTaskPair(one, std::vector<float>{1, 1, 0}, -1, random));
    EXPECT_FALSE(PickTaskPair({}, ClassChances, -1, random));
}

TEST(TeamChoice, BalancesWhoIsThereAndWhoIsStillChoosing) {
    // Those waiting ahead are placed first, each in the smaller team, with ties going to team 1.
    // For {3, 0, 2} both join team 2, which makes it 3 to 2 and sends the next player there too;
    // with a third one ahead it is 3 to 3 and the answer is 1.
    const struct {
        int team1, team2, waitingAhead, expected;
    } cases[] = {{0, 0, 0, 1}, {1, 0, 0, 2}, {1, 1, 0, 1}, {4, 3, 0, 2}, {5, 3, 0, 2},
                 {3, 4, 0, 1}, {0, 0, 1, 2}, {0, 0, 6, 1}, {3, 0, 2, 2}, {3, 0, 3, 1}};
    for (const auto& [team1, team2, waitingAhead, expected] : cases) {
        EXPECT_EQ(TDM::ChooseTeam(team1, team2, waitingAhead), expected)
            << team1 << " " << team2 << " " << waitingAhead;
    }
}

TEST(KillFeedMessage, IsDroppedUnlessItIsWhole) {
    const Online::RelayTable kill{{"mt", 0},
                                  {"killer", "wolf"},
                                  {"killed", "hawk"},
                                  {"gunid", 3},
                                  {"team", std::uint8_t{2}},
                                  {"headshot", true},
                                  {"killerflag", std::uint8_t{7}},
                                  {"killedflag", std::uint8_t{9}}};
    const Structures::KillFeed read = KillFeedManager::ReadMessage(kill).value();
    EXPECT_EQ(std::tie(read.Killer, read.Killed, read.GunID, read.KillerTeam, read.HeadShot, read.KillerFlag,
                       read.KilledFlag),
              std::make_tuple("wolf", "hawk", 3, 2, true, 7, 9));

    // Each entry in turn becomes a float, a type that none of the fields accepts, in a copy that
    // leaves the others intact. One bad field must drop the whole message.
    for (const Online::RelayTable::Entry& entry : kill.Entries()) {
        Online::RelayTable mistyped = kill;
        mistyped.Set(entry.key, 1.5f);
        EXPECT_FALSE(KillFeedManager::ReadMessage(mistyped)) << entry.key;
    }
    // The same text is accepted only under type 2, so the type decides which fields are read.
    EXPECT_FALSE(KillFeedManager::ReadMessage({{"mt", 3}, {"message", "hello"}}));
    EXPECT_FALSE(KillFeedManager::ReadMessage({{"mt", 1}, {"message", "hello"}}));
    EXPECT_EQ(KillFeedManager::ReadMessage({{"mt", 2}, {"message", "hello"}}).value().Message, "hello");
}

TEST(TimeOfDay, PeriodsAreOpenIntervals) {
    // A boundary hour belongs to neither neighbour, so callers must be ready for no period at
    // exactly 0 or 8.
    EXPECT_EQ(TimeOfDayAt(8), std::nullopt);
    EXPECT_EQ(TimeOfDayAt(0), std::nullopt);
    EXPECT_EQ(TimeOfDayAt(7.99f), TimeOfDay::Dawn);
    EXPECT_EQ(TimeOfDayAt(8.01f), TimeOfDay::Morning);
    EXPECT_EQ(TimeOfDayAt(23.9f), TimeOfDay::Evening);
}

TEST(WeatherTable, StartChoicesAreWhatTheRoomPanelCallsThem) {
    const std::array inland{Weather::Sunny, Weather::PartlyCloudy, Weather::Overcast};
    const std::array coast{Weather::Rainy, Weather::Thunderstorm, Weather::Foggy};
    for (int map = 0; map < OperationMaps; ++map) {
        const WeatherMapInfo info = *WeatherMapInfo::Load(map);
        for (int choice = 0; choice < 3; ++choice) {
            EXPECT_EQ(info.GetWeatherItem(choice)->weather, (map == 2 ? coast : inland)[choice]);
        }
        // Ids outside the table give a null pointer, not a failure, so the result has to be
        // checked before use.
        EXPECT_EQ(info.GetWeatherItem(-1), nullptr);
        EXPECT_EQ(info.GetWeatherItem(255), nullptr);
    }
    EXPECT_FALSE(WeatherMapInfo::Load(OperationMaps));
}

TEST(WeatherTable, TheCycleKeepsItsStagesAndReachesEveryKind) {
    Random random;
    for (int map = 0; map < OperationMaps; ++map) {
        const WeatherMapInfo info = *WeatherMapInfo::Load(map);
        const WeatherItem* current = info.GetWeatherItem(0);
        std::set<Weather> seen;
        for (int change = 0; change < 500; ++change) {
            const int id = info.GetNewWeather(*current, random).value();
            const WeatherItem* next = info.GetWeatherItem(id);
            ASSERT_EQ(next->id, id) << "a drawn id must not be one of the remapped ones";
            const bool follows = next->weather == current->weather;
            // A Pre stage must be followed by the Normal stage of the same weather.
            if (current->seedType == WeatherSeedType::Pre) {
                EXPECT_TRUE(follows && next->seedType == WeatherSeedType::Normal);
            }
            // Seen from the other end, a Post stage can be entered only from the Normal stage of
            // its own weather. A change of weather therefore never lands in a Post stage.
            if (next->seedType == WeatherSeedType::Post) {
                EXPECT_TRUE(follows && current->seedType == WeatherSeedType::Normal);
            }
            seen.insert(next->weather);
            current = next;
        }
        // 500 changes are plenty for a cycle that can reach each kind; a smaller set means that
        // some weather is cut off from the rest.
        EXPECT_EQ(seen.size(), WeatherKinds);
    }
}

TEST(SpawnPoint, SpreadsOverItsBoxAndSnapsToNearGround) {
    TestApp app;
    Entity& box = CreateEntity("Spawn").SetPosition({100, 1, 50}).SetLocalScale({10, 1, 4});
    const SpawnPoint& point = box.Add<SpawnPoint>();
    // The collider is 1 high and centred at -0.5, so its top lies at height 0.
    CreateEntity("Ground").SetPosition({100, -0.5f, 50}).Add<Collider>(ColliderShape::Box({20, 1, 20}));

    Vec3 farthest(0);
    for (int sample = 0; sample < 200; ++sample) {
        const Vec3 position = point.GetSpawnPosition();
        // The box is 1 above the ground, and positions snap down to just over the surface.
        EXPECT_NEAR(position.y, 0.01f, 1e-3f);
        farthest = glm::max(farthest, glm::abs(position - box.Position()));
    }
    // The half sizes are 5 and 2, so the samples stop short of the edges: 1.75 is seven eighths of
    // 2.
    EXPECT_NEAR(farthest.x, 4.4f, 0.1f);
    EXPECT_NEAR(farthest.z, 1.75f, 0.05f);

    // From 2 above the ground nothing is near enough to snap to, and the height of the box itself
    // is kept.
    box.SetPosition({100, 2, 50});
    EXPECT_EQ(point.GetSpawnPosition().y, 2);

    box.SetLocalScale({4, 1, 3});
    for (int sample = 0; sample < 200; ++sample) {
        const int corner = sample % 4;
        // Successive numbers must land apart even at random spots within their corners. The pair 3
        // and 4 is included, so a number past the last corner has to work as well.
        const float gap = glm::distance(point.GetSpawnPosition(corner), point.GetSpawnPosition(corner + 1));
        EXPECT_GT(gap, 0.7f) << "two soldiers who come at once";
    }
}

}  // namespace
}  // namespace Testing
