/*
 * Shows a player's name, rank, clan and presence for the rows and views that share these parts.
 * SetPerson stores the player and starts his plate; a row that wants live presence then adds a
 * listener, whose reports pass through SetIsOnlineValue to the subclass's OnPresence. The person
 * has to be set first, since the listener's path is built from his id.
 */
#include "game/menu/friends/friend_row.h"

#include <algorithm>
#include <array>

#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/game_colors.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Social {

Task<> PlayerPlate::Show(FriendsData person) const {
    usernameTxt->SetLiteral(person.username);
    levelTxt->SetText(std::to_string(person.level));
    rankImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(person.level));
    if (clanTxt) {
        // Hidden before the read, so it stays hidden if the clan can't be loaded.
        clanTxt->GetEntity().SetActive(false);
    }
    if (!person.clanId.empty()) {
        co_await GetClanInformation(std::move(person));
    }
}

Task<> PlayerPlate::GetClanInformation(FriendsData person) const {
    if (const auto clan = co_await DBManager::Instance()->clans->GetClanSummary(person.clanId)) {
        usernameTxt->SetLiteral(ExtensionMethods::ToTaggedName(clan->Tag, person.username));
        if (clanTxt) {
            clanTxt->SetLiteral(clan->Name);
            clanTxt->GetEntity().SetActive(true);
        }
    }
}

FriendRow::FriendRow() = default;

// Defined here because the header only declares Listener, and the unique_ptr needs the complete
// type to delete it.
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
    const auto isOnlineValueChanged = [row = Ref<FriendRow>(this)](const Result<Cloud::Snapshot>& presence) {
        // A failed read keeps the last known presence, while a missing or malformed value counts
        // as offline.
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
    // May run twice, when the menu closes and again on destruction; resetting an empty pointer
    // does nothing.
    isOnlineQuery.reset();
}

void FriendRow::ShowPresence() {
    if (person.isOnline < Rules::Offline) {
        return;
    }
    constexpr std::array Keys{"offline", "online", "atGame"};
    // Room numbers are capped at the last key: 0 gives "offline", 1 "online", and room 57 becomes
    // 2, "atGame".
    const int state = std::min(person.isOnline, static_cast<int>(Keys.size()) - 1);
    const Color color = GameColors::Instance()->Get(GameColors::Presence, state);
    onlineStatusImage->SetColor(color);
    onlineStatusTxt->SetColor(color);
    onlineStatusTxt->SetText(LocalizationSystem::GetLocalisedValue(Keys.at(state)));
}

}  // namespace Kestrum::Morvask2::Social
