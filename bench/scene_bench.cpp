/*
 * Times a frame of a world where the number of moving entities stays the same while the number of
 * idle ones grows, which shows what the idle ones cost. It also counts the allocations made during
 * the timed frames.
 */
#include <benchmark/benchmark.h>

#include "allocations.h"
#include "support/basics/test_app.h"

using namespace Engine;

namespace {

constexpr int MovingCount = 2'000;

class Drifter final : public Component {
public:
    void OnUpdate() override {
        Entity& self = GetEntity();
        self.SetPose(self.Position() + self.Forward() * Time::Delta(), self.Rotation() * Euler(0, 1, 0));
    }
};

class Scenery final : public Component {};

/// A steady frame with 2,000 moving entities. The argument is the number of all entities.
void Scene(benchmark::State& state) {
    Testing::TestApp test;
    // For 20,000 entities this is 10, so every tenth one moves; for 2,000 it is 1 and all move. An
    // argument below MovingCount would give 0 and break the modulo below.
    const auto entitiesPerMover = state.range(0) / MovingCount;
    for (int index = 0; index < state.range(0); ++index) {
        Entity& entity = CreateEntity("entity");
        if (index % entitiesPerMover == 0) {
            entity.Add<Drifter>();
        } else {
            entity.Add<Scenery>();
        }
    }
    test.Frames(10);

    std::int64_t allocations = 0;
    for ([[maybe_unused]] auto iteration : state) {
        const std::int64_t before = Bench::AllocationCount();
        test.Frame();
        allocations += Bench::AllocationCount() - before;
    }
    state.counters["allocations"] = static_cast<double>(allocations);
}
BENCHMARK(Scene)->Arg(MovingCount)->Arg(20'000)->Unit(benchmark::kMicrosecond);

}  // namespace
