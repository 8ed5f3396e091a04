/// Puts a fault of each kind into a match by hand, and has its watcher find it.
#include <array>
#include <functional>

#include <gmock/gmock.h>
#include <gtest/gtest-spi.h>

#include "engine/physics/rigid_body.h"
#include "game/match/vehicles/vehicle_body.h"
#include "game/services/loading/loading_scene_manager.h"
#include "rules/catalogue.h"
#include "support/playtest/match_room.h"
#include "support/playtest/vehicle_steps.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::Item::ItemManagement;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;
using Kestrum::Morvask2::Vehicle::VehicleBody;
using Kestrum::UI::LoadingSceneManager;

/// What fails a test while the game goes on for so long.
std::string FaultsFoundIn(Playtest& world, Duration time) {
    testing::TestPartResultArray results;
    {
        const testing::ScopedFakeTestPartResultReporter catcher(
            testing::ScopedFakeTestPartResultReporter::INTERCEPT_ONLY_CURRENT_THREAD, &results);
        world.RunFor(time);
    }
    std::string faults;
    for (int index = 0; index < results.size(); ++index) {
        faults += results.GetTestPartResult(index).message();
    }
    return faults;
}

struct Sabotage {
    std::string_view rule;
    Duration patience;
    std::function<void()> begin;
    std::function<void()> end;
};

TEST(Watchers, FindWhatOnlyOnePlayerSuffers) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    const Ref<VehicleBehaviour> car = CallVehicle(world, wolf, ItemManagement::Get().landVehicles.at(3));
    EXPECT_EQ(FaultsFoundIn(world, 20s), "") << "before anything is wrong";

    const std::array sabotages{
        Sabotage{"One who simulates", 5s,
                 [&] {
                     car->GetEntity().Get<VehicleBody>()->SetEnabled(false);
                     car->compoments.body->SetKinematic(true);
                 },
                 [&] { car->GetEntity().Get<VehicleBody>()->SetEnabled(true); }},
        Sabotage{"A way out", 65s, [] { LoadingSceneManager::Instance()->LoadMenuLevel(); }, [] {}},
    };
    for (const auto& [rule, patience, begin, end] : sabotages) {
        wolf.Inside(begin);
        EXPECT_THAT(FaultsFoundIn(world, patience), testing::HasSubstr(rule));
        wolf.Inside(end);
    }
}

}  // namespace
}  // namespace Testing
