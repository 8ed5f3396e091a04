/// A first session with every frame drawn. Content and shaders are built once in a process, so each of these is only
/// true as the first benchmark of a run. bench/figures runs them with the driver's shader cache empty, and again with
/// it filled.
#include <map>
#include <thread>

#include <benchmark/benchmark.h>

#include "clocks.h"
#include "content/maps/maps.h"
#include "content/scenes/install.h"
#include "engine/input/input.h"
#include "frame_watch.h"
#include "game/match/soldier/player_behaviour.h"
#include "game/match/vehicles/soldier_seat.h"
#include "game/match/vehicles/vehicle_behaviour.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/rooms/game_values.h"
#include "online/replication/relay_service.h"
#include "rules/catalogue.h"
#include "support/playtest/match_room.h"
#include "support/playtest/scripted_soldier.h"
#include "support/playtest/soldier_controls.h"
#include "support/playtest/vehicle_steps.h"

using namespace Engine;
using namespace Testing;
using Kestrum::Morvask2::Item::ItemManagement;
using Kestrum::Morvask2::Player::PlayerBehaviour;
using Kestrum::Morvask2::Vehicle::SoldierSeat;
using Kestrum::Morvask2::Vehicle::VehicleBehaviour;

namespace {

/// What has to be done while the title shows. "title_s" passes until the title is on the screen, and "ready_s" until
/// the lobby's pictures and the worker's content are made too. "main_cpu_s" is the main thread's CPU time until then.
void Startup(benchmark::State& state) {
    for ([[maybe_unused]] auto iteration : state) {
        const double start = Bench::WallSeconds();
        const double cpuStart = Bench::ThreadSeconds();
        Playtest world;
        Player& player = world.AddPlayer("wolf");
        std::jthread worker(player.Inside(Content::PlanWarmUp));
        Renderer& renderer = player.GetApp().Shared<Renderer>();
        const auto frame = [&] {
            world.Step();
            renderer.DrawFrame(player.GetDisplay());
        };
        frame();
        state.counters["title_s"] = Bench::WallSeconds() - start;
        while (renderer.IsPreparing()) {
            frame();
        }
        worker.join();
        state.counters["ready_s"] = Bench::WallSeconds() - start;
        state.counters["main_cpu_s"] = Bench::ThreadSeconds() - cpuStart;
    }
}
BENCHMARK(Startup)->Iterations(1)->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kSecond);

/// Notes the longest frame and the hitches, by what the player was looking at.
class StageTimes {
public:
    explicit StageTimes(Player& player) : player(player) {}

    void Note(double seconds) {
        constexpr double Hitch = 0.05;  // s
        // Until a frame is finished, the player looks at the one before.
        Stage& stage = stages[std::exchange(shown, StageName())];
        stage.longest = std::max(stage.longest, seconds);
        stage.hitches += seconds > Hitch;
    }

    void Report(benchmark::State& state) const {
        for (const auto& [name, stage] : stages) {
            state.counters[name + "_longest_ms"] = 1000 * stage.longest;
            state.counters[name + "_hitches"] = stage.hitches;
        }
    }

private:
    struct Stage {
        double longest = 0;  ///< s
        int hitches = 0;
    };

    std::string StageName() const {
        const auto loading = player.Find<Kestrum::UI::LoadingSceneManager>();
        const std::string scene = player.GetApp().GetScenes().ActiveName();
        if (scene == "Startup") {
            return "title";
        }
        if (loading && loading->LoadiginScreenActive()) {
            return "loading";
        }
        return scene.starts_with(Online::MatchScenePrefix) ? "match" : "menus";
    }

    Player& player;
    std::string shown = "title";
    std::map<std::string, Stage> stages;
};

/// Fights for a while, by turns from the hip and through the sights. Wounds heal at once.
void Fight(Playtest& world, Player& player) {
    constexpr int Frames = 600;
    constexpr int FramesBetweenAims = 150;
    ScriptedSoldier script(player, world.NextSeed());
    const Ref<PlayerBehaviour> soldier = SoldierOf(player);
    for (int frame = 1; frame <= Frames; ++frame) {
        script.Play();
        player.Inside([&] {
            Shared<Input>().FeedMouseButton(MouseButton::Right, frame / FramesBetweenAims % 2 == 1);
            if (soldier->IsAlive() && soldier->GetCurrentHP() < PlayerBehaviour::MaxHP) {
                soldier->AddDeltaHP(PlayerBehaviour::MaxHP);
            }
        });
        world.Step();
    }
}

/// Calls a first vehicle and drives off.
void Ride(Playtest& world, Player& player) {
    const VehicleBehaviour& car = CallVehicle(world, player, ItemManagement::Get().landVehicles.at(0));
    SoldierControls(world, player).PlaceAt(car.seats.exitPosition.front()->Position());
    player.WaitToTap("Prompt");
    player.Press(Key::F);
    const SoldierSeat& seat = SoldierSeat::Of(*SoldierOf(player));
    world.RunUntil([&] { return seat.IsDriver(); });
    player.KeyDown(Key::W);
    world.RunFor(4s);
    player.KeyUp(Key::W);
    player.Press(Key::F);
    world.RunUntil([&] { return !seat.CurrentVehicleBehaviour(); });
}

/// From the title through sign-in, the lobby and the loading screen to a ride, and to a fight in a village of the map
/// that the argument names. For each stage it counts the frames that hold the main thread for over 50 ms, and the
/// longest. The screen is small, since pixels are not the main thread's work.
void FirstMatch(benchmark::State& state) {
    constexpr int Village = 2;
    const auto map = static_cast<int>(state.range(0));
    for ([[maybe_unused]] auto iteration : state) {
        Playtest world;
        Player& player = world.AddPlayer("wolf", ScriptedSoldier::Setup());
        const std::jthread worker(player.Inside(Content::PlanWarmUp));
        player.SetScreenSize(640, 360);
        StageTimes times(player);
        const Bench::FrameWatch watch(world, player, [&](double seconds) { times.Note(seconds); });
        player.AcceptAgreements();
        player.Tap("authGuest");
        player.CreateCharacter(player.Name());
        player.WaitForScene(Kestrum::Morvask2::GameValues::MainMenuSceneName);
        world.RunFor(5s);
        MatchRoom(world, {.map = map}).EnterTogether({&player});
        world.RunFor(2s);
        Ride(world, player);
        StartTask(world, player, Village);
        const Vec3 approach =
            Content::Maps::PrepareMap(static_cast<Content::Maps::MapId>(map)).tasks[Village].approach.position;
        player.Inside([&] { SoldierOf(player)->SetPosition(approach); });
        Fight(world, player);
        times.Report(state);
    }
}
BENCHMARK(FirstMatch)->DenseRange(0, DeathmatchMap - 1)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
