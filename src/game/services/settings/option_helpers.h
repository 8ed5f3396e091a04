/// Pieces of the interface that follow a setting.
#pragma once

#include <array>

#include "engine/scene/component.h"
#include "game/base/ui/ui_render_compoments.h"

namespace Kestrum::UI {

/// Shows a group of name tags while the player wants them.
class NametagOptionHelper final : public Component {
public:
    Ref<Ui::Group> m_CanvasGroup;

    void SetNametag(bool state);

    void OnStart() override;
};

/// Shows the mean rate of the last frames.
class FrameRateCounter final : public Component {
public:
    Ref<Ui::Text> frameText;

    void OnUpdate() override;

private:
    std::array<float, 50> frameDeltaTimeArray{};  ///< s
    std::size_t lastFrameIndex = 0;
};

/// Shows the frame rate while the player wants it.
class StatsCanvasHelper final : public Component {
public:
    UIRenderCompoments m_UIRender;
    Ref<FrameRateCounter> frameRateCounter;

    void SetShowFps(bool state);

    void OnStart() override;
};

}  // namespace Kestrum::UI
