// The friends panel: finding a player by name, and sending him a request.

#include "engine/core/text.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/menu/friends/friend_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/record/user_data.h"
#include "rules/names.h"

namespace Kestrum::Morvask2::Social {
namespace {

const char* TextKeyOf(SearchFailure failure) {
    switch (failure) {
        case SearchFailure::InvalidName: return "invalidUsername";
        case SearchFailure::OwnName: return "iSearchedMyself";
        case SearchFailure::NotFound: return "userNotFound";
        case SearchFailure::NothingTyped: return "at5";
        case SearchFailure::AlreadyFriend: return "userIsAlreadyFriend";
        case SearchFailure::Unreadable: break;
    }
    // Reached for Unreadable, where the search itself failed and nothing can be said about the
    // name.
    return "at1";
}

}  // namespace

void FriendManager::SearchUserRequest() {
    // AddFriend turns the button off while it sends, so a new search can't remove the row that
    // waits for the reply.
    if (searching.IsRunning() || !search.button->IsInteractable()) {
        return;
    }
    ClearSearchResult();
    const std::string typed = search.input->GetText();
    const std::string name = Rules::NormalizeUsername(typed);
    // Measures the trimmed input, not the normalized name. Three spaces therefore count as nothing
    // typed instead of an invalid name, and a character outside the basic plane, such as an emoji,
    // counts as two.
    const int length = Utf16Length(Trim(typed));
    if (length == 0) {
        CorrectSearchRequest(SearchFailure::NothingTyped);
    } else if (length < Rules::ShortestFirstUsername || length > Rules::LongestUsername) {
        CorrectSearchRequest(SearchFailure::InvalidName);
    } else if (name == Rules::NormalizeUsername(UserData::Instance()->GetUsername())) {
        // Both sides are normalized, so the player's own name is caught in any spelling that
        // normalizes to the same text.
        CorrectSearchRequest(SearchFailure::OwnName);
    } else {
        searching = Start(RunSearch(name));
    }
}

Task<> FriendManager::RunSearch(std::string username) {
    search.loadingIcon->SetActive(true);
    const Result<FriendsData, SearchFailure> hit = co_await DBManager::Instance()->friends->SearchUser(username);
    // Comes before the result is examined, so the icon goes away on a hit and on a failure alike.
    search.loadingIcon->SetActive(false);
    if (hit) {
        AddRow(search.content, FR_ListUser::FR_ListType::Search, *hit);
    } else {
        CorrectSearchRequest(hit.Failure());
    }
}

void FriendManager::CorrectSearchRequest(SearchFailure failure) {
    search.info->SetActive(true);
    search.correctText->SetText(LocalizationSystem::GetLocalisedValue(TextKeyOf(failure)));
}

void FriendManager::ClearSearchResult() {
    search.content->DestroyChildren();
    // Needed when ClearFriendsTabUI has stopped a search, because RunSearch then never gets to
    // hide the icon.
    search.loadingIcon->SetActive(false);
    search.info->SetActive(false);
}

Task<> FriendManager::AddFriend(std::string userId, Ref<FR_ListUser> row) {
    search.button->SetInteractable(false);
    const bool isSent = co_await DBManager::Instance()->friends->SentFriendInvite(userId);
    search.button->SetInteractable(true);
    if (!isSent) {
        Kestrum::UI::MainMenuNotification::SendFailure();
    }
    // The row is gone if the player left the panel meanwhile. The request may still have been
    // sent, and a failure has been reported above either way.
    if (row && isSent) {
        row->InviteSuccesfuly();
    } else if (row) {
        row->SendInviteError();
    }
}

}  // namespace Kestrum::Morvask2::Social
