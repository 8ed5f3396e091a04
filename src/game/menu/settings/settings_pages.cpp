/*
 * Connects the controls of the settings pages to the stored options. A choice is stored, saved and
 * applied at once through Choose, whereas sliders and the resolution factor only raise a flag for
 * their group, and SaveMovedSliders writes the raised groups later. That keeps a drag from saving
 * at each step, but whoever closes the screen or quits must call SaveMovedSliders.
 * AdjustSettingsUI goes the other way and fills the controls from the stored options, and Reset
 * drives the controls with default values.
 */
#include "game/menu/settings/settings_pages.h"

#include <cmath>
#include <utility>

#include "engine/render/quality.h"
#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/ui/widgets/horizontal_selector.h"
#include "game/base/ui/widgets/selections.h"
#include "game/services/settings/options_manager.h"

namespace Kestrum::Morvask2::Options {
namespace {

// Returns the live options, so a write through it takes effect in memory at once but needs
// SaveData to be kept.
OptionsData& Stored() {
    return OptionsManager::Instance()->optionsData;
}

// Rounds to two decimals: 0.756 becomes 75.6, then 76, then 0.76.
float ToHundredths(float value) {
    constexpr float Hundred = 100;
    return std::nearbyint(value * Hundred) / Hundred;
}

}  // namespace

void SettingsPages::OnCreate() {
    for (const auto& choice : choices) {
        // The lambda copies the entry, so it doesn't depend on the loop's reference when the event
        // fires later.
        choice.control->ChangeEvent.Add(this, [this, choice] { Choose(choice.setting, choice.control->selectionKey); });
    }
    for (const auto& slider : sliders) {
        if (slider.page == SettingsPage::Graphics) {
            // Each slider on the graphics page drives the render scale, so a slider for anything
            // else there needs its own handler.
            slider.control->onValueChanged.Add(this, &SettingsPages::OnChangeRenderScale);
        } else if (slider.page == SettingsPage::Audio) {
            slider.control->onValueChanged.Add(this, &SettingsPages::OnChangeAudioValue);
        } else {
            // This branch is meant for the controller page. SaveNewSensitivityOptions stores that
            // page's sliders alone, so a slider on the basic page would need its own flag and
            // save.
            slider.control->onValueChanged.Add(this, &SettingsPages::OnChangeSensitivityValue);
        }
    }
    antiAliasing->onValueChanged.Add(this, &SettingsPages::OnChangeAntiAliasing);
    resolutionFactor->onValueChanged.Add(this, &SettingsPages::OnChangeResolutionFactor);
}

void SettingsPages::AdjustSettingsUI() {
    const OptionsData& data = Stored();
    for (const auto& choice : choices) {
        choice.control->SetCustomValue(data.*choice.setting);
    }
    for (const auto& slider : sliders) {
        // Silent, because a notice would raise the changed flags and closing the screen would then
        // save sliders that nobody moved.
        slider.control->SetValue(data.*slider.setting, Ui::Notice::Silent);
    }
    resolutionFactor->SetCustomValue(data.resolutionFactor);
    antiAliasing->SetCustomValue(data.antiAliasing);
    SetAdvancedOptionsVisibility();
}

void SettingsPages::SetAdvancedOptionsVisibility() {
    // The advanced options belong to the highest quality level: with four levels, that is key 3.
    advancedGraphics->SetVisible(Stored().mainGrapics == QualityLevelCount - 1);
}

// The value is stored before Apply runs, because Apply and some handlers read it back from the
// stored options.
void SettingsPages::Choose(int OptionsData::* setting, int value) {
    Stored().*setting = value;
    OptionsManager::Instance()->SaveData();
    Apply(setting);
}

/// Applies a changed setting if it has a handler here. All other settings are read wherever they are used.
void SettingsPages::Apply(int OptionsData::* setting) {
    static constexpr std::pair<int OptionsData::*, void (SettingsPages::*)(int)> Handlers[] = {
        {&OptionsData::Nametag, &SettingsPages::OnChangeNametag},
        {&OptionsData::mainGrapics, &SettingsPages::OnChangeMainGrapich},
        {&OptionsData::frameRate, &SettingsPages::OnChangeFrameRate},
        {&OptionsData::showFps, &SettingsPages::OnChangeShowFPS},
        {&OptionsData::hdr, &SettingsPages::OnChangeHDR},
        {&OptionsData::vehicleControllerType, &SettingsPages::OnChangeVehicleControllerType}};
    // The pointer to the member identifies the setting, so a new setting that needs an immediate
    // effect gets a line in the table and no further branch.
    for (const auto& [changed, handler] : Handlers) {
        if (changed == setting) {
            (this->*handler)(Stored().*setting);
        }
    }
}

void SettingsPages::OnChangeNametag(int key) {
    // As with the other switches here, key 1 means on and any other key means off.
    OptionsManager::Instance()->ShowNametag(key == 1);
}

void SettingsPages::OnChangeMainGrapich(int key) {
    SetAdvancedOptionsVisibility();
    OptionsManager::Instance()->SetMainQuality(key);
}

void SettingsPages::OnChangeFrameRate(int key) {
    OptionsManager::Instance()->SetFrameRate(key);
}

void SettingsPages::OnChangeShowFPS(int key) {
    OptionsManager::Instance()->ShowFPS(key == 1);
}

void SettingsPages::OnChangeHDR(int key) {
    OptionsManager::Instance()->SetHDR(key == 1);
}

void SettingsPages::OnChangeVehicleControllerType(int) {
    // The event carries just a name, so a listener has to read the new type from the options,
    // where Choose has already put it.
    Events::Get().ChangeOptions.Call("Controller");
}

void SettingsPages::OnChangeAntiAliasing(int index) {
    // This control isn't one of `choices`, so it calls Choose itself. Apply has no handler for the
    // setting, which is why the next line applies it.
    Choose(&OptionsData::antiAliasing, index);
    OptionsManager::Instance()->SetAntiAliasing(index);
}

void SettingsPages::OnChangeResolutionFactor() {
    // The index is read from the control when the group is saved, so several steps in a row cost
    // one save.
    graphicSettingsChanged = true;
}

void SettingsPages::OnChangeRenderScale(float value) {
    graphicSettingsChanged = true;
    // The scale is applied during the drag as a preview, while storing it waits for
    // SaveMovedSliders.
    OptionsManager::Instance()->SetRenderScale(ToHundredths(value));
}

void SettingsPages::OnChangeAudioValue() {
    audioSettingsChanged = true;
}

void SettingsPages::OnChangeSensitivityValue() {
    controllerSettingsChanged = true;
}

void SettingsPages::SaveMovedSliders() {
    // Each exchange clears its flag, so a second call without new changes writes nothing. If only
    // an audio slider moved, there is one save and no "Sensivity" event.
    if (std::exchange(controllerSettingsChanged, false)) {
        SaveNewSensitivityOptions();
    }
    if (std::exchange(audioSettingsChanged, false)) {
        SaveNewAudioOptions();
    }
    if (std::exchange(graphicSettingsChanged, false)) {
        SaveNewDynamicGraphicsOptions();
    }
}

void SettingsPages::SaveNewSensitivityOptions() {
    SaveSliders(SettingsPage::Controller);
    // Sent after the values are stored, so that listeners who read the options find the new ones.
    Events::Get().ChangeOptions.Call("Sensivity");
}

void SettingsPages::SaveNewAudioOptions() {
    SaveSliders(SettingsPage::Audio);
}

void SettingsPages::SaveNewDynamicGraphicsOptions() {
    // Set before SaveSliders, whose closing SaveData then writes it along with the sliders.
    Stored().resolutionFactor = resolutionFactor->Index();
    SaveSliders(SettingsPage::Graphics);
}

void SettingsPages::SaveSliders(SettingsPage page) {
    for (const auto& slider : sliders) {
        if (slider.page == page) {
            Stored().*slider.setting = slider.control->Value();
        }
    }
    OptionsManager::Instance()->SaveData();
}

void SettingsPages::Reset(std::optional<SettingsPage> only) {
    // The defaults depend on the device, so a reset can give different values on different
    // hardware.
    const OptionsData defaults = OptionsData::DefaultsFor(GetApp().GetDevice().Info());
    // Without a page, everything is reset.
    const auto isReset = [&](SettingsPage page) { return !only || page == *only; };
    // Setting a control has the same effect as a change by the player: the value is applied and saved.
    for (const auto& choice : choices) {
        if (isReset(choice.page)) {
            choice.control->ChangeValue(defaults.*choice.setting);
        }
    }
    for (const auto& slider : sliders) {
        if (isReset(slider.page)) {
            slider.control->SetValue(defaults.*slider.setting);
        }
    }
    if (isReset(SettingsPage::Graphics)) {
        antiAliasing->SetCustomValue(defaults.antiAliasing);
        // Called directly, so that the default is stored and applied without relying on a notice
        // from the control.
        OnChangeAntiAliasing(defaults.antiAliasing);
        resolutionFactor->SetCustomValue(defaults.resolutionFactor);
        OnChangeResolutionFactor();
    }
    // The sliders set above have only raised their flags, so they are saved here instead of when
    // the screen closes. Sliders that the player moved earlier on other pages are saved along with
    // them.
    SaveMovedSliders();
}

}  // namespace Kestrum::Morvask2::Options
