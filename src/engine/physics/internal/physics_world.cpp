#include "engine/physics/internal/physics_world.h"

#include "engine/scene/app.h"

namespace Engine {

PhysicsWorld::PhysicsWorld(App& app) {
    app.On(Phase::Input).Add(this, [this] { dynamics.ShowPoses(1); });
    app.On(Phase::PhysicsStep).Add(this, &PhysicsWorld::Step);
    app.On(Phase::AfterPhysics).Add(this, [this, &app] { dynamics.ShowPoses(app.GetTime().stepBlend); });
}

PhysicsWorld& PhysicsWorld::Of(const Component& component) {
    return component.GetApp().Shared<PhysicsWorld>();
}

void PhysicsWorld::Step() {
    index.Update();
    index.EndStep();
    dynamics.Step(FrameTime::FixedStep);
    triggers.Step();
}

}  // namespace Engine
