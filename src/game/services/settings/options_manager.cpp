/*
 * Loads the player's settings at creation, applies them to the language, region, renderer and
 * audio mixer, and saves changes. The public methods fall into two groups: some change optionsData
 * and write the file, others change just the engine, so a caller that wants a lasting graphics
 * change must also update the record and call SaveData. The look sensitivity is derived from the
 * current view type and its percentage, and is recomputed when an event reports a change of
 * either. SystemConfigMobile forwards the choices of its scene to the manager.
 */
#include "game/services/settings/options_manager.h"

#include <optional>

#include "engine/audio/audio_mixer.h"
#include "engine/core/log.h"
#include "engine/render/renderer.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/sound/mixer_controller.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/services/settings/network_regions.h"
#include "game/services/settings/option_helpers.h"
#include "game/services/settings/terms_content.h"

namespace Kestrum::Morvask2::Options {
namespace {

using GameValues::SensivitysType;
using Kestrum::UI::MainMenuNotification;
using Kestrum::UI::MixerController;

constexpr float FullPercent = 100;
// The position is the stored setting: frameRate 1 gives a cap of 60. New entries belong at the
// end, or saved settings would change their meaning.
constexpr int FrameCaps[] = {30, 60, 999};    ///< frames a second, by OptionsData::frameRate
constexpr int SampleCounts[] = {1, 2, 4, 8};  ///< by OptionsData::antiAliasing

// Menus use the full sensitivity whatever the player has set. A type without a case yields
// nothing, and the caller then keeps the sensitivity it had.
std::optional<float> PercentFor(SensivitysType type, const OptionsData& data) {
    switch (type) {
        case SensivitysType::Menu_Sensivitys: return FullPercent;
        case SensivitysType::Player_TPS_Free: return data.characterSens;
        case SensivitysType::Vehicle_TPS_Free: return data.vehicleSens;
        case SensivitysType::Vehicle_FPS_Free: return data.vehicleFPSens;
        case SensivitysType::Vehicle_Weapon: return data.vehWeaponSens;
        case SensivitysType::Weapon_Ironsight: return data.noScopeSens;
        case SensivitysType::Weapon_Holographic: return data.redDotHoloSens;
        case SensivitysType::Weapon_2x: return data.Scope2xSens;
        case SensivitysType::Weapon_4x: return data.Scope4xSens;
        case SensivitysType::Weapon_6x: return data.Scope6xSens;
        case SensivitysType::Weapon_8x: return data.Scope8xSens;
    }
    return std::nullopt;
}

// Takes the last level as the highest, so the list must be in ascending order and not empty.
QualityLevel& HighestQuality() {
    return Shared<Renderer>().qualityLevels.back();
}

}  // namespace

void OptionsManager::OnCreate() {
    Events::Get().ChangeSensivityType.Add(this, &OptionsManager::ChangeSensivityType);
    Events::Get().ChangeOptions.Add(this, &OptionsManager::ChangeSensivityOptions);
    GetApp().GetDevice().KeepAwake(true);
    // Loading comes before the Apply methods, because they read optionsData.
    Load();
    ApplyLanguageAndRegion();
    ApplyGraphics();
    ApplyVolumes();
}

void OptionsManager::Load() {
    const Storage& storage = GetApp().GetStorage();
    // The device defaults are set first because they serve three cases: the first start, a file
    // that can't be read, and single indices that Parse has to replace.
    optionsData = OptionsData::DefaultsFor(GetApp().GetDevice().Info());
    if (!storage.Exists(FileName)) {
        Log::Warning("OptionsData not found, creating new...");
        SaveData();
        return;
    }

    const Result<std::string> text = storage.Read(FileName);
    // A failed read and a failed parse end in the same error branch, which leaves the device
    // defaults in use.
    const Result<OptionsData> stored = text ? OptionsData::Parse(*text, optionsData) : text.Failure();
    if (!stored) {
        // The file is not replaced yet, because the failure may be temporary.
        Log::Error("OptionsData.json Dosyasi okuma sırasında hata aldı. ({})", stored.Failure().message);
        return;
    }
    optionsData = *stored;
}

void OptionsManager::SaveData() {
    const Result<> written = GetApp().GetStorage().Write(FileName, optionsData.ToJson());
    if (written) {
        // A success arms the notice again, so a later series of failures is told once more.
        isLossTold = false;
        return;
    }
    Log::Error("The settings cannot be saved: {}", written.Failure().message);
    // The player is told only once, because resetting all settings saves the file several times.
    if (FindComponent<MainMenuNotification>() && !std::exchange(isLossTold, true)) {
        // Reached only if a notification component exists. The flag is left alone otherwise, so a
        // failure in a scene without one doesn't use up the single notice.
        MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue("settingsNotSaved"),
                                               Kestrum::UI::PlayerNotificationType::negative);
    }
}

