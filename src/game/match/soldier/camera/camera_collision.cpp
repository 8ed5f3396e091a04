#include "game/match/soldier/camera/camera_collision.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2::Player {

namespace {

/// Whether a place is in a vehicle's cabin, with metal both above and below. Without this check, a camera could get in
/// through the open windows.
bool IsInCabin(Vec3 place) {
    constexpr float HalfHeight = 1.5f;  // m
    const QueryFilter filter{.layers = MaskOf(GameLayers::VEHICLE)};
    return Physics::Raycast({place, Axis::Up}, HalfHeight, filter) &&
           Physics::Raycast({place, -Axis::Up}, HalfHeight, filter);
}

/// Returns how far a camera can go before it enters a vehicle's cabin.
float RoomBeforeCabin(const Ray& way, float distance) {
    constexpr float Step = 0.1f;       // m
    constexpr float Clearance = 0.2f;  // m before the window
    if (!IsInCabin(way.At(distance)) || IsInCabin(way.origin)) {
        return distance;
    }
    while (distance > 0 && IsInCabin(way.At(distance))) {
        distance -= Step;
    }
    return std::max(distance - Clearance, 0.0f);
}

}  // namespace

float RoomAlong(Vec3 from, Vec3 boom) {
    constexpr float Clearance = 0.25f;  // m
    const Ray way{from, Normalized(boom)};
    float room = glm::length(boom);
    // The sphere misses a wall that it touches at the start, as below a slanting roof. The second cast, a ray, finds
    // that wall.
    for (const float radius : {Clearance, 0.0f}) {
        const auto wall =
            Physics::SphereCast(way, radius, room + Clearance, {.layers = SceneryLayers | CameraBlockerLayer});
        if (wall) {
            room = std::min(room, std::max(wall->distance + radius - Clearance, 0.0f));
        }
    }
    return RoomBeforeCabin(way, room);
}

void CameraCollision::OnCreate() {
    restPosition = cameraContainer->LocalPosition();
}

void CameraCollision::OnLateUpdate() {
    const Vec3 boom = cameraContainer->SetLocalPosition(restPosition).Position() - pivot->Position();
    cameraContainer->SetPosition(pivot->Position() + Normalized(boom) * RoomAlong(pivot->Position(), boom));
}

}  // namespace Kestrum::Morvask2::Player
