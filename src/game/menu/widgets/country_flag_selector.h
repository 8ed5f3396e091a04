#pragma once

#include <array>
#include <functional>
#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/ui/country_flags.h"

namespace Kestrum::Morvask2::UI {

class CountryFlagSelector;

/// One flag of the picker.
class CountryFlagEntry final : public Component {
public:
    Ref<Ui::Text> countryName;
    Ref<Ui::Image> flagIcon;
    Ref<Entity> highlight;

    int Id() const { return id; }
    void SetupFlag(const CountryFlags::CountryFlag& flag, Ref<CountryFlagSelector> manager);
    void SetHighlight(bool state);
    void OnClick();

private:
    Ref<CountryFlagSelector> selectorManager;
    int id = 0;
};

struct CountryFlagSelectorUI {
    Ref<Ui::Popup> main;
    Ref<Ui::ScrollView> scroll;
    Ref<Entity> flagsList;
    Template flagEntry;
    std::array<Ref<Entity>, 2> SearchStateIcons;  ///< The icons before and during a search.
    Ref<Ui::TextInput> SearchInputField;
    Ref<Entity> noMatches;
    Ref<Entity> loading;
};

/// The searchable list of flags. It stays open after a choice.
class CountryFlagSelector final : public Component {
public:
    /// The purpose for which the flag is chosen.
    struct Owner {
        std::function<int()> currentFlag;
        std::function<void(int flagId)> setFlag;
        std::function<void()> changed;  ///< Called when the new flag is in force.
        bool savesProfile = false;      ///< The choice takes effect only if the server stores it.
    };

    /// For the flag of a new player. The gateway stores it together with the character.
    static Owner NewSoldierOwner(std::function<void()> changed);
    /// For the player's own flag, which is stored after each choice.
    static Owner ProfileOwner(std::function<void()> changed);

    CountryFlagSelectorUI ui;

    /// Opens the selector for a new owner.
    void RequestFlagSelectorOpen(Owner requester);
    void OnChangeSearchInput(const std::string& value);
    void OnClickCancelSearch();
    void OnClickCloseSelector();
    Task<> OnClickFlag(int flagId);

    const std::vector<Ref<CountryFlagEntry>>& CurrentFlagUIEntrys() const { return entries; }

private:
    void SortFlagAlphabet();
    void SortFlagSearchKey(const std::string& value);
    void Fill(const std::vector<CountryFlags::CountryFlag>& flags);
    void ClearList();
    void CancelSearch();
    void ResetSearch();
    void ShowSearchState(bool searching);
    void RefreshHighlights();

    Owner owner;
    std::vector<Ref<CountryFlagEntry>> entries;
};

}  // namespace Kestrum::Morvask2::UI
