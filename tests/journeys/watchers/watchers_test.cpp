/// Puts a fault of each kind into a match by hand, and has its watcher find it.
#include <array>
#include <functional>

#include <gmock/gmock.h>
#include <gtest/gtest-spi.h>

#include "content/sounds/sounds.h"
#include "engine/audio/audio_source.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigid_body.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/vehicle_body.h"
#include "game/services/loading/loading_scene_manager.h"
#include "rules/catalogue.h"
#include "support/playtest/match_room.h"
#include "support/playtest/soldier_controls.h"
#include "support/playtest/vehicle_steps.h"

namespace Testing {
namespace {

using namespace Engine;
using Kestrum::Morvask2::Item::ItemManagement;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;
using Kestrum::Morvask2::Vehicle::VehicleBody;
using Kestrum::UI::LoadingSceneManager;

/// Lets the game go on for so long, and returns the failures that this brings.
std::string FaultsFoundIn(Playtest& world, Duration time) {
    // The array has to outlive the catcher, which writes into it.
    testing::TestPartResultArray results;
    {
        // Until the inner scope closes, failures raised on this thread land in the array and do
        // not fail the running test. They are read only afterwards, when expectations report
        // normally again.
        const testing::ScopedFakeTestPartResultReporter catcher(
            testing::ScopedFakeTestPartResultReporter::INTERCEPT_ONLY_CURRENT_THREAD, &results);
        world.RunFor(time);
    }
    std::string faults;
    // Messages are joined with nothing between them, so an empty string means that no failure came
    // up at all.
    for (int index = 0; index < results.size(); ++index) {
        faults += results.GetTestPartResult(index).message();
    }
    return faults;
}

/// A thin wall for each side of a square.
Entity& Fence(Vec3 middle, float halfWidth) {
    Entity& fence = CreateEntity("Fence");
    // The sides face 0, 90, 180 and 270 degrees about the up axis.
    for (int side = 0; side < 4; ++side) {
        const Quat turn = AngleAxis(90.0f * static_cast<float>(side), Axis::Up);
        Entity& wall = fence.AddChild("Wall");
        // Forward is turned before it is scaled, so each wall stands halfWidth from the middle,
        // facing outwards. Its length of 4 * halfWidth is more than the square's side, so the
        // walls cross at the corners and leave no gap.
        wall.SetPose(middle + turn * Axis::Forward * halfWidth, turn);
        wall.Add<Collider>(ColliderShape::Box({4 * halfWidth, 4, 0.1f}));
    }
    return fence;
}

// One fault to stage: begin causes it, rule is text that the failure must contain, patience is how
// long the game may run until then, and end undoes what would disturb the next fault.
struct Sabotage {
    std::string_view rule;
    Duration patience;
    std::function<void()> begin;
    std::function<void()> end;
};

// All faults are staged in one match, so their order matters. The destroyed mirror is not brought
// back, and no later entry uses the car; loading the menu comes last because nothing restores the
// match after it.
TEST(Watchers, FindWhatOnlyOnePlayerSuffers) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    const Ref<VehicleBehaviour> car = CallVehicle(world, wolf, ItemManagement::Get().landVehicles.at(3));
    const Ref<VehicleBehaviour> mirror = hawk.Inside([&] { return VehicleBehaviour::Find(car->Id()); });
    const Vec3 place = SoldierOf(wolf)->playerObject->Position();
    SoldierControls(world, hawk).PlaceAt(place + Axis::Right * 3.0f);
    // A quiet run first shows that the failures below come from the sabotage.
    EXPECT_EQ(FaultsFoundIn(world, 20s), "") << "before anything is wrong";

    // One lambda sets this and another reads it, both by reference, so it is declared ahead of the
    // array.
    Ref<Entity> fence;
    const std::array sabotages{
        Sabotage{"One who simulates", 5s,
                 [&] {
                     car->GetEntity().Get<VehicleBody>()->SetEnabled(false);
                     car->compoments.body->SetKinematic(true);
                 },
                 [&] { car->GetEntity().Get<VehicleBody>()->SetEnabled(true); }},
        Sabotage{"One world", 10s, [&] { mirror->GetEntity().Destroy(); }, [] {}},
        Sabotage{"Free to move", 15s, [&] { fence = Fence(place, 0.5f); }, [&] { fence->Destroy(); }},
        Sabotage{"Heard alike", 15s,
                 [&] {
                     for (int time = 0; time < 2; ++time) {
                         PlayOneShotAt(place, {.clip = Content::Sounds::Explosion(), .spatialBlend = 1});
                     }
                 },
                 [] {}},
        Sabotage{"A way out", 65s, [] { LoadingSceneManager::Instance()->LoadMenuLevel(); }, [] {}},
    };
    for (const auto& [rule, patience, begin, end] : sabotages) {
        wolf.Inside(begin);
        // Only a part of the text is compared, since one fault may upset several watchers, or
        // leave traces in the next run.
        EXPECT_THAT(FaultsFoundIn(world, patience), testing::HasSubstr(rule));
        wolf.Inside(end);
    }
}

TEST(Watchers, AllowAMirrorAMomentOnOtherGroundAndItsOwnerAFrameOfSkidding) {
    auto [world, room, wolf, hawk] = TwoPlayers();
    const Vec3 place = SoldierOf(wolf)->playerObject->Position();
    SoldierControls(world, hawk).PlaceAt(place + Axis::Right * 3.0f);
    EXPECT_EQ(FaultsFoundIn(world, 10s), "") << "before anything is heard";

    const auto clips = Content::Sounds::OfVehicles();
    const auto hearTwice = [&](const AudioClipRef& clip, Duration time) {
        std::string faults;
        // The clip loops in one player's game alone until its entity is destroyed. Five more
        // seconds then pass, so a late report still counts: with 500ms, two rounds take 11
        // seconds.
        for (int drive = 0; drive < 2; ++drive) {
            const Ref<AudioSource> wheels =
                wolf.Inside([&] { return PlayOneShotAt(place, {.clip = clip, .spatialBlend = 1, .loop = true}); });
            faults += FaultsFoundIn(world, time);
            wolf.Inside([&] { wheels->GetEntity().Destroy(); });
            faults += FaultsFoundIn(world, 5s);
        }
        return faults;
    };
    // Each clip is tried with a short and a long spell, which differ in nothing else, so the
    // tolerated time must lie between them: 500ms to 2s off the road, 50ms to 1500ms for skidding.
    EXPECT_EQ(hearTwice(clips.offroad, 500ms), "");
    EXPECT_THAT(hearTwice(clips.offroad, 2s), testing::HasSubstr("Heard alike"));
    EXPECT_EQ(hearTwice(clips.skid, 50ms), "");
    EXPECT_THAT(hearTwice(clips.skid, 1500ms), testing::HasSubstr("Heard alike"));
}

}  // namespace
}  // namespace Testing
