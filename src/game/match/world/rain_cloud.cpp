#include "game/match/world/rain_cloud.h"

#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/scene/entity.h"
#include "game/match/combat/shot_layers.h"

namespace Kestrum::Morvask2::World {

void RainCloud::OnLateUpdate() {
    constexpr float HighestRoof = 15;  // m
    if (const Ref<Camera> camera = Camera::Active()) {
        const Entity& eye = camera->GetEntity();
        const bool isSheltered =
            Physics::Raycast({eye.Position(), Axis::Up}, HighestRoof, {.layers = SceneryLayers}).has_value();
        const Vec3 level = eye.Forward() * Vec3(1, 0, 1);
        const Vec3 offset = isSheltered ? Normalized(level) * aheadInShelter : level * ahead;
        GetEntity().SetPosition(eye.Position() + offset + Axis::Up * height);
    }
}

}  // namespace Kestrum::Morvask2::World
