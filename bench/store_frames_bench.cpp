#include <thread>

#include <benchmark/benchmark.h>

#include "content/scenes/install.h"
#include "frame_watch.h"

using namespace Testing;

namespace {

/// A new player opens the store for the first time, and then each of its products. "longest_ms" is the longest frame's
/// CPU time on the main thread while the list opens, and "product_longest_ms" while a product does.
void StoreFrames(benchmark::State& state) {
    for ([[maybe_unused]] auto iteration : state) {
        Playtest world;
        double longest = 0;
        Player& player = world.AddPlayer("wolf");
        std::jthread worker(player.Inside(Content::PlanWarmUp));
        const Bench::FrameWatch watch(world, player, [&](double seconds) { longest = std::max(longest, seconds); });
        player.AcceptAgreements();
        player.Tap("authGuest");
        player.CreateCharacter(player.Name());
        player.WaitToTap("store");
        worker.join();
        world.RunFor(5s);

        longest = 0;
        player.Tap("store");
        player.WaitToSee("Quiet Tiger");
        world.RunFor(3s);
        state.counters["longest_ms"] = 1000 * std::exchange(longest, 0);
        for (const char* product : {"VK-4 Carbine", "Quiet Tiger", "Desert Kit", "Adder", "Drover"}) {
            player.Tap(product);
            world.RunFor(1s);
            player.Tap("Back");
            player.WaitToTap(product);
        }
        state.counters["product_longest_ms"] = 1000 * longest;
    }
}
BENCHMARK(StoreFrames)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

}  // namespace
