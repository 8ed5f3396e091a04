#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Beside a button that lies over the screen while a request runs: a tap asks the player to wait.
class TouchBlock final : public Component {
public:
    void OnClickEvent();

    void OnCreate() override;
};

/// Plays "In" on the animator beside it, to draw the eye to a panel that is in the way.
class BlockPanelEvent final : public Component {
public:
    void OnClickButton();
};

}  // namespace Kestrum::UI
