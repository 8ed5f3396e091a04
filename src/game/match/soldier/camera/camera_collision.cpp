#include "game/match/soldier/camera/camera_collision.h"

#include "engine/physics/physics.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2::Player {

void CheckWall(const Entity& pivot, Entity& cameraContainer, Vec3 restPosition) {
    constexpr float Clearance = 0.25f;  // m
    const Vec3 boom = cameraContainer.SetLocalPosition(restPosition).Position() - pivot.Position();
    const Ray outwards{pivot.Position(), Normalized(boom)};
    if (const auto wall = Physics::SphereCast(outwards, Clearance, glm::length(boom), {.layers = SceneryLayers})) {
        cameraContainer.SetPosition(outwards.At(wall->distance));
    }
}

void CameraCollision::OnCreate() {
    restPosition = cameraContainer->LocalPosition();
}

void CameraCollision::OnLateUpdate() {
    CheckWall(*pivot, *cameraContainer, restPosition);
}

}  // namespace Kestrum::Morvask2::Player
