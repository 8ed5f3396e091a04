#include "game/match/soldier/camera/camera_collision.h"

#include "engine/physics/physics.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2::Player {

namespace {

/// Whether a vehicle's metal is both above and below.
bool IsInCabin(Vec3 place) {
    constexpr float HalfHeight = 1.5f;  // m
    const QueryFilter filter{.layers = MaskOf(GameLayers::VEHICLE)};
    return Physics::Raycast({place, Axis::Up}, HalfHeight, filter) &&
           Physics::Raycast({place, -Axis::Up}, HalfHeight, filter);
}

}  // namespace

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

Vec3 OutsideCabins(Vec3 pivot, Vec3 boom) {
    constexpr float Step = 0.1f;       // m
    constexpr float Clearance = 0.2f;  // m before the window
    if (!IsInCabin(pivot + boom) || IsInCabin(pivot)) {
        return boom;
    }
    const Vec3 way = Normalized(boom);
    float distance = glm::length(boom) - Step;
    while (distance > 0 && IsInCabin(pivot + way * distance)) {
        distance -= Step;
    }
    return way * std::max(distance - Clearance, 0.0f);
}

void CameraCollision::OnCreate() {
    restPosition = cameraContainer->LocalPosition();
}

void CameraCollision::OnLateUpdate() {
    CheckWall(*pivot, *cameraContainer, restPosition);
}

}  // namespace Kestrum::Morvask2::Player
