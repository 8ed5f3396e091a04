#include "game/match/vehicles/vehicle_drive.h"

#include "engine/physics/physics.h"
#include "engine/scene/scene.h"

namespace Kestrum::Morvask2::Vehicle {

GroundKind GroundUnder(const Wheel& wheel) {
    if (!wheel.IsGrounded()) {
        return GroundKind::Air;
    }
    return wheel.Ground()->material.name == "Dirt" ? GroundKind::Offroad : GroundKind::Hard;
}

Vec3 VehicleDrive::Velocity() const {
    return body->IsKinematic() ? mirrorVelocity : body->Velocity();
}

float VehicleDrive::Speed() const {
    return glm::dot(Velocity(), GetEntity().Forward());
}

}  // namespace Kestrum::Morvask2::Vehicle
