#include <benchmark/benchmark.h>

#include "allocations.h"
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

/// A steady frame with as many animated figures, each with eleven hit zones, as the argument says.
void Characters(benchmark::State& state) {
    Testing::TestApp test;
    Entity& yard = CreateEntity("Yard");
    yard.Add<Collider>(ColliderShape::Box({2 * YardSide, 1, YardSide}, {0, -0.5f, 0}));
    yard.Add<NavigationSurface>(std::make_shared<NavigationMesh>(Navigation::CollectScenery(yard)));
    for (int index = 0; index < state.range(0); ++index) {
        Entity& character = CreateEntity("Enemy").SetPosition({index * 2.0f - 50, 0, 6.0f + index % 5});
        const Content::Figure figure = Content::BuildSkeleton(character);
        Content::AddHitZones(figure, Content::ZoneNames::Enemy, ZoneLayer);
        character.Add<Patroller>(Content::RigEnemy(character, figure), character.Add<NavigationAgent>());
    }
    test.RunFor(20);

    std::int64_t allocations = 0;
    for ([[maybe_unused]] auto iteration : state) {
        const std::int64_t before = Bench::AllocationCount();
        test.Frame();
        allocations += Bench::AllocationCount() - before;
    }
    state.counters["allocations"] = static_cast<double>(allocations);
    for (const Ref<NavigationAgent>& agent : FindComponents<NavigationAgent>()) {
        state.counters["meanSpeed"].value += glm::length(agent->Velocity()) / static_cast<double>(state.range(0));
    }
}
BENCHMARK(Characters)->Arg(25)->Arg(50)->Unit(benchmark::kMicrosecond);

}  // namespace
