/*
 * Moves its entity to the followed body in every frame and turns the pivot to a side where the
 * camera has room. SetKillCam starts this after a delay, and an empty `playerTransform` ends it.
 * The search for room measures with the boom that OnCreate stored.
 */
#include "game/match/soldier/camera/kill_cam.h"

#include "engine/core/easing.h"
#include "engine/render/camera.h"
#include "engine/scene/scene.h"
#include "game/base/framework/singleton.h"
#include "game/match/soldier/camera/camera_collision.h"

namespace Kestrum::Morvask2::GameCore {

Ref<KillCam> KillCam::Instance() {
    return SceneInstance<KillCam>();
}

void KillCam::SetKillCam(Ref<Entity> target) {
    constexpr double DelaySeconds = 2;
    // A second call during the delay replaces the first, and the wait starts over.
    delay.Stop();
    delay = After(DelaySeconds, [this, target] {
        playerTransform = target;
        // An empty target switches the camera off.
        mainCamera->SetEnabled(static_cast<bool>(target));
        if (target) {
            GetEntity().SetPosition(target->Position());
            // An easing of 1 turns the pivot all the way at once, so the view does not start with
            // a swing.
            SeekRoom(1);
        }
    });
}

void KillCam::StopFollowing(const Entity& body) {
    if (playerTransform.Get() == &body) {
        // The camera stays enabled, so the picture remains while OnLateUpdate no longer moves
        // anything.
        playerTransform = nullptr;
    }
}

void KillCam::TurnOffKillCam() {
    delay.Stop();
    mainCamera->SetEnabled(false);
    playerTransform = nullptr;
}

void KillCam::OnCreate() {
    boom = mainCamera->GetEntity().LocalPosition();
    wantedYaw = pivot->LocalEulerAngles().y;
}

void KillCam::OnLateUpdate() {
    constexpr float TurnRate = 6.7f;  // 1/s, see ShareCovered
    if (playerTransform) {
        GetEntity().SetPosition(playerTransform->Position());
        SeekRoom(ShareCovered(TurnRate, Time::Delta()));
    }
}

void KillCam::SeekRoom(float easing) {
    constexpr float LeastRoom = 1.5f;  // m
    constexpr float Step = 30;         // degrees
    constexpr float HalfTurn = 180;
    const float before = wantedYaw;
    float most = RoomAt(before);
    // Tries both sides in steps of 30 degrees until one has enough room. With 0.5 m at the present
    // yaw, 1 m at +30 and 1.8 m at -30, it takes -30 and stops. If no side has 1.5 m, the roomiest
    // one wins.
    for (float aside = Step; aside <= HalfTurn && most < LeastRoom; aside += Step) {
        for (const float yaw : {before + aside, before - aside}) {
            if (const float room = RoomAt(yaw); room > most) {
                most = room;
                wantedYaw = yaw;
            }
        }
    }
    const Vec3 angles = pivot->LocalEulerAngles();
    // DeltaAngle takes the short way round: from 350 to 20 degrees it is +30, not -330.
    pivot->SetLocalEulerAngles({angles.x, angles.y + easing * DeltaAngle(angles.y, wantedYaw), 0});
    // Up to this distance, the renderer hides plants in the line of sight.
    mainCamera->subjectDistance = glm::distance(pivot->Position(), mainCamera->GetEntity().Position());
}

float KillCam::RoomAt(float yaw) const {
    const Vec3 way = Euler(pivot->LocalEulerAngles().x, yaw, 0) * boom;
    return Player::RoomAlong(pivot->Position(), way);
}

}  // namespace Kestrum::Morvask2::GameCore
