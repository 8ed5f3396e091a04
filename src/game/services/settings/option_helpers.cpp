/*
 * Applies two display switches of the settings when their components start, and measures the frame
 * rate. The OnStart methods read the setting once, so a later change must come through SetNametag
 * or SetShowFps.
 */
#include "game/services/settings/option_helpers.h"

#include <cmath>
#include <numeric>

#include <fmt/core.h>

#include "engine/ui/text.h"
#include "game/base/ui/extension_methods.h"
#include "game/services/settings/options_manager.h"

namespace Kestrum::UI {

using Morvask2::OptionsManager;

void NametagOptionHelper::OnStart() {
    SetNametag(OptionsManager::Instance()->optionsData.Nametag == 1);
}

void NametagOptionHelper::SetNametag(bool state) {
    ExtensionMethods::SetVisible(m_CanvasGroup, state);
}

void FrameRateCounter::OnUpdate() {
    // The array is a ring of the latest 50 frame times; the index wraps from 49 to 0 and
    // overwrites the oldest.
    frameDeltaTimeArray[lastFrameIndex] = Time::Delta();
    lastFrameIndex = (lastFrameIndex + 1) % frameDeltaTimeArray.size();
    const float seconds = std::reduce(frameDeltaTimeArray.begin(), frameDeltaTimeArray.end());
    // Frames divided by their total time: 50 frames of 0.02 s add up to 1 s, hence 50fps. The
    // check avoids dividing by a sum of zero.
    const float rate = seconds > 0 ? static_cast<float>(frameDeltaTimeArray.size()) / seconds : 0;
    frameText->SetText(fmt::format("{}fps", std::lrint(rate)));
}

void StatsCanvasHelper::OnStart() {
    SetShowFps(OptionsManager::Instance()->optionsData.showFps == 1);
}

void StatsCanvasHelper::SetShowFps(bool state) {
    frameRateCounter->SetEnabled(state);
    m_UIRender.SetActive(state);
}

}  // namespace Kestrum::UI
