#include <algorithm>
#include <chrono>

#include <benchmark/benchmark.h>

#include "content/maps/maps.h"
#include "content/maps/places/blueprints.h"
#include "content/scenes/install.h"
#include "engine/render/camera.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "game/services/loading/loading_scene_manager.h"
#include "online/relay/relay_types.h"
#include "support/basics/test_app.h"
#include "support/playtest/match_room.h"

using namespace Engine;
using namespace Content::Maps;

namespace {

/// The time from nothing to the first frame of the map that the argument names. "worker_ms" passes behind the loading
/// screen; only "build_ms" and "first_frame_ms" hold the main thread.
void MapLoad(benchmark::State& state) {
    const auto map = static_cast<MapId>(state.range(0));
    const auto measure = [&](const char* counter, const auto& work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
        state.counters[counter] = {state.counters[counter] + taken.count(), benchmark::Counter::kAvgIterations};
    };
    // Scenes share one prepared copy of a map, so the worker's time is measured on another.
    PrepareMapForDrawing(map);
    for ([[maybe_unused]] auto iteration : state) {
        measure("worker_ms", [&] { PrepareForDrawing(LayOutMap(map)); });
        Testing::TestApp test;
        OffscreenDisplay display;
        measure("build_ms", [&] {
            const Vec3 spawn = BuildMap(map).sites.spawnAreas.front().center;
            CreateEntity("Camera").SetPosition(spawn + Axis::Up * 1.7f).Add<Camera>().farPlane = SkylineDistance;
            CreateEntity("Sky").Add<Sky>();
            test.Frame();
        });
        measure("first_frame_ms", [&] { Shared<Renderer>().DrawFrame(display); });
    }
}
BENCHMARK(MapLoad)
    ->DenseRange(0, MapCount - 1)
    ->Iterations(3)
    ->UseRealTime()
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

/// The real game's way from the menu into a match, with every frame drawn. The loading screen stands still for
/// "longest_frame_ms".
void MapLoadFrames(benchmark::State& state) {
    for ([[maybe_unused]] auto iteration : state) {
        Testing::Playtest world;
        Testing::Player& player = world.PlayerInMenu("wolf");
        player.Inside(Content::PlanWarmUp)();
        Renderer& renderer = player.GetApp().Shared<Renderer>();
        const auto draw = [&] { renderer.DrawFrame(player.GetDisplay()); };
        // In play, these pictures are made behind the title.
        while (renderer.IsPreparing()) {
            draw();
        }
        Testing::MatchRoom(world, {.map = static_cast<int>(state.range(0))}).Join({&player});

        std::vector<double> frames;
        auto start = std::chrono::steady_clock::now();
        world.RunUntil([&] {
            draw();
            const auto now = std::chrono::steady_clock::now();
            frames.push_back(std::chrono::duration<double, std::milli>(now - std::exchange(start, now)).count());
            return player.GetApp().GetScenes().ActiveName().starts_with(Online::MatchScenePrefix) &&
                   !player.Find<Kestrum::UI::LoadingSceneManager>()->LoadiginScreenActive();
        });
        state.counters["frames"] = static_cast<double>(frames.size());
        std::ranges::sort(frames);
        state.counters["median_frame_ms"] = frames[frames.size() / 2];
        state.counters["longest_frame_ms"] = frames.back();
    }
}
BENCHMARK(MapLoadFrames)->DenseRange(0, MapCount - 1)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
