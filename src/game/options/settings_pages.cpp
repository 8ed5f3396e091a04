/*
 * Ties the settings controls to the stored options in both directions. A choice is stored, saved
 * and applied at once by Choose, whereas a slider marks its page in movedPages and is read back
 * when SaveMovedSliders runs, which avoids a save for each small movement. AdjustSettingsUI copies
 * the stored values into the controls, and Reset sends the defaults through them. OnCreate must
 * have run first, as it connects the controls to these methods.
 */
#include "game/options/settings_pages.h"

#include <cmath>

#include "engine/render/quality.h"
#include "engine/ui/ui.h"
#include "game/framework/events.h"
#include "game/options/options_manager.h"
#include "game/ui/widgets/horizontal_selector.h"
#include "game/ui/widgets/selections.h"

namespace Kestrum::Morvask2::Options {
namespace {

OptionsData& Stored() {
    return OptionsManager::Instance()->optionsData;
}

// Rounds to two decimals, so 0.847 becomes 84.7, then 85, then 0.85.
float ToHundredths(float value) {
    constexpr float Hundred = 100;
    return std::nearbyint(value * Hundred) / Hundred;
}

}  // namespace

void SettingsPages::OnCreate() {
    for (const auto& choice : choices) {
        // The lambda holds a copy of choice, because the loop's reference is gone by the time the
        // event fires.
        choice.control->ChangeEvent.Add(this, [this, choice] { Choose(choice.setting, choice.control->selectionKey); });
    }
    for (const auto& slider : sliders) {
        slider.control->onValueChanged.Add(this, [this, slider](float value) {
            movedPages.insert(slider.page);
            // The render scale is the one slider that takes effect here while it is dragged.
            if (slider.setting == &OptionsData::renderScale) {
                OptionsManager::Instance()->SetRenderScale(ToHundredths(value));
            }
        });
    }
    antiAliasing->onValueChanged.Add(this, [this](int index) { Choose(&OptionsData::antiAliasing, index); });
    resolutionFactor->onValueChanged.Add(this, [this] { movedPages.insert(SettingsPage::Graphics); });
}

void SettingsPages::AdjustSettingsUI() {
    const OptionsData& data = Stored();
    for (const auto& choice : choices) {
        choice.control->SetCustomValue(data.*choice.setting);
    }
    for (const auto& slider : sliders) {
        // A silent set keeps onValueChanged from marking the page as moved when nobody has touched
        // it.
        slider.control->SetValue(data.*slider.setting, Ui::Notice::Silent);
    }
    resolutionFactor->SetCustomValue(data.resolutionFactor);
    antiAliasing->SetCustomValue(data.antiAliasing);
    SetAdvancedOptionsVisibility();
}

void SettingsPages::SetAdvancedOptionsVisibility() {
    advancedGraphics->SetVisible(Stored().mainGrapics == QualityLevelCount - 1);
}

void SettingsPages::Choose(int OptionsData::* setting, int value) {
    // The value is stored before Apply, which takes only the setting and reads the value back.
    Stored().*setting = value;
    OptionsManager::Instance()->SaveData();
    Apply(setting);
}

void SettingsPages::Apply(int OptionsData::* setting) {
    OptionsManager& options = *OptionsManager::Instance();
    const int value = options.optionsData.*setting;
    if (setting == &OptionsData::Nametag) {
        options.ShowNametag(value == 1);
    } else if (setting == &OptionsData::mainGrapics) {
        SetAdvancedOptionsVisibility();
        options.SetMainQuality(value);
    } else if (setting == &OptionsData::frameRate) {
        options.SetFrameRate(value);
    } else if (setting == &OptionsData::showFps) {
        options.ShowFPS(value == 1);
    } else if (setting == &OptionsData::hdr) {
        options.SetHDR(value == 1);
    } else if (setting == &OptionsData::antiAliasing) {
        options.SetAntiAliasing(value);
    } else if (setting == &OptionsData::vehicleControllerType) {
        Events::Get().ChangeOptions.Call("Controller");
    }
}

void SettingsPages::SaveMovedSliders() {
    for (const SettingsPage page : {SettingsPage::Controller, SettingsPage::Audio, SettingsPage::Graphics}) {
        // erase tells whether the page was marked and unmarks it in the same step, so a second
        // call saves nothing.
        if (movedPages.erase(page) > 0) {
            SaveSliders(page);
        }
    }
}

void SettingsPages::SaveSliders(SettingsPage page) {
    OptionsData& data = Stored();
    for (const auto& slider : sliders) {
        if (slider.page == page) {
            data.*slider.setting = slider.control->Value();
        }
    }
    if (page == SettingsPage::Graphics) {
        data.resolutionFactor = resolutionFactor->Index();
    }
    // Saved before the event, so that listeners find the new values in the options.
    OptionsManager::Instance()->SaveData();
    if (page == SettingsPage::Controller) {
        Events::Get().ChangeOptions.Call("Sensivity");
    }
}

void SettingsPages::Reset(std::optional<SettingsPage> only) {
    const OptionsData defaults = OptionsData::DefaultsFor(GetApp().GetDevice().Info());
    const auto isReset = [&](SettingsPage page) { return !only || page == *only; };
    // Through the controls, so that each takes effect as if the player had set it.
    for (const auto& choice : choices) {
        if (isReset(choice.page)) {
            choice.control->ChangeValue(defaults.*choice.setting);
        }
    }
    for (const auto& slider : sliders) {
        if (isReset(slider.page)) {
            // Not silent, unlike in AdjustSettingsUI, so that the change marks the page for the
            // save below.
            slider.control->SetValue(defaults.*slider.setting);
        }
    }
    if (isReset(SettingsPage::Graphics)) {
        antiAliasing->SetCustomValue(defaults.antiAliasing);
        Choose(&OptionsData::antiAliasing, defaults.antiAliasing);
        resolutionFactor->SetCustomValue(defaults.resolutionFactor);
        // Marked by hand, so that the resolution factor is saved even if no slider of the page
        // changed.
        movedPages.insert(SettingsPage::Graphics);
    }
    SaveMovedSliders();
}

}  // namespace Kestrum::Morvask2::Options
