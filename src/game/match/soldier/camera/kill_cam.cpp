#include "game/match/soldier/camera/kill_cam.h"

#include "engine/render/camera.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2::GameCore {

Ref<KillCam> KillCam::Instance() {
    return SceneInstance<KillCam>();
}

void KillCam::SetKillCam(Ref<Entity> target) {
    constexpr double DelaySeconds = 2;
    delay.Stop();
    delay = After(DelaySeconds, [this, target] {
        playerTransform = target;
        mainCamera->SetEnabled(static_cast<bool>(target));
    });
}

void KillCam::StopFollowing(const Entity& body) {
    if (playerTransform.Get() == &body) {
        playerTransform = nullptr;
    }
}

void KillCam::TurnOffKillCam() {
    delay.Stop();
    mainCamera->SetEnabled(false);
    playerTransform = nullptr;
}

void KillCam::OnLateUpdate() {
    if (playerTransform) {
        GetEntity().SetPosition(playerTransform->Position());
    }
}

}  // namespace Kestrum::Morvask2::GameCore
