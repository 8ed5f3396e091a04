#include "game/match/world/rain_cloud.h"

#include "engine/render/camera.h"
#include "engine/scene/entity.h"

namespace Kestrum::Morvask2::World {

void RainCloud::OnLateUpdate() {
    if (const Ref<Camera> camera = Camera::Active()) {
        const Entity& eye = camera->GetEntity();
        const Vec3 level = eye.Forward() * Vec3(1, 0, 1);
        GetEntity().SetPosition(eye.Position() + level * ahead + Axis::Up * height);
    }
}

}  // namespace Kestrum::Morvask2::World
