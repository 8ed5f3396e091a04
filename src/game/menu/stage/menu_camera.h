#pragma once

#include <string_view>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Engine {
class Animator;
}

namespace Kestrum::Morvask2::Menu {

/// Turns a model of the menus while the player drags sideways. One that is hidden stays as it was.
class MenuCamera final : public Component {
public:
    Ref<Entity> rotateObject;

    void OnUpdate() override;
};

/// For the camera of a view that is composed for 16:9. On a narrower screen it sees higher, and keeps the width.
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
    /// Any other view, by its name.
    void OnOpenView(std::string_view view);

    void OnUpdate() override;

private:
    bool isAtStage = false;  ///< Where the keys would leave nothing to see.
};

}  // namespace Kestrum::Morvask2::Menu
