/// Parts of the interface that a setting shows or hides.
#pragma once

#include <array>

#include "engine/scene/component.h"
#include "game/base/ui/ui_render_compoments.h"

namespace Kestrum::UI {

/// Shows a group of name tags if the player has switched them on.
class NametagOptionHelper final : public Component {
public:
    Ref<Ui::Group> m_CanvasGroup;

    void SetNametag(bool state);

    void OnStart() override;
};

/// Shows the average frame rate.
class FrameRateCounter final : public Component {
public:
    Ref<Ui::Text> frameText;

    void OnUpdate() override;

private:
    std::array<float, 50> frameDeltaTimeArray{};  ///< s
    std::size_t lastFrameIndex = 0;
};

/// Shows the frame rate if the player has switched it on.
class StatsCanvasHelper final : public Component {
public:
    UIRenderCompoments m_UIRender;
    Ref<FrameRateCounter> frameRateCounter;

    void SetShowFps(bool state);

    void OnStart() override;
};

}  // namespace Kestrum::UI
