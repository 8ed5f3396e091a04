/*
 * Builds the settings for a first start and converts them from and to the JSON text of the
 * settings file. DefaultsFor picks values by device language and memory; Parse then takes that
 * result as the fallback for indices out of range. Parse and ToJson both walk the fields through
 * ForEachSetting, so reading and writing share one list of keys. Parse yields either a complete
 * record or an error, not a partly read one.
 */
#include "game/services/settings/options_data.h"

#include <cmath>
#include <limits>

#include <fmt/core.h>
#include <nlohmann/json.hpp>

#include "engine/core/json.h"
#include "engine/render/quality.h"
#include "game/base/localization/localization_system.h"
#include "game/services/settings/network_regions.h"

namespace Kestrum::Morvask2::Options {
namespace {

using enum LocalizationSystem::Language;
using enum NetworkRegions::Region;

struct LanguageDefaults {
    std::string_view systemLanguage;  ///< ISO 639-1
    LocalizationSystem::Language language;
    NetworkRegions::Region region;
};

// A device language without a row, such as "de", keeps the initial values of OptionsData: language
// 0 and region 3, which is Europe. Several rows combine English with a nearby region, as "ja" does
// with Japan.
constexpr LanguageDefaults AllLanguageDefaults[] = {
    {"af", english, south_africa},   {"ar", english, turkey},  {"be", belarusian, europe}, {"bg", bulgarian, europe},
    {"zh", simplifiedChinese, asia}, {"fr", french, europe},   {"id", endonesian, asia},   {"ja", english, japan},
    {"ko", english, south_korea},    {"pl", polish, europe},   {"pt", portuguese, europe}, {"ro", romanian, europe},
    {"ru", russian, russia},         {"es", spanish, europe},  {"th", english, asia},      {"tr", turkish, turkey},
    {"uk", ukrainian, europe},       {"vi", vietnamese, asia},
};

struct MemoryTier {
    int leastMegabytes;
    int quality;
    float renderScale;
    int resolutionFactor;
};

// The tiers must ascend by memory, because DefaultsFor lets the last matching one win. The first
// starts at 0 so that small devices match too.
constexpr MemoryTier MemoryTiers[] = {{0, 1, 0.5f, 6}, {3000, 2, 0.7f, 3}, {6000, 1, 0.8f, 3}};

/// Calls `visit(key, field)` for every setting, in the order of the file.
///
/// A new setting is missing in the files of players who have played before, and is read as 0. If 0 is wrong, `Parse`
/// must set another value.
template <class Data, class Visit>
void ForEachSetting(Data& data, Visit visit) {
    // These strings are the names in files already saved. If one is changed, the value stored
    // under the old name is ignored and the setting is read as 0.
    visit("Language", data.Language);
    visit("CloudRegion", data.CloudRegion);
    visit("ExperiencePanel", data.ExperiencePanel);
    visit("HitMarker", data.HitMarker);
    visit("Nametag", data.Nametag);
    visit("mainGrapics", data.mainGrapics);
    visit("frameRate", data.frameRate);
    visit("showFps", data.showFps);
    visit("renderScale", data.renderScale);
    visit("resolutionFactor", data.resolutionFactor);
    visit("hdr", data.hdr);
    visit("antiAliasing", data.antiAliasing);
    visit("masterSound", data.masterSound);
    visit("sfx", data.sfx);
    visit("music", data.music);
    visit("uiSound", data.uiSound);
    visit("microphone", data.microphone);
    visit("speaker", data.speaker);
    visit("vehicleControllerType", data.vehicleControllerType);
    visit("characterSens", data.characterSens);
    visit("vehicleSens", data.vehicleSens);
    visit("vehicleFPSens", data.vehicleFPSens);
    visit("noScopeSens", data.noScopeSens);
    visit("redDotHoloSens", data.redDotHoloSens);
    visit("Scope2xSens", data.Scope2xSens);
    visit("Scope4xSens", data.Scope4xSens);
    visit("Scope6xSens", data.Scope6xSens);
    visit("Scope8xSens", data.Scope8xSens);
    visit("vehWeaponSens", data.vehWeaponSens);
    visit("matchMode", data.matchMode);
    visit("matchMap", data.matchMap);
    visit("matchVoice", data.matchVoice);
    visit("privacyVersion", data.privacyVersion);
    visit("userAgrVersion", data.userAgrVersion);
}

/// Returns false if `value` is not a number that the field can hold.
template <class Number>
bool ReadNumber(const Json& value, Number& field) {
    // The range is checked before the cast, because converting a double that doesn't fit an int is
    // undefined. 3000000000 is refused for an int. A fraction is accepted and cut off, so 2.9
    // becomes 2.
    if (!value.is_number() || std::abs(value.get<double>()) > std::numeric_limits<Number>::max()) {
        return false;
    }
    field = static_cast<Number>(value.get<double>());
    return true;
}

void KeepInRange(int& index, int count, int fallback) {
    if (index < 0 || index >= count) {
        index = fallback;
    }
}

}  // namespace

OptionsData OptionsData::DefaultsFor(const DeviceInfo& device) {
    OptionsData data;
    for (const LanguageDefaults& defaults : AllLanguageDefaults) {
        if (defaults.systemLanguage == device.language) {
            data.Language = static_cast<int>(defaults.language);
            data.CloudRegion = static_cast<int>(defaults.region);
        }
    }
    // No break here: each higher tier that matches overwrites the one before. With 4000 MB the
    // tiers 0 and 3000 match, which leaves quality 2, render scale 0.7 and factor 3.
    for (const MemoryTier& tier : MemoryTiers) {
        if (device.memoryMegabytes >= tier.leastMegabytes) {
            data.mainGrapics = tier.quality;
            data.renderScale = tier.renderScale;
            data.resolutionFactor = tier.resolutionFactor;
        }
    }
    return data;
}

Result<OptionsData> OptionsData::Parse(std::string_view json, const OptionsData& defaults) {
    const Result<Json> root = ParseJson(json);
    if (!root) {
        return root.Failure();
    }
    // Looking up a key with a default throws on JSON that isn't an object, so arrays and plain
    // values must be turned away first.
    if (!root->is_object()) {
        return Error{"the settings are not an object"};
    }

    OptionsData data;
    const char* badKey = nullptr;
    // The visit can't stop early, so with several bad values the error names the last one. The
    // pointer stays usable after the loop because the keys are string literals.
    ForEachSetting(data, [&](const char* key, auto& field) {
        if (!ReadNumber(root->value(key, Json(0)), field)) {
            badKey = key;
        }
    });
    if (badKey) {
        return Error{fmt::format("{} is not a usable number", badKey)};
    }

    // Files that are older than this setting lack its key.
    if (!root->contains("Nametag")) {
        data.Nametag = 1;
    }
    // These three select an entry by index, so they must exist. A missing region has already
    // become 0, which is in range and stays Asia; the fallback replaces values such as -1 or 14.
    // Other settings aren't range-checked here.
    KeepInRange(data.Language, LocalizationSystem::LanguageCount, defaults.Language);
    KeepInRange(data.CloudRegion, NetworkRegions::RegionCount, defaults.CloudRegion);
    KeepInRange(data.mainGrapics, QualityLevelCount, defaults.mainGrapics);
    return data;
}

std::string OptionsData::ToJson() const {
    // The text is put together here, because a JSON value would turn 0.7f into 0.699999988079071.
    std::string members;
    // The separator depends on whether anything was written yet, so there is no leading comma:
    // {"Language":0,"CloudRegion":3 and so on. The keys are plain names that need no escaping.
    ForEachSetting(*this, [&](const char* key, auto value) {
        members += fmt::format("{}\"{}\":{}", members.empty() ? "" : ",", key, value);
    });
    return "{" + members + "}";
}

}  // namespace Kestrum::Morvask2::Options
