/*
 * Builds the basic, graphics, audio and controller pages of the settings. Each page function makes
 * a PageBuilder for its SettingsPage. The builder creates a row and, in the same call, records the
 * control with a pointer to its OptionsData member in the lists of `manager->ui.pages`, which must
 * therefore be set first. Values are not loaded or saved here. Some controls, such as resolution
 * and language, are not in those lists and are bound to fields of their own.
 */
#include "game/menu/settings/settings_pages.h"

#include "content/screens/settings/settings_tabs.h"
#include "game/base/sound/mixer_controller.h"

namespace Content::Settings {
namespace {

using namespace Kestrum::Morvask2::Options;
using Kestrum::UI::MixerController;
using Kestrum::UI::TripleSelectionUI;

constexpr float ControlWidth = 480;

/// Makes the rows of one page and binds their controls to the settings.
class PageBuilder {
public:
    PageBuilder(const Manager& manager, SettingsPage page) : manager(manager), page(page) {}

    // The control must carry a TripleSelectionUI, because that component goes into the entry. The
    // entry is recorded even if the caller never places the returned row, so call this once for
    // each row that is really shown. On/off settings are stored as int too, so the compiler does
    // not notice a pointer to the wrong int member.
    Ui::Node Choice(const Words& name, const Ui::Node& control, int OptionsData::* setting) const {
        manager->ui.pages->choices.push_back({page, control.Get<TripleSelectionUI>(), setting});
        return SettingRow(name, control);
    }

    // Builds a segmented control with the common width and passes it to the overload above, which
    // keeps the recording of choices in one place.
    Ui::Node Choice(const Words& name, const std::vector<Words>& options, int OptionsData::* setting) const {
        return Choice(name, Segmented(options).Width(ControlWidth), setting);
    }

    // The counterpart of Choice for float settings. The range comes from the slider that the
    // caller made, while the width is set here, so that the sliders of the pages line up.
    Ui::Node Level(const Words& name, const Ui::Node& slider, float OptionsData::* setting) const {
        manager->ui.pages->sliders.push_back({page, slider.Get<Ui::Slider>(), setting});
        return SettingRow(name, slider.Width(ControlWidth));
    }