void OptionsManager::ApplyLanguageAndRegion() {
    LocalizationSystem::SetLanguage(static_cast<LocalizationSystem::Language>(optionsData.Language));
    NetworkRegions::SetRegion(optionsData.CloudRegion);
}

void OptionsManager::ApplyGraphics() {
    SetMainQuality(optionsData.mainGrapics);
    SetFrameRate(optionsData.frameRate);
    ShowFPS(optionsData.showFps == 1);
    SetRenderScale(optionsData.renderScale);
    SetHDR(optionsData.hdr == 1);
    SetAntiAliasing(optionsData.antiAliasing);
}

void OptionsManager::ApplyVolumes() {
    // The settings are linear from 0 to 1, but the mixer parameters are set in decibels, hence the
    // conversion. The speaker setting controls the parameter VoiceVolume.
    AudioMixer& mixer = Shared<AudioMixer>();
    mixer.SetFloat("MasterVolume", MixerController::ToDecibels(optionsData.masterSound));
    mixer.SetFloat("MusicVolume", MixerController::ToDecibels(optionsData.music));
    mixer.SetFloat("SfxVolume", MixerController::ToDecibels(optionsData.sfx));
    mixer.SetFloat("UIVolume", MixerController::ToDecibels(optionsData.uiSound));
    mixer.SetFloat("MicrophoneVolume", MixerController::ToDecibels(optionsData.microphone));
    mixer.SetFloat("VoiceVolume", MixerController::ToDecibels(optionsData.speaker));
}

void OptionsManager::ChangeLanguage(int index) {
    // The check protects the cast to the enum. The index is recorded either way, and Parse
    // replaces one that doesn't exist at the next load.
    if (index >= 0 && index < LocalizationSystem::LanguageCount) {
        LocalizationSystem::SetLanguage(static_cast<LocalizationSystem::Language>(index));
    }
    optionsData.Language = index;
    SaveData();
}

void OptionsManager::ChangeRegion(int index) {
    NetworkRegions::SetRegion(index);
    optionsData.CloudRegion = index;
    SaveData();
}

void OptionsManager::SetMatchmakingOptions(int mode, int map, int voice) {
    optionsData.matchMode = mode;
    optionsData.matchMap = map;
    optionsData.matchVoice = voice;
    SaveData();
}

void OptionsManager::SetAgreementValue(int agreementNo, int version) {
    // Another agreement number changes neither version, though the file is still written.
    if (agreementNo == TermsContent::Privacy) {
        optionsData.privacyVersion = version;
    } else if (agreementNo == TermsContent::UserAgreement) {
        optionsData.userAgrVersion = version;
    }
    SaveData();
}

void OptionsManager::SetMainQuality(int index) {
    Shared<Renderer>().SetQualityIndex(index);
    Events::Get().ChangeMainQuaility.Call();
}

void OptionsManager::SetFrameRate(int value) {
    // A value outside the table leaves the current cap in place.
    if (value >= 0 && value < std::ssize(FrameCaps)) {
        Shared<Renderer>().frameCap = FrameCaps[value];
    }
}

