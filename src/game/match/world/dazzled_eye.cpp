#include "game/match/world/dazzled_eye.h"

#include "engine/physics/physics.h"
#include "engine/render/camera.h"
#include "engine/render/sky.h"
#include "engine/scene/app.h"
#include "game/base/framework/game_layers.h"

namespace Kestrum::Morvask2::World {
namespace {

/// Returns how much of the space just ahead of an eye is under a roof, 0..1. Several rays make this grow gradually on
/// the way through a door.
float ShareUnderRoof(const Entity& eye) {
    constexpr int Places = 8;
    constexpr float Ahead = 0.5f;  // m
    constexpr float Reach = 1.2f;  // m
    constexpr float GoldenAngle = 137.5f;
    constexpr float HighestRoof = 9;  // m above the eye
    const Vec3 forward = eye.Forward();
    const Vec3 middle = eye.Position() + Vec3(forward.x, 0, forward.z) * Ahead;
    int covered = 0;
    for (int place = 0; place < Places; ++place) {
        const float radius = Reach * std::sqrt((static_cast<float>(place) + 0.5f) / Places);
        const float angle = Radians(GoldenAngle * static_cast<float>(place));
        const Vec3 start = middle + Vec3(std::sin(angle), 0, std::cos(angle)) * radius;
        if (Physics::Raycast({start, Axis::Up}, HighestRoof, {.layers = MaskOf(GameLayers::DEFAULT)})) {
            ++covered;
        }
    }
    return static_cast<float>(covered) / Places;
}

}  // namespace

void DazzledEye::OnLateUpdate() {
    constexpr float SecondsToGetUsed = 0.5f;
    const Ref<Camera> camera = Camera::Active();
    if (!camera || !sky) {
        return;
    }
    const float step = Time::Delta() / SecondsToGetUsed;
    const float aim = 1 - ShareUnderRoof(camera->GetEntity());
    sky->dazzle = Clamp01(sky->dazzle + Clamp(aim - sky->dazzle, -step, step));
}

}  // namespace Kestrum::Morvask2::World
