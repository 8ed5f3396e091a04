/*
 * Tells hard ground from offroad by its physics material, and gives a vehicle's velocity from the
 * stream while its body is kinematic, otherwise from physics.
 */
#include "game/match/vehicles/vehicle_drive.h"

#include "engine/physics/physics.h"

namespace Kestrum::Morvask2::Vehicle {

GroundKind GroundOf(const Collider& ground) {
    return ground.material.name == "Dirt" ? GroundKind::Offroad : GroundKind::Hard;
}

Vec3 VehicleDrive::Velocity() const {
    return body->IsKinematic() ? mirrorVelocity : body->Velocity();
}

float VehicleDrive::Speed() const {
    return glm::dot(Velocity(), GetEntity().Forward());
}

}  // namespace Kestrum::Morvask2::Vehicle
