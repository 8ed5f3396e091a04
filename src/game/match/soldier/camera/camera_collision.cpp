#include "game/match/soldier/camera/camera_collision.h"

#include "engine/physics/physics.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2::Player {

std::optional<float> FindWall(Vec3 pivot, Vec3 boom) {
    constexpr float Clearance = 0.25f;  // m
    const auto wall =
        Physics::SphereCast({pivot, Normalized(boom)}, Clearance, glm::length(boom), {.layers = SceneryLayers});
    return wall ? std::optional(wall->distance) : std::nullopt;
}

void CheckWall(const Entity& pivot, Entity& cameraContainer, Vec3 restPosition) {
    const Vec3 boom = cameraContainer.SetLocalPosition(restPosition).Position() - pivot.Position();
    if (const std::optional<float> distance = FindWall(pivot.Position(), boom)) {
        cameraContainer.SetPosition(pivot.Position() + Normalized(boom) * *distance);
    }
}

void CameraCollision::OnCreate() {
    restPosition = cameraContainer->LocalPosition();
}

void CameraCollision::OnLateUpdate() {
    CheckWall(*pivot, *cameraContainer, restPosition);
}

}  // namespace Kestrum::Morvask2::Player
