#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/ui/picture.h"
#include "game/base/framework/singleton.h"
#include "game/base/localization/localization_system.h"

namespace Kestrum::Morvask2 {

/// The flags that players and clans carry, with their pictures and names. Ids come from other players too, so an
/// unknown one gives the default flag.
class CountryFlags : public SingletonConfigAsset<CountryFlags> {
public:
    struct CountryFlag {
        /// A localisation key or a country code; in flags from GetFlagLocalised or GetFlagToID, the translated name.
        std::string Name;
        int id = 0;
        int TextureIndex = 0;
        Ui::Picture icon;
        bool hide = false;  ///< Left out of the picker.
    };

    std::vector<CountryFlag> Flags;

    /// Returns all flags with translated names. A call with another language changes the list that was returned before.
    const std::vector<CountryFlag>& GetFlagLocalised(LocalizationSystem::Language language);
    /// Returns the flag with its name in the player's language.
    CountryFlag GetFlagToID(int id) const;
    const Ui::Picture& GetFlagIconToID(int id) const { return Find(id).icon; }

    /// Numbers the flags by their position.
    void SetAutoFlagIndex();

private:
    const CountryFlag& Find(int id) const;

    std::vector<CountryFlag> LocalisedFlags;
    std::optional<LocalizationSystem::Language> LastLocalisedLanguage;
};

}  // namespace Kestrum::Morvask2
