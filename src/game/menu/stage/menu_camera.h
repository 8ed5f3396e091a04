#pragma once

#include <string_view>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Animator;
}

namespace Kestrum::Morvask2::Menu {

/// Turns a model in a menu while the player drags sideways. A hidden model does not turn.
class MenuCamera final : public Component {
public:
    Ref<Entity> rotateObject;

    void OnUpdate() override;
};

/// Adapts a camera that was set up for 16:9 screens. On a narrower screen, the view keeps its width and shows more
/// height.
class StageLens final : public Component {
public:
    void OnCreate() override;
    void OnUpdate() override;

private:
    float composedFieldOfView = 0;
};

/// Moves the lobby's camera between its views.
class MenuCameraAnimation final : public Component {
public:
    Ref<Animator> animator;

    void OnOpenProfile();
    void OnOpenLobby();
    /// Moves to another view by its name.
    void OnOpenView(std::string_view view);

    void OnUpdate() override;

private:
    bool isAtStage = false;  ///< The camera shows a stage. The keys that move the camera are then disabled.
};

}  // namespace Kestrum::Morvask2::Menu
