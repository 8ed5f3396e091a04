/*
 * Shows one person of a friend list, with name, level, rank, clan and presence. SetPerson stores
 * the data and starts the plate's coroutine, which fills in what is known at once and adds the
 * clan when the database answers. Presence comes separately: the listener writes each new value
 * into the stored person and calls OnPresence.
 */
#include "game/social/friend_row.h"

#include <algorithm>
#include <array>

#include "engine/ui/ui.h"
#include "game/backend/database.h"
#include "game/backend/db_manager.h"
#include "game/framework/events.h"
#include "game/framework/extension_methods.h"
#include "game/localization/localization_system.h"
#include "game/ui/dynamic_icons.h"
#include "game/ui/game_colors.h"

namespace Kestrum::Morvask2::Social {

// The person is taken by value because the coroutine may still be running when the caller's
// argument is gone.
Task<> PlayerPlate::Show(FriendsData person) const {
    usernameTxt->SetLiteral(person.username);
    levelTxt->SetText(std::to_string(person.level));
    rankImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(person.level));
    // Hidden first, so that a plate used again does not show the previous clan while the summary
    // loads or if it fails.
    if (clanTxt) {
        clanTxt->GetEntity().SetActive(false);
    }
    if (!person.clanId.empty()) {
        co_await GetClanInformation(std::move(person));
    }
}

Task<> PlayerPlate::GetClanInformation(FriendsData person) const {
    if (const auto clan = co_await DBManager::Instance()->GetClanSummary(person.clanId)) {
        usernameTxt->SetLiteral(ExtensionMethods::ToTaggedName(clan->Tag, person.username));
        if (clanTxt) {
            clanTxt->SetLiteral(clan->Name);
            clanTxt->GetEntity().SetActive(true);
        }
    }
}

FriendRow::FriendRow() = default;

FriendRow::~FriendRow() = default;

void FriendRow::OnDestroy() {
    RemoveListenerOnlineState();
}

void FriendRow::SetPerson(const FriendsData& data) {
    person = data;
    Start(plate.Show(person));
    Events::Get().MainMenuClosed.Add(this, &FriendRow::RemoveListenerOnlineState);
}

void FriendRow::AddListenerOnlineState() {
    // A failed read keeps the last presence. A value that is no integer counts as Rules::Offline.
    const auto isOnlineValueChanged = [row = Ref<FriendRow>(this)](const Result<Cloud::Snapshot>& presence) {
        if (row && presence) {
            row->SetIsOnlineValue(IntOf(*presence).value_or(Rules::Offline));
        }
    };
    isOnlineQuery = std::make_unique<Cloud::Listener>(
        Database().OnValue(UserPath(person.userId, UserTree::IsOnline), isOnlineValueChanged));
}

void FriendRow::SetIsOnlineValue(int value) {
    person.isOnline = value;
    OnPresence();
}

void FriendRow::RemoveListenerOnlineState() {
    isOnlineQuery.reset();
}

void FriendRow::ShowPresence() {
    constexpr std::array Keys{"offline", "online", "atGame"};
    // The state is an index for both the colour and the text, so it is kept within 0 to 2: 7
    // becomes 2 (atGame) and -1 becomes 0 (offline).
    const int state = std::clamp(person.isOnline, 0, static_cast<int>(Keys.size()) - 1);
    const Color color = GameColors::Instance()->Get(GameColors::Presence, state);
    onlineStatusImage->SetColor(color);
    onlineStatusTxt->SetColor(color);
    onlineStatusTxt->SetText(LocalizationSystem::GetLocalisedValue(Keys.at(state)));
}

}  // namespace Kestrum::Morvask2::Social
