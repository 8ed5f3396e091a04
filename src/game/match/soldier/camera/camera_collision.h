#pragma once

#include <optional>

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

/// How far a camera can go from the pivot along the boom, if scenery stops it before its end.
std::optional<float> FindWall(Vec3 pivot, Vec3 boom);

/// Puts a camera's container at its local `restPosition`, or as far towards it from the pivot as walls allow.
void CheckWall(const Entity& pivot, Entity& cameraContainer, Vec3 restPosition);

/// The part of a boom that ends before a vehicle's cabin. No window stops a camera, which would then look about among
/// the seats.
Vec3 OutsideCabins(Vec3 pivot, Vec3 boom);

/// Minds the walls in every frame, for a rig that needs nothing more.
class CameraCollision final : public Component {
public:
    Ref<Entity> pivot;
    Ref<Entity> cameraContainer;

    void OnCreate() override;
    void OnLateUpdate() override;

private:
    Vec3 restPosition;
};

}  // namespace Kestrum::Morvask2::Player
