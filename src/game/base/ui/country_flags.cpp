/*
 * Gives flags their translated names and finds them by id. The translated list is rebuilt only
 * when another language is asked for, while a single flag is translated on each call.
 */
#include "game/base/ui/country_flags.h"

#include <algorithm>

#include "game/base/localization/country_names.h"

namespace Kestrum::Morvask2 {
namespace {

CountryFlags::CountryFlag Localised(CountryFlags::CountryFlag flag, LocalizationSystem::Language language) {
    // The country is tried first because GetLocalisedValue logs an error for an unknown key, as a
    // country code may be.
    std::string name = CountryName(flag.Name, language);
    flag.Name = name.empty() ? LocalizationSystem::GetLocalisedValue(flag.Name) : std::move(name);
    return flag;
}

}  // namespace

const std::vector<CountryFlags::CountryFlag>& CountryFlags::GetFlagLocalised(LocalizationSystem::Language language) {
    // No language is set at first, so the first call builds the list.
    if (LastLocalisedLanguage != language) {
        LocalisedFlags.clear();
        for (const CountryFlag& flag : Flags) {
            LocalisedFlags.push_back(Localised(flag, language));
        }
        LastLocalisedLanguage = language;
    }
    return LocalisedFlags;
}

CountryFlags::CountryFlag CountryFlags::GetFlagToID(int id) const {
    CountryFlag flag = Localised(Find(id), LocalizationSystem::GetLanguage());
    flag.hide = false;
    return flag;
}

void CountryFlags::SetAutoFlagIndex() {
    int position = 0;
    for (CountryFlag& flag : Flags) {
        flag.id = position;
        flag.TextureIndex = position++;
    }
}

const CountryFlags::CountryFlag& CountryFlags::Find(int id) const {
    const auto found = std::ranges::find(Flags, id, &CountryFlag::id);
    // The first flag is the default, so the list must not be empty: at(0) would throw.
    return found != Flags.end() ? *found : Flags.at(0);
}

}  // namespace Kestrum::Morvask2
