#pragma once

#include <string>

#include "game/base/framework/singleton.h"
#include "game/services/settings/options_data.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2::Options {

/// Keeps the player's settings and applies them. The file is read only when the manager is created. Later changes are
/// made in memory, and SaveData rewrites the whole file.
class OptionsManager final : public Singleton<OptionsManager> {
public:
    static constexpr const char* FileName = "OptionsData.json";

    OptionsData optionsData;
    GameValues::SensivitysType CurrentSensivityType = GameValues::SensivitysType::Menu_Sensivitys;
    /// The look sensitivity of the current view, which the event `ChangeSensivityType` sets.
    float Sensivity = GameValues::DEFUALT_SENSIVITY;

    // The next functions change the record and save it.

    /// An index that does not exist leaves the language in use unchanged.
    void ChangeLanguage(int index);
    void ChangeRegion(int index);
    void SetMatchmakingOptions(int mode, int map, int voice);
    /// Agreement 0 is the privacy notice, and 1 the user agreement.
    void SetAgreementValue(int agreementNo, int version);
    void SaveData();

    // The next functions change the engine but not the record. Their arguments are as in OptionsData.

    /// Raises `ChangeMainQuaility`.
    void SetMainQuality(int index);
    void SetFrameRate(int value);
    void ShowFPS(bool state);
    void SetRenderScale(float value);
    /// HDR and anti-aliasing apply only at the highest quality level.
    void SetHDR(bool state);
    void SetAntiAliasing(int index);
    void ShowNametag(bool state);
    /// Removes the muffled sound of a vehicle's cabin.
    void ResetAudioEffects();

    void OnCreate() override;

private:
    void Load();
    void ApplyLanguageAndRegion();
    void ApplyGraphics();
    void ApplyVolumes();
    void ChangeSensivityType(GameValues::SensivitysType newType);
    void ChangeSensivityOptions(const std::string& key);

    bool isLossTold = false;  ///< Whether the player was told that saving has failed. Reset by the next success.
};

/// Lets the sign-in scene change the language and the region. Also sets the look sensitivity for menus.
class SystemConfigMobile final : public Component {
public:
    /// Raises `ChangeLanguageEvent`.
    void ChangeLanguage(int languageIndex);
    void ChangeRegion(int regionIndex);

    void OnStart() override;
};

}  // namespace Kestrum::Morvask2::Options

namespace Kestrum::Morvask2 {
using Options::OptionsData;
using Options::OptionsManager;
}  // namespace Kestrum::Morvask2
