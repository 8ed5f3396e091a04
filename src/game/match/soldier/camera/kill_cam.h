#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Camera;
}

namespace Kestrum::Morvask2::GameCore {

/// Shows the victim of a deathmatch kill who did it.
class KillCam final : public Component {
public:
    /// The scene's; empty if it has none.
    static Ref<KillCam> Instance();

    Ref<Camera> mainCamera;
    Ref<Entity> pivot;  ///< On the body's neck. The camera is at the end of a boom behind it.

    /// Follows that body from two seconds on.
    void SetKillCam(Ref<Entity> target);
    /// If it is that body which it follows, it stays where it is.
    void StopFollowing(const Entity& body);
    /// Also before it has come on.
    void TurnOffKillCam();

    void OnCreate() override;
    void OnLateUpdate() override;

private:
    /// Turns about the body to where it is seen whole. A wall close behind it would else push the camera into its back.
    void SeekRoom(float easing);
    /// m
    float RoomAt(float yaw) const;

    Vec3 boom;
    float wantedYaw = 0;  ///< degrees
    Ref<Entity> playerTransform;
    Routine delay;
};

}  // namespace Kestrum::Morvask2::GameCore
