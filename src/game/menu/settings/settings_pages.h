#pragma once

#include <optional>
#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/services/settings/options_data.h"

namespace Kestrum::UI {
class HorizontalSelector;
class TripleSelectionUI;
}  // namespace Kestrum::UI

namespace Kestrum::Morvask2::Options {

/// The pages in the order of their tabs.
enum class SettingsPage { Basic, Graphics, Audio, Controller };

/// Connects the controls of the four settings pages with the player's settings. A choice is saved at once, but sliders
/// are saved page by page when the screen closes.
class SettingsPages final : public Component {
public:
    template <class Control, class Value>
    struct Binding {
        SettingsPage page;
        Ref<Control> control;
        Value OptionsData::* setting;
    };

    std::vector<Binding<Kestrum::UI::TripleSelectionUI, int>> choices;
    std::vector<Binding<Ui::Slider, float>> sliders;
    Ref<Kestrum::UI::HorizontalSelector> resolutionFactor;  ///< Saved with the sliders of its page.
    Ref<Kestrum::UI::HorizontalSelector> antiAliasing;
    Ref<Ui::Group> advancedGraphics;  ///< Shown only at the highest quality level.

    /// Sets every control from the settings.
    void AdjustSettingsUI();
    /// Saves each page whose sliders have moved.
    void SaveMovedSliders();
    /// Resets one page, or all four, to the values of a first start.
    void Reset(std::optional<SettingsPage> only);

    void OnCreate() override;

private:
    void Choose(int OptionsData::* setting, int value);
    void Apply(int OptionsData::* setting);
    void OnChangeNametag(int key);
    void OnChangeMainGrapich(int key);
    void OnChangeFrameRate(int key);
    void OnChangeShowFPS(int key);
    void OnChangeHDR(int key);
    void OnChangeVehicleControllerType(int key);
    void OnChangeAntiAliasing(int index);
    void SetAdvancedOptionsVisibility();

    void OnChangeResolutionFactor();
    void OnChangeRenderScale(float value);
    void OnChangeAudioValue();
    void OnChangeSensitivityValue();
    void SaveNewSensitivityOptions();
    void SaveNewAudioOptions();
    void SaveNewDynamicGraphicsOptions();
    void SaveSliders(SettingsPage page);

    // Whether a slider of the page has moved since the page was last saved.
    bool graphicSettingsChanged = false;
    bool audioSettingsChanged = false;
    bool controllerSettingsChanged = false;
};

}  // namespace Kestrum::Morvask2::Options
