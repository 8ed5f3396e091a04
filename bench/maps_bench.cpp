#include <benchmark/benchmark.h>

#include "content/maps/blueprints.h"
#include "content/maps/maps.h"
#include "engine/render/camera.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "support/basics/test_app.h"

using namespace Engine;
using namespace Content::Maps;

namespace {

/// From nothing to the first frame of the map that the argument names. "worker_ms" passes behind the loading screen;
/// only "build_ms" and "first_frame_ms" hold the main thread.
void MapLoad(benchmark::State& state) {
    const auto map = static_cast<MapId>(state.range(0));
    const auto measure = [&](const char* counter, const auto& work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
        state.counters[counter] = {state.counters[counter] + taken.count(), benchmark::Counter::kAvgIterations};
    };
    // A scene is built from the process's one copy, so the worker's share is measured on a copy of its own.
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

}  // namespace
