#pragma once

#include "engine/scene/component.h"
#include "engine/scene/tween.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

/// Lays its element out anew, a while after it starts and on request. Layout follows changes by itself at the end of
/// each frame; this is for code that measures straight after a change.
class LayoutGroupPositionFix final : public Component {
public:
    float time = 1;  ///< s

    void Fix();

    void OnStart() override;
};

/// Slides its element to a height and fades its Group in when it starts.
class StartAnimation final : public Component {
public:
    float _y = 0;           ///< The element's offset at the end.
    float animTime = 0.4f;  ///< s
    float fadeTime = 0.4f;  ///< s
    Ease animType = Ease::OutCubic;

    void OnStart() override;
};

/// Hides its element, by the Group beside it, while a panel or a window lies over its middle. A finger that holds a
/// stick there may stay on it.
class YieldsToPanels final : public Component {
public:
    float shownAlpha = 1;

    void OnUpdate() override;
};

}  // namespace Kestrum::UI
