#include "engine/physics/internal/physics_world.h"

#include "engine/scene/app.h"

namespace Engine {

PhysicsWorld::PhysicsWorld(App& app) {
    app.On(Phase::Input).Add(this, [this] { dynamics.ShowPoses(1); });
    app.On(Phase::PhysicsStep).Add(this, [this, &app] { Step(app.GetTime()); });
    app.On(Phase::AfterPhysics).Add(this, [this, &app] { dynamics.ShowPoses(app.GetTime().stepBlend); });
}

PhysicsWorld& PhysicsWorld::Of(const Component& component) {
    return component.GetApp().Shared<PhysicsWorld>();
}

void PhysicsWorld::Step(const FrameTime& time) {
    // Game code moves things once a frame, and a frame may have no step or several. So `sinceMoves` is the time over
    // which it has moved things since the last step.
    const double frameBefore = time.now - time.realDelta;
    const auto sinceMoves = static_cast<float>(frameBefore - std::exchange(movedAt, frameBefore));
    index.Update();
    index.EndStep();
    dynamics.Step(FrameTime::FixedStep, sinceMoves);
    triggers.Step();
}

}  // namespace Engine
