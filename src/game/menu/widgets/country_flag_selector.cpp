/*
 * Fills a popup with flags, filters them by a search text and applies the player's choice. An
 * `Owner` supplies the functions that read and set the flag, so the same list serves a new player
 * and an existing profile. Opening, searching and cancelling all end in Fill, which replaces every
 * entry and then marks the current flag. An owner must be set before that, because the highlight
 * asks it for the flag.
 */
#include "game/menu/widgets/country_flag_selector.h"

#include <algorithm>

#include "engine/core/collation.h"
#include "engine/core/text.h"
#include "engine/scene/scene.h"
#include "engine/ui/ui.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "rules/flags.h"

namespace Kestrum::Morvask2::UI {
namespace {

using CountryFlag = CountryFlags::CountryFlag;

constexpr double PauseAfterSavingSeconds = 2.5;

std::vector<CountryFlag> LocalisedFlags() {
    return CountryFlags::Instance()->GetFlagLocalised(LocalizationSystem::GetLanguage());
}

/// Returns the flags whose name contains the text, whatever its case and accents.
std::vector<CountryFlag> SearchFlags(std::string_view userInput, std::vector<CountryFlag> flags) {
    const std::string wanted = CollationKey(Trim(userInput));
    std::erase_if(flags,
                  [&](const CountryFlag& flag) { return CollationKey(flag.Name).find(wanted) == std::string::npos; });
    return flags;
}

}  // namespace

void CountryFlagEntry::SetupFlag(const CountryFlag& flag, Ref<CountryFlagSelector> manager) {
    countryName->SetLiteral(flag.Name);
    flagIcon->SetPicture(flag.icon);
    id = flag.id;
    selectorManager = manager;
}

void CountryFlagEntry::SetHighlight(bool state) {
    highlight->SetActive(state);
}

void CountryFlagEntry::OnClick() {
    // The routine is started on the selector rather than on this entry, because a rebuilt list
    // destroys the entry while the flag may still be being saved.
    selectorManager->Start(selectorManager->OnClickFlag(id));
}

CountryFlagSelector::Owner CountryFlagSelector::NewSoldierOwner(std::function<void()> changed) {
    return {.currentFlag = [] { return UserData::Instance()->GetCountryFlag(); },
            .setFlag = [](int flagId) { UserData::Instance()->SetCountryFlag(flagId); },
            .changed = std::move(changed)};
}

CountryFlagSelector::Owner CountryFlagSelector::ProfileOwner(std::function<void()> changed) {
    Owner profile = NewSoldierOwner(std::move(changed));
    // This makes OnClickFlag wait for the server and put the old flag back on failure.
    profile.savesProfile = true;
    return profile;
}

void CountryFlagSelector::RequestFlagSelectorOpen(Owner requester) {
    owner = std::move(requester);
    ui.main->Open();
    SortFlagAlphabet();
}

void CountryFlagSelector::SortFlagAlphabet() {
    const int current = owner.currentFlag();
    const auto place = [current](const CountryFlag& flag) {
        // False sorts before true, so the default flag comes first, then the current one, then the
        // rest by name. The id settles equal names, which keeps the order the same each time.
        return std::tuple(flag.id != Rules::DefaultFlag, flag.id != current, CollationKey(flag.Name), flag.id);
    };
    std::vector<CountryFlag> flags = LocalisedFlags();
    std::ranges::sort(flags, {}, place);
    Fill(flags);
}

void CountryFlagSelector::SortFlagSearchKey(const std::string& value) {
    // Unlike the full list, the matches keep the order in which the flags are supplied.
    Fill(SearchFlags(value, LocalisedFlags()));
}

void CountryFlagSelector::Fill(const std::vector<CountryFlag>& flags) {
    ClearList();
    for (const CountryFlag& flag : flags) {
        if (!flag.hide) {
            entries.push_back(Instantiate(ui.flagEntry, {.parent = ui.flagsList}).Get<CountryFlagEntry>());
            entries.back()->SetupFlag(flag, this);
        }
    }
    // Counts the entries and not the flags, so a search that finds only hidden flags also reports
    // no matches.
    ui.noMatches->SetActive(entries.empty());
    ui.scroll->ScrollToStart();
    RefreshHighlights();
}

void CountryFlagSelector::ClearList() {
    // The references go first, so that none is left to a destroyed entry.
    entries.clear();
    ui.flagsList->DestroyChildren();
}

void CountryFlagSelector::RefreshHighlights() {
    const int current = owner.currentFlag();
    for (const Ref<CountryFlagEntry>& entry : entries) {
        entry->SetHighlight(entry->Id() == current);
    }
}

void CountryFlagSelector::OnChangeSearchInput(const std::string& value) {
    if (value.empty()) {
        CancelSearch();
    } else {
        ShowSearchState(true);
        SortFlagSearchKey(value);
    }
}

void CountryFlagSelector::CancelSearch() {
    ShowSearchState(false);
    SortFlagAlphabet();
}

void CountryFlagSelector::OnClickCancelSearch() {
    ResetSearch();
    SortFlagAlphabet();
}

void CountryFlagSelector::OnClickCloseSelector() {
    ui.main->Close();
    ResetSearch();
    ClearList();
}

void CountryFlagSelector::ResetSearch() {
    // The change is silent so that OnChangeSearchInput does not build the list as well when the
    // search is cancelled.
    ui.SearchInputField->SetText("", Ui::Notice::Silent);
    ui.SearchInputField->EndEdit();
    ShowSearchState(false);
}

void CountryFlagSelector::ShowSearchState(bool searching) {
    ui.SearchStateIcons[0]->SetActive(!searching);
    ui.SearchStateIcons[1]->SetActive(searching);
}

Task<> CountryFlagSelector::OnClickFlag(int flagId) {
    // A copy, because `owner` changes if the selector is opened again while the flag is being saved.
    const Owner chooser = owner;
    const int previous = chooser.currentFlag();
    if (flagId == previous) {
        co_return;
    }
    // SetSoldierFlag is given no id, so the new flag must be set before the call. In a change from
    // 3 to 8 that the server refuses, 3 is set again, and neither `changed` nor the highlights are
    // touched.
    chooser.setFlag(flagId);
    if (chooser.savesProfile) {
        ui.loading->SetActive(true);
        if (!co_await DBManager::Instance()->SetSoldierFlag()) {
            chooser.setFlag(previous);
            ui.loading->SetActive(false);
            Kestrum::UI::MainMenuNotification::SendFailure();
            co_return;
        }
    }
    chooser.changed();
    // Reads the present `owner` and not `chooser`, because the list on screen belongs to whoever
    // opened the selector last.
    RefreshHighlights();
    if (chooser.savesProfile) {
        co_await Delay::Real(PauseAfterSavingSeconds);
        ui.loading->SetActive(false);
    }
}

}  // namespace Kestrum::Morvask2::UI
