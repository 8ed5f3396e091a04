#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Player {

/// Returns how far a camera can go along the boom, in metres. Scenery stops it, and so do the windows of houses and
/// vehicles. Otherwise it would look at a house's wall from outside, or at a vehicle's seats.
float RoomAlong(Vec3 from, Vec3 boom);

/// Moves a camera closer to its pivot in every frame in which something is between them.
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
