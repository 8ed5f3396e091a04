#pragma once

#include <string>

#include "game/base/framework/singleton.h"
#include "game/services/settings/options_data.h"
#include "rules/game_values.h"

namespace Kestrum::Morvask2::Options {

/// Keeps the player's settings and puts them into force. They are loaded as soon as it is created; after that the
/// record in memory is the truth, and the file is rewritten whole by SaveData.
class OptionsManager final : public Singleton<OptionsManager> {
public:
    static constexpr const char* FileName = "OptionsData.json";

    OptionsData optionsData;
    GameValues::SensivitysType CurrentSensivityType = GameValues::SensivitysType::Menu_Sensivitys;
    /// The look sensitivity of the present view. It follows the event `ChangeSensivityType`.
    float Sensivity = GameValues::DEFUALT_SENSIVITY;

    // These change the record and save it.

    /// The language in use stays as it is for an index that does not exist.
    void ChangeLanguage(int index);
    void ChangeRegion(int index);
    void SetMatchmakingOptions(int mode, int map, int voice);
    /// Agreement 0 is the privacy notice, and 1 the user agreement.
    void SetAgreementValue(int agreementNo, int version);
    void SaveData();

    // These act on the engine and leave the record alone. Their arguments are as in OptionsData.

    /// Raises `ChangeMainQuaility`.
    void SetMainQuality(int index);
    void SetFrameRate(int value);
    void ShowFPS(bool state);
    void SetRenderScale(float value);
    /// This and the next count only at the highest quality.
    void SetHDR(bool state);
    void SetAntiAliasing(int index);
    void ShowNametag(bool state);
    /// Undoes the muffling of a vehicle's cabin.
    void ResetAudioEffects();

    void OnCreate() override;

private:
    void Load();
    void ApplyLanguageAndRegion();
    void ApplyGraphics();
    void ApplyVolumes();
    void ChangeSensivityType(GameValues::SensivitysType newType);
    void ChangeSensivityOptions(const std::string& key);

    bool isLossTold = false;  ///< The player has been told, and no attempt has succeeded since.
};

/// The sign-in scene's way to the language and the region. It also sets the menus' look sensitivity.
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