void OptionsManager::ShowFPS(bool state) {
    // The counter may be absent from the scene. That loses nothing for a saved setting, because
    // the helper reads the record itself when it starts.
    if (const auto counter = FindComponent<Kestrum::UI::StatsCanvasHelper>()) {
        counter->SetShowFps(state);
    }
}

void OptionsManager::SetRenderScale(float value) {
    constexpr float LowestSetting = 0.1f;
    constexpr float LowestScale = 0.3f;
    constexpr float HighestScale = 0.9f;
    // Clamping first keeps the result between 0.3 and 0.9. A setting of 0 counts as 0.1 and gives
    // 0.3, while the full setting 1 gives 0.9.
    const float setting = std::clamp(value, LowestSetting, 1.0f);
    // The scale goes to every level, not just the current one, so it still holds after a change of
    // quality.
    for (QualityLevel& level : Shared<Renderer>().qualityLevels) {
        level.renderScale = ExtensionMethods::Remap(setting, LowestSetting, 1, LowestScale, HighestScale);
    }
}

void OptionsManager::SetHDR(bool state) {
    HighestQuality().hdr = state;
}

void OptionsManager::SetAntiAliasing(int index) {
    // Unlike the frame rate, an unknown index doesn't keep the old value but falls back to 1
    // sample, which means off. Index 2 gives 4 samples.
    HighestQuality().samples = index >= 0 && index < std::ssize(SampleCounts) ? SampleCounts[index] : 1;
}

void OptionsManager::ShowNametag(bool state) {
    // Inactive helpers are included because their OnStart may already have run, and they would
    // otherwise reappear with the old state.
    for (const auto& helper : FindComponents<Kestrum::UI::NametagOptionHelper>(Inactive::Include)) {
        helper->SetNametag(state);
    }
}

void OptionsManager::ResetAudioEffects() {
    // In decibels, 0 leaves the exterior sound at its normal level, while the low-pass effect is
    // turned down to silence.
    Shared<AudioMixer>().SetFloat("ExteriorVolume", 0);
    Shared<AudioMixer>().SetFloat("ExteriorLowpassWet", MixerController::Silence);
}

void OptionsManager::ChangeSensivityType(SensivitysType newType) {
    // The type is remembered so that ChangeSensivityOptions can repeat the calculation after the
    // player moves a slider.
    CurrentSensivityType = newType;
    if (const std::optional<float> percent = PercentFor(newType, optionsData)) {
        // A stored percentage scales the base value: with Scope4xSens at 14, the 4x scope gets
        // 0.14 times DEFUALT_SENSIVITY.
        Sensivity = GameValues::DEFUALT_SENSIVITY * *percent / FullPercent;
    }
    // Raised after Sensivity is updated, so that listeners read the new value.
    Events::Get().ChangeSensivity.Call();
}

void OptionsManager::ChangeSensivityOptions(const std::string& key) {
    // Other keys concern settings that don't enter this calculation. The changed percentage must
    // be in optionsData before the event is raised.
    if (key == "Sensivity") {
        ChangeSensivityType(CurrentSensivityType);
    }
}

void SystemConfigMobile::OnStart() {
    // The manager subscribes to this event in OnCreate, so it must exist by now for the call to
    // reach it.
    Events::Get().ChangeSensivityType.Call(SensivitysType::Menu_Sensivitys);
}

void SystemConfigMobile::ChangeLanguage(int languageIndex) {
    OptionsManager::Instance()->ChangeLanguage(languageIndex);
    // The event follows the change, so listeners that fetch their texts again get the new
    // language.
    Events::Get().ChangeLanguageEvent.Call();
}

void SystemConfigMobile::ChangeRegion(int regionIndex) {
    OptionsManager::Instance()->ChangeRegion(regionIndex);
}

}  // namespace Kestrum::Morvask2::Options
