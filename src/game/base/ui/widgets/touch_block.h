#pragma once

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// For a button that covers the screen while a request runs. Asks the player who taps it to wait.
class TouchBlock final : public Component {
public:
    void OnClickEvent();

    void OnCreate() override;
};

/// Plays "In" on its entity's animator, to draw attention to a panel that must be closed first.
class BlockPanelEvent final : public Component {
public:
    void OnClickButton();
};

}  // namespace Kestrum::UI
