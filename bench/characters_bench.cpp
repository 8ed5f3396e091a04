#include <benchmark/benchmark.h>

#include "allocations.h"
#include "clocks.h"
#include "content/clips/rigs.h"
#include "engine/animation/animator.h"
#include "engine/animation/solvers.h"
#include "engine/navigation/navigation.h"
#include "engine/physics/physics.h"
#include "support/basics/test_app.h"

using namespace Engine;

namespace {

constexpr int ZoneLayer = 17;
constexpr float YardSide = 60;  ///< m

/// Walks up and down by root motion, aims, and casts one line of sight a frame through the crowd.
class Patroller final : public Component {
public:
    Patroller(Content::EnemyRig rig, NavigationAgent& agent) : rig(std::move(rig)), agent(agent) {}

    void OnStart() override {
        rig.animator->moved.Add(this, [this] { agent->SetVelocity(rig.animator->DeltaPosition() / Time::Delta()); });
        rig.animator->SetBool("Aim", true);
        rig.aim->target = CreateEntity("Target").SetPosition({0, 1.5f, YardSide});
        rig.aim->weight = 1;
    }

    void OnUpdate() override {
        Entity& self = GetEntity();
        if (agent->HasArrived()) {
            agent->SetDestination(self.Position() * Vec3(1, 1, -1));
        }
        self.LookAt(self.Position() + agent->DesiredVelocity());
        rig.animator->SetFloat("Speed", glm::length(agent->DesiredVelocity()));
        benchmark::DoNotOptimize(
            Physics::Raycast({self.Position() + Axis::Up, self.Forward()}, YardSide, {.ignore = &self}));
    }

private:
    Content::EnemyRig rig;
    Ref<NavigationAgent> agent;
};

/// Animated figures with eleven hit zones each.
void BuildCrowd(int count) {
    Entity& yard = CreateEntity("Yard");
    yard.Add<Collider>(ColliderShape::Box({2 * YardSide, 1, YardSide}, {0, -0.5f, 0}));
    yard.Add<NavigationSurface>(std::make_shared<NavigationMesh>(Navigation::CollectScenery(yard)));
    for (int index = 0; index < count; ++index) {
        Entity& character = CreateEntity("Enemy").SetPosition({index * 2.0f - 50, 0, 6.0f + index % 5});
        const Content::Figure figure = Content::BuildSkeleton(character);
        Content::AddHitZones(figure, Content::ZoneNames::Enemy, ZoneLayer);
        character.Add<Patroller>(Content::RigEnemy(character, figure), character.Add<NavigationAgent>());
    }
}

/// A steady frame with 25 and with 50 figures. The two crowds take turns of a second, so that other programs slow both
/// down alike and both are at the same point of their walk.
void Characters(benchmark::State& state) {
    constexpr int FramesInATurn = 60;
    Testing::TestApp half;
    BuildCrowd(25);
    half.RunFor(20);
    Testing::TestApp full;
    BuildCrowd(50);
    full.RunFor(20);

    std::int64_t allocations = 0;
    const auto takeTurn = [&](Testing::TestApp& test) {
        const App::Scope scope(test.app);
        const std::int64_t before = Bench::AllocationCount();
        const double start = Bench::ThreadSeconds();
        test.Frames(FramesInATurn);
        allocations += Bench::AllocationCount() - before;
        return 1e6 * (Bench::ThreadSeconds() - start) / FramesInATurn;
    };
    double halfTime = 0;
    double fullTime = 0;
    for ([[maybe_unused]] auto iteration : state) {
        halfTime += takeTurn(half);
        fullTime += takeTurn(full);
    }
    state.counters["us_25"] = {halfTime, benchmark::Counter::kAvgIterations};
    state.counters["us_50"] = {fullTime, benchmark::Counter::kAvgIterations};
    state.counters["growth"] = fullTime / halfTime;
    state.counters["allocations"] = static_cast<double>(allocations);
}
BENCHMARK(Characters)->Iterations(100)->Unit(benchmark::kMillisecond);

}  // namespace