    /// The page: the rows in a list, and below it the buttons for resetting this page or all.
    Ui::Node Finish(const std::vector<Ui::Node>& rows) const {
        // The divider's negative margin is as large as the plate's side padding, so the line
        // reaches the plate's edges. Neither reset button passes a page: the manager has to know
        // which page is open when the second one is clicked.
        return TabPlate().Children(
            TabList().Children(rows), Divider().Margin({-Theme::Margin, 0}),
            Row({.gap = Theme::WideGap, .justify = Align::End},
                Button("resetAll").Compact().Plain().OnClick(manager, &OptionsUIManager::OnClickResetAllOptions),
                Button("resetPage", "undo").Compact().OnClick(manager, &OptionsUIManager::OnClickResetDynamicOptions)));
    }

private:
    Manager manager;
    // Stored in every entry, because the entries of all pages share the same two lists.
    SettingsPage page;
};

/// A row whose button names the current choice and opens the list.
Ui::Node ListOpener(const Manager& manager, const std::string& name, ChoiceList& list, const std::string& panelName) {
    constexpr float Width = 320;
    // The text is bound to the list's `selectionText`, so the button follows the choice made in
    // the window that it opens.
    const Ui::Node button = Row({.padding = Ui::Edges(Theme::WideGap, 0)},
                                Value().Strong().Grow().Bind(list.selectionText), Icon("chevron-right").Muted());
    // The result is not kept: a node is a handle, and these calls change the button itself. The
    // name "language" gives the node name "language Button".
    button.Named(name + " Button").Background(Theme::Raised).Border(Theme::Line).Size(Width, Theme::ControlHeight);
    // One handler serves both lists, and `panelName` tells it which one to open. The row is bound
    // to `inGameHideOptions`, as is the Account tab, so that they can be hidden together.
    return SettingRow(name, button.OnClick(manager, &OptionsUIManager::LanguageAndRegionChange, panelName))
        .Bind(manager->ui.inGameHideOptions);
}

/// The volume changes while the slider moves, so that the player hears the effect.
Ui::Node VolumeSlider(std::string mixerName) {
    // The range must not start at 0 if the level is turned into decibels: 20 · log10(0.0001) is
    // -80 dB, but the logarithm of 0 has no finite value.
    constexpr float Faintest = 0.0001f;  // the mixer's silence
    const Ui::Node slider = Slider(Faintest, 1, 1, Readout::Share);
    // The controller sits on the slider's own node and keeps the mixer name. It deals with what is
    // heard during the move, while Level records the same slider for the stored setting.
    return slider.OnChange(slider.Add<MixerController>(std::move(mixerName)), &MixerController::SetVolume);
}

// Makes a slider from 5 to 200 percent that starts at 5. It takes whole numbers, although the
// settings it serves are floats.
Ui::Node SensitivitySlider() {
    constexpr float Lowest = 5;
    constexpr float Highest = 200;
    return Slider(Lowest, Highest, Lowest, Readout::Percent).With<Ui::Slider>([](Ui::Slider& slider) {
        slider.wholeNumbers = true;
    });
}

}  // namespace

Ui::Node BasicPage(const Manager& manager) {
    const PageBuilder page(manager, SettingsPage::Basic);
    // The two list openers do not go through the builder, so this page records three choices and
    // no sliders.
    return page.Finish({
        ListOpener(manager, "language", manager->ui.LanguagePanel, "Language"),
        ListOpener(manager, "region", manager->ui.RegionPanel, "Region"),
        page.Choice("optionExperience", OnOff(), &OptionsData::ExperiencePanel),
        page.Choice("optionHitMarker", OnOff(), &OptionsData::HitMarker),
        page.Choice("optionNametag", OnOff(), &OptionsData::Nametag),
    });
}

Ui::Node GraphicsPage(const Manager& manager) {
    constexpr float LowestRenderScale = 0.1f;
    constexpr int ResolutionSteps = 7;
    const PageBuilder page(manager, SettingsPage::Graphics);
    SettingsPages& pages = *manager->ui.pages;

    std::vector<Words> resolutions;
    // Makes the options "1" to "7". They pass through Raw because they are plain numbers and not
    // text keys, like "30" and "60" below.
    for (int step = 1; step <= ResolutionSteps; ++step) {
        resolutions.push_back(Raw(std::to_string(step)));
    }
    // HDR and anti-aliasing share one column, so that `advancedGraphics` can switch both rows at
    // once. This runs before the list below is built, so the HDR entry comes first among this
    // page's recorded choices, although its row is near the end of the page.
    const Ui::Node advanced =
        Column({.gap = 0}, page.Choice("optionHdr", OnOff(), &OptionsData::hdr),
               SettingRow("optionAntiAliasing",
                          Stepper({"samplesOff", "samples2", "samples4", "samples8"}).Bind(pages.antiAliasing)));
    return page.Finish({
        page.Choice("optionQuality", {"qualityLow", "qualityMid", "qualityHigh", "qualityUltra"},
                    &OptionsData::mainGrapics),
        page.Choice("optionFrameRate", {Raw("30"), Raw("60"), "frameRateMax"}, &OptionsData::frameRate),
        page.Choice("optionShowFps", OnOff(), &OptionsData::showFps),
        page.Level("optionRenderScale", Slider(LowestRenderScale, 1, 1, Readout::Share), &OptionsData::renderScale),
        SettingRow("optionResolution", Stepper(resolutions).Bind(pages.resolutionFactor)),
        advanced.Bind(pages.advancedGraphics),
    });
}

Ui::Node AudioPage(const Manager& manager) {
    const PageBuilder page(manager, SettingsPage::Audio);
    // Each row names the same volume twice: the mixer name decides what changes while the slider
    // moves, and the member pointer decides which setting the slider is recorded for. Change them
    // together; "SfxVolume" beside `music`, for example, would compile, but it would move one
    // volume and record another.
    return page.Finish({
        page.Level("volumeMaster", VolumeSlider("MasterVolume"), &OptionsData::masterSound),
        page.Level("volumeEffects", VolumeSlider("SfxVolume"), &OptionsData::sfx),
        page.Level("volumeMusic", VolumeSlider("MusicVolume"), &OptionsData::music),
        page.Level("volumeInterface", VolumeSlider("UIVolume"), &OptionsData::uiSound),
        page.Level("volumeMicrophone", VolumeSlider("MicrophoneVolume"), &OptionsData::microphone),
        page.Level("volumeVoices", VolumeSlider("VoiceVolume"), &OptionsData::speaker),
    });
}

Ui::Node ControllerPage(const Manager& manager) {
    const PageBuilder page(manager, SettingsPage::Controller);
    // A heading is a plain label and is not recorded, so it can be moved without any effect on the
    // settings.
    const auto heading = [](const Words& words) {
        return Label(words).Strong().Capitals().Tint(Theme::Accent).Margin({0, Theme::WideGap, 0, 0});
    };
    // Every sensitivity gets a slider of its own with the same range, so the rows differ only in
    // their words and their member.
    const auto sensitivity = [&](const Words& name, float OptionsData::* setting) {
        return page.Level(name, SensitivitySlider(), setting);
    };
    // The ten sliders are recorded in the order shown, because a braced list is evaluated from
    // left to right. The steering choice goes into the other list.
    return page.Finish({
        heading("sensitivityLook"),
        sensitivity("sensitivityOnFoot", &OptionsData::characterSens),
        sensitivity("sensitivityVehicle", &OptionsData::vehicleSens),
        sensitivity("sensitivityCockpit", &OptionsData::vehicleFPSens),
        heading("sensitivityAim"),
        sensitivity("sensitivityIronSights", &OptionsData::noScopeSens),
        sensitivity("sensitivityHolographic", &OptionsData::redDotHoloSens),
        sensitivity("sensitivity2x", &OptionsData::Scope2xSens),
        sensitivity("sensitivity4x", &OptionsData::Scope4xSens),
        sensitivity("sensitivity6x", &OptionsData::Scope6xSens),
        sensitivity("sensitivity8x", &OptionsData::Scope8xSens),
        sensitivity("sensitivityTurret", &OptionsData::vehWeaponSens),
        page.Choice("optionSteering", {"steeringButtons", "steeringWheel"}, &OptionsData::vehicleControllerType),
    });
}

}  // namespace Content::Settings
