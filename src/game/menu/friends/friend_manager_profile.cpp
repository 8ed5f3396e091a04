// The friends panel: one friend's statistics, and his soldier on the stage.

#include "engine/ui/ui.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/menu/friends/friend_manager.h"
#include "game/menu/profile/profile_data.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/cloud/database.h"

namespace Kestrum::Morvask2::Social {
namespace {

struct FriendRecord {
    std::int64_t kills = 0;  ///< Includes the headshots, which the server stores separately.
    int deaths = 0;
    int headshots = 0;
    int flag = 0;
    int face = 0;
    int helmet = 0;
    int vest = 0;
    int bag = 0;
    int extra = 0;
    int suit = 0;
};

/// Returns nothing if a read fails or a value is not a whole number. Only the flag may be missing.
Task<std::optional<FriendRecord>> ReadRecord(std::string userId) {
    // All three reads are issued before the first is awaited, so none has to wait for another's
    // reply.
    const auto statsRead = Database().Read(UserPath(userId, UserTree::Stats));
    const auto flagRead = Database().Read(UserPath(userId, UserTree::CountryFlag));
    const auto wornRead = Database().Read(UserPath(userId, UserTree::UsingItems));
    const Result<Cloud::Snapshot> stats = co_await statsRead;
    const Result<Cloud::Snapshot> flag = co_await flagRead;
    const Result<Cloud::Snapshot> worn = co_await wornRead;
    if (!stats || !flag || !worn) {
        co_return std::nullopt;
    }

    // Once false it stays false. A bad value is read as 0 so that the remaining fields can still
    // be filled in, but the whole record is then dropped at the end: unreadable deaths never
    // appear as "0".
    bool isSound = true;
    const auto number = [&](const Cloud::Snapshot& node) {
        const std::optional<int> value = IntOf(node);
        isSound = isSound && value;
        return value.value_or(0);
    };
    const auto item = [&](const Cloud::Path& route) {
        // The snapshot begins at UsingItems, so the part of the route above that node has to be
        // cut off first.
        return number(worn->At(route.RelativeTo(UserTree::UsingItems)));
    };
    const int headshots = number(stats->Child("Headshots"));
    // Widened before the addition, because two valid ints can exceed the range of int:
    // 2,000,000,000 kills and 200,000,000 headshots make 2,200,000,000, above the limit of
    // 2,147,483,647.
    const FriendRecord record{.kills = std::int64_t{number(stats->Child("Kills"))} + headshots,
                              .deaths = number(stats->Child("Deaths")),
                              .headshots = headshots,
                              .flag = flag->Exists() ? number(*flag) : 0,
                              .face = item(UserTree::Face),
                              .helmet = item(UserTree::Helmet),
                              .vest = item(UserTree::Vest),
                              .bag = item(UserTree::Bag),
                              .extra = item(UserTree::Extra),
                              .suit = item(UserTree::Suit)};
    co_return isSound ? std::optional(record) : std::nullopt;
}

}  // namespace

void FriendManager::ProfileViewRequest(const FriendsData& person) {
    // If the player picks a second friend while the first is loading, only the second may reach
    // the stage.
    viewing.Stop();
    viewing = Start(GetMyFriendData(person));
}

// Takes the person by value, since the row that supplied him can be destroyed during the waits.
// Nothing of the profile is written before the record is complete, so a failed read leaves the
// lists in view.
Task<> FriendManager::GetMyFriendData(FriendsData person) {
    profile.loadingPanel->SetActive(true);
    const std::optional<FriendRecord> record = co_await ReadRecord(person.userId);
    if (!record) {
        profile.loadingPanel->SetActive(false);
        Kestrum::UI::MainMenuNotification::SendFailure();
        co_return;
    }
    // Waits for the clan as well, so the name doesn't change after the profile appears. If the
    // clan can't be read, the plain name stays and the profile still opens.
    co_await profile.plate.Show(person);
    profile.fp_kill->SetText(std::to_string(record->kills));
    profile.fp_deaths->SetText(std::to_string(record->deaths));
    profile.fp_headshot->SetText(std::to_string(record->headshots));
    // Uses the sum from ReadRecord: 80 stored kills, 20 headshots and 50 deaths give a ratio of
    // 100 to 50.
    profile.fp_kdRatio->SetText(
        PlayerProfileData{.TotalKill = record->kills, .TotalDeath = record->deaths}.KillDeathRatio());

    // The stage is shown only now, because the previous friend's soldier would be visible under the loading panel.
    mainManager->FriendProfileView();
    PlayerVisiualManager& soldier = *profile.playerVisualManager;
    soldier.SetCharacterProperties(record->face);
    soldier.SetFlag(record->flag);
    soldier.SetAllSoldierItem(record->helmet, record->vest, record->bag, record->extra, record->suit);

    profile.loadingPanel->SetActive(false);
    // The lists are only hidden, so their rows are still there when the profile is closed.
    friendPanels->SetVisible(false);
    profileViewPanels->SetVisible(true);
}

void FriendManager::ExitProfileViewScene() {
    // Has to stop before the views are switched back, or a late reply would put the friend on the
    // stage again.
    viewing.Stop();
    mainManager->ExitProfileView();
    profile.turntable->SetLocalRotation(turntableAtRest);
    // A load stopped halfway can't hide its own loading panel.
    profile.loadingPanel->SetActive(false);
    friendPanels->SetVisible(true);
    profileViewPanels->SetVisible(false);
}

}  // namespace Kestrum::Morvask2::Social
