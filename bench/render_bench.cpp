/*
 * Times one simulated step plus one drawn frame of a fixed scene, once for each quality level. The
 * scene, the camera and the level are set up before the timed loop.
 */
#include <benchmark/benchmark.h>

#include "engine/render/camera.h"
#include "engine/render/offscreen_display.h"
#include "engine/render/renderer.h"
#include "engine/render/sky.h"
#include "support/basics/test_app.h"
#include "support/screen/landscape.h"

using namespace Engine;

namespace {

/// The sample landscape at 1280x720, from eye level at dusk, at the quality level that the argument says.
void LandscapeRender(benchmark::State& state) {
    Testing::TestApp test;
    OffscreenDisplay display;
    Testing::BuildLandscape().sky.SetHour(19);
    CreateEntity("Camera").SetPose({-1, 1.9f, -3}, Euler(-3, 12, 0)).Add<Camera>();
    Renderer& renderer = Shared<Renderer>();
    renderer.SetQualityIndex(static_cast<int>(state.range(0)));
    // These steps and the first draw run before the timed loop, so whatever only they cause stays
    // out of the result.
    test.RunFor(5);
    renderer.DrawFrame(display);

    for ([[maybe_unused]] auto iteration : state) {
        test.Frame();
        renderer.DrawFrame(display);
    }
    // The count is divided by the elapsed real time, so 120 iterations in 2 s show as 60.
    state.counters["fps"] = {static_cast<double>(state.iterations()), benchmark::Counter::kIsRate};
    state.counters["triangles"] = renderer.LastFrame().triangles;
    state.counters["draw_calls"] = renderer.LastFrame().drawCalls;
}
BENCHMARK(LandscapeRender)
    ->DenseRange(0, QualityLevelCount - 1)
    ->UseRealTime()
    ->MeasureProcessCPUTime()
    ->Unit(benchmark::kMillisecond);

}  // namespace
