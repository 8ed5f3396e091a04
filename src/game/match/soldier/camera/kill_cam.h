#pragma once

#include "engine/core/math.h"
#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Camera;
}

namespace Kestrum::Morvask2::GameCore {

/// After a kill in a deathmatch, shows the victim who killed him.
class KillCam final : public Component {
public:
    /// Returns the scene's kill camera; empty if it has none.
    static Ref<KillCam> Instance();

    Ref<Camera> mainCamera;
    Ref<Entity> pivot;  ///< On the body's neck. The camera is at the end of a boom behind it.

    /// Follows the body `target`, starting after two seconds.
    void SetKillCam(Ref<Entity> target);
    /// If the camera follows `body`, it stops where it is.
    void StopFollowing(const Entity& body);
    /// Also cancels a kill camera that has not started yet.
    void TurnOffKillCam();

    void OnCreate() override;
    void OnLateUpdate() override;

private:
    /// Turns the camera around the body to a side with enough room. A wall close behind the body would otherwise push
    /// the camera into the body.
    void SeekRoom(float easing);
    /// m
    float RoomAt(float yaw) const;

    Vec3 boom;
    float wantedYaw = 0;  ///< degrees
    Ref<Entity> playerTransform;
    Routine delay;
};

}  // namespace Kestrum::Morvask2::GameCore
