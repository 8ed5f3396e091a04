/*
 * Fills two lists of clans, the newest ones and the results of a search, and shows one of them at
 * a time. Both go through the same steps: Reset shows the loading indicator, a routine reads the
 * clans, and ListClans or ShowMessage ends the loading. The routines are kept in `reading` and
 * `searching`, so that a reset or a change of the list can stop them. The newest clans are also
 * stored in the clan manager, from which LoadOtherClansPage lists them without a download.
 */
#include "game/menu/clan/clan_browser.h"

#include <algorithm>
#include <set>

#include "engine/core/letter_case.h"
#include "engine/core/text.h"
#include "engine/scene/scene.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/clan/clan_entry.h"
#include "game/menu/clan/clan_manager.h"
#include "game/menu/clan/squad_info_panel.h"
#include "game/services/gateway/db_manager.h"
#include "rules/clan_limits.h"

namespace Kestrum::Morvask2::Clan {
namespace {

/// Ignores case.
bool BeginsWith(std::string_view name, std::string_view typed) {
    return ToLower(name).starts_with(ToLower(typed));
}

/// Returns the name prefixes to search for. The database distinguishes capitals, but few players type them. So the
/// search also tries the first word and its first two letters with other capitals. The results are filtered afterwards.
std::set<std::string> BeginningsFor(const std::string& typed) {
    // For "red Fox" the word is "red", and the set holds the typed text, red, RED, Red, rED, re,
    // RE, Re and rE. Without a space, `find` returns npos and the whole text is the word. The set
    // drops repeated forms: "r" gives only r and R.
    const std::string word = ToLower(typed.substr(0, typed.find(' ')));
    const std::string first(TruncateUtf16(word, 1));
    std::set<std::string> beginnings{typed};
    for (const std::string& text : {word, std::string(TruncateUtf16(word, 2))}) {
        const std::string rest = text.substr(first.size());
        beginnings.insert({text, ToUpper(text), ToUpper(first) + rest, first + ToUpper(rest)});
    }
    return beginnings;
}

}  // namespace

// ---- The newest clans

void ClanBrowser::ResetPage() {
    reading.Stop();
    searchInputfield->EndEdit();
    searchInputfield->SetText("", Ui::Notice::Silent);
    ShowList(recommendClans);
    Reset(recommendClans);
    // Has to follow ShowList, which enables the refresh button for this list.
    SetBusy(true);
}

void ClanBrowser::InitRecommendedClans() {
    ResetPage();
    reading = Start(GetRecommendClans(false));
}

void ClanBrowser::LoadOtherClansPage() {
    if (clanManager->RecommendClans.empty()) {
        InitRecommendedClans();
        return;
    }
    ResetPage();
    ListClans(recommendClans, clanManager->RecommendClans);
    SetBusy(false);
}

void ClanBrowser::OnClickRefreshButton() {
    ResetPage();
    reading = Start(GetRecommendClans(static_cast<bool>(recommendClans.infoPanel->joinOptions)));
}

Task<> ClanBrowser::GetRecommendClans(bool refreshesInvites) {
    const Ref<ClanGateway> clans = DBManager::Instance()->clans;
    // The invites are read before the clans. If that fails, the clans are not requested and the
    // list shows the error.
    const bool isOnline = refreshesInvites ? co_await clans->RefreshClanInvites() : co_await clans->ReadClanInvites();
    const auto newest = isOnline ? co_await clans->GetRecommendClans() : std::nullopt;
    if (newest) {
        clanManager->RecommendClans = *newest;
        ListClans(recommendClans, *newest);
    } else {
        ShowMessage(recommendClans, "sww");
    }
    SetBusy(false);
}

/// Disables searching and refreshing while the newest clans are being read.
void ClanBrowser::SetBusy(bool state) {
    searchState[0]->SetInteractable(!state);
    searchInputfield->SetInteractable(!state);
    refreshButton->SetInteractable(!state);
}

// ---- The search

void ClanBrowser::OnClickSearchSquadButton() {
    const std::string text = CorrectName(searchInputfield->GetText());
    // A search has to wait for the newest clans, because the end of that routine enables the
    // refresh button, which stays disabled beside search results.
    if (reading.IsRunning() || text.empty() || Utf16Length(text) > LongestName) {
        return;
    }
    ShowList(searchClans);
    Reset(searchClans);
    searching = Start(Search(text));
}

Task<> ClanBrowser::Search(std::string text) {
    const Ref<ClanGateway> clans = DBManager::Instance()->clans;
    std::vector<Future<std::optional<ClanGateway::ClanMap>>> answers;
    if (Utf16Length(text) <= LongestTag) {
        answers.push_back(Start(clans->SearchClanWithTag(CorrectTag(text))));
    }
    // All requests are started before the first answer is awaited, so they do not wait for one
    // another.
    for (const std::string& beginning : BeginningsFor(text)) {
        answers.push_back(Start(clans->SearchClan(beginning)));
    }
    ClanGateway::ClanMap found;
    for (const auto& answer : answers) {
        const std::optional<ClanGateway::ClanMap> some = co_await answer;
        // One failed request ends the search with an error, since a partial list would look
        // complete.
        if (!some) {
            ShowMessage(searchClans, "sww");
            co_return;
        }
        for (const auto& [id, clan] : *some) {
            const Summary& summary = clan.Profile.Summary;
            const bool fits = BeginsWith(summary.Name, text) || BeginsWith(summary.Tag, text);
            // Several prefixes can find the same clan, as "Re" and "Red" both find "Red Fox", so
            // only its first copy is kept. For the typed text "red", `fits` drops a clan such as
            // "Reef" that came from "Re".
            if (fits && std::ranges::find(found, id, &ClanGateway::ClanMap::value_type::first) == found.end()) {
                found.emplace_back(id, clan);
            }
        }
    }
    ListClans(searchClans, found);
}

void ClanBrowser::OnClickCancelSearchClanButton() {
    searchInputfield->EndEdit();
    searchInputfield->SetText("", Ui::Notice::Silent);
    OnChangeClanSearchInputfield();
}

void ClanBrowser::OnChangeClanSearchInputfield() {
    ShowList(recommendClans);
}

// ---- The lists

/// Shows the newest clans or the results of a search, which cannot be refreshed.
void ClanBrowser::ShowList(SearchList& shown) {
    // Ends an unfinished search, so that its late answer cannot fill the list after the player has
    // left it or begun another search.
    searching.Stop();
    const bool isSearch = &shown == &searchClans;
    recommendClans.main->SetActive(!isSearch);
    searchClans.main->SetActive(isSearch);
    searchState[0]->GetEntity().SetActive(!isSearch);
    searchState[1]->GetEntity().SetActive(isSearch);
    refreshButton->SetInteractable(!isSearch);
}

void ClanBrowser::Reset(SearchList& list) {
    list.list->SetActive(false);
    list.info->SetActive(false);
    list.loading->SetActive(true);
    list.infoPanel->Reset(true);
}

void ClanBrowser::ShowMessage(SearchList& list, const char* key) {
    list.infoText->SetText(LocalizationSystem::GetLocalisedValue(key));
    list.info->SetActive(true);
    list.loading->SetActive(false);
    list.infoPanel->Reset(false);
}

// The clans are taken by value, because the list keeps them while the clan manager's own copy must
// remain for later pages.
void ClanBrowser::ListClans(SearchList& list, ClanGateway::ClanMap clans) {
    list.clans = std::move(clans);
    // The old rows go before the test for an empty result, so none of them remain when only a
    // message is shown.
    list.entries.clear();
    list.listTransform->DestroyChildren();
    if (list.clans.empty()) {
        ShowMessage(list, "noResult");
        return;
    }
    for (const auto& [clanId, clan] : list.clans) {
        const Ref<ClanEntry> entry = Instantiate(entryTemplate, {.parent = list.listTransform}).Get<ClanEntry>();
        // The callback copies the id, because the next ListClans replaces the map to which
        // `clanId` refers.
        entry->Setup(clanId, clan, [this, &list, id = clanId] { Select(list, id); });
        list.entries.push_back(entry);
    }
    list.list->SetActive(true);
    list.loading->SetActive(false);
    Select(list, list.clans.front().first);
}

void ClanBrowser::Select(SearchList& list, const std::string& clanId) {
    for (const Ref<ClanEntry>& entry : list.entries) {
        entry->SetHighlight(entry->ClanId() == clanId);
    }
    // The id must be in `list.clans`. ListClans and the rows that it creates take it from there.
    const auto clan = std::ranges::find(list.clans, clanId, &ClanGateway::ClanMap::value_type::first);
    list.infoPanel->Show(clanId, clan->second);
}

}  // namespace Kestrum::Morvask2::Clan
