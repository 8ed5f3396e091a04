#include <benchmark/benchmark.h>

#include "clocks.h"
#include "content/scenes/install.h"
#include "engine/render/renderer.h"
#include "support/playtest/playtest.h"

using namespace Engine;
using namespace Testing;

namespace {

template <class Work>
double SecondsOf(const Work& work) {
    const double start = Bench::WallSeconds();
    work();
    return Bench::WallSeconds() - start;
}

/// What has to be done while the title shows. "title_s" is the main thread's way from nothing to the first picture;
/// "warm_up_s" runs beside it on a worker. Content is built once in a process, so this is only true as the first
/// benchmark of a run.
void Startup(benchmark::State& state) {
    for ([[maybe_unused]] auto iteration : state) {
        std::optional<Playtest> world;
        state.counters["title_s"] = SecondsOf([&] {
            Player& player = world.emplace().AddPlayer("wolf");
            world->Step();
            player.GetApp().Shared<Renderer>().DrawFrame(player.GetDisplay());
        });
        state.counters["warm_up_s"] = SecondsOf(Content::WarmUp);
    }
}
BENCHMARK(Startup)->Iterations(1)->UseRealTime()->MeasureProcessCPUTime()->Unit(benchmark::kSecond);

}  // namespace
