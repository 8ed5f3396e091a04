#pragma once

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

    /// Follows that body from two seconds on.
    void SetKillCam(Ref<Entity> target);
    /// If it is that body which it follows, it stays where it is.
    void StopFollowing(const Entity& body);
    /// Also before it has come on.
    void TurnOffKillCam();

    void OnLateUpdate() override;

private:
    Ref<Entity> playerTransform;
    Routine delay;
};

}  // namespace Kestrum::Morvask2::GameCore
