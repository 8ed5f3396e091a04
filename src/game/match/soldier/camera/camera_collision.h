#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

/// m that a camera can go from there along the boom. Scenery stops it and so does a window, of a house or of a vehicle:
/// it would else look about among the seats, or at the wall from outside.
float RoomAlong(Vec3 from, Vec3 boom);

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
