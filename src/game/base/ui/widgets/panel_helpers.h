#pragma once

#include "engine/scene/component.h"
#include "engine/scene/tween.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Rebuilds the layout of its element on request, and once after `time`. The engine does so at the end of each frame
/// anyway; this is for code that measures an element right after a change.
class LayoutGroupPositionFix final : public Component {
public:
    float time = 1;  ///< s

    void Fix();

    void OnStart() override;
};

/// On start, slides its element to the vertical offset `_y` and fades its Group in.
class StartAnimation final : public Component {
public:
    float _y = 0;           ///< The element's offset at the end.
    float animTime = 0.4f;  ///< s
    float fadeTime = 0.4f;  ///< s
    Ease animType = Ease::OutCubic;

    void OnStart() override;
};

/// Hides its element while a panel or a window covers the element's centre. The element still takes touches, so a
/// player who holds a stick does not lose it.
class HidesUnderPanels final : public Component {
public:
    float shownAlpha = 1;

    void OnUpdate() override;
};

}  // namespace Kestrum::UI
