#pragma once

#include <string>
#include <string_view>

#include "engine/core/device.h"
#include "engine/core/result.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Options {

/// The player's settings. The fields' names and order are those of the keys in the settings file. Switches are 1 for on
/// and 0 for off.
struct OptionsData {
    int Language = 0;     ///< LocalizationSystem::Language
    int CloudRegion = 3;  ///< NetworkRegions::Region
    int ExperiencePanel = 1;
    int HitMarker = 1;
    int Nametag = 1;

    int mainGrapics = 1;  ///< The quality level, 0..3.
    int frameRate = 0;    ///< 0 for 30 frames a second, 1 for 60, 2 for no limit.
    int showFps = 0;
    float renderScale = 0.7f;  ///< 0.1..1
    int resolutionFactor = 3;  ///< Only stored.
    int hdr = 0;
    int antiAliasing = 0;  ///< 0 for off; 1, 2 and 3 for 2, 4 and 8 samples.

    // Linear, 0..1.
    float masterSound = 1;
    float sfx = 1;
    float music = 1;
    float uiSound = 1;
    float microphone = 1;
    float speaker = 1;

    int vehicleControllerType = 0;

    // Percent of the full look sensitivity.
    float characterSens = 100;
    float vehicleSens = 100;
    float vehicleFPSens = 100;
    float noScopeSens = 100;
    float redDotHoloSens = 50;
    float Scope2xSens = 30;
    float Scope4xSens = 14;
    float Scope6xSens = 12;
    float Scope8xSens = 10;
    float vehWeaponSens = 50;

    // The last choices in quick play.
    int matchMode = 0;
    int matchMap = 0;
    int matchVoice = 0;

    // The versions of the agreements that the player has accepted.
    int privacyVersion = 0;
    int userAgrVersion = 0;

    /// Returns the settings for a first start, which depend on the device's language and memory.
    static OptionsData DefaultsFor(const DeviceInfo& device);
    /// Reads a missing key as 0, but as 1 for name tags. An invalid language, region or quality level is replaced by
    /// that of `defaults`.
    static Result<OptionsData> Parse(std::string_view json, const OptionsData& defaults);
    /// One flat object without white space.
    std::string ToJson() const;

    bool operator==(const OptionsData&) const = default;
};

}  // namespace Kestrum::Morvask2::Options
