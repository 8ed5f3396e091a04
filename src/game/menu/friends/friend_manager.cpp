// The friends panel: its lists, and the actions of their rows.

#include "game/menu/friends/friend_manager.h"

#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/stray_taps.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/menu/settings/options_ui_manager.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/relay/relay_client_manager.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::Social {
namespace {

using ListType = FR_ListUser::FR_ListType;

constexpr double BeforeJoinSeconds = 1;
constexpr double ConnectLimitSeconds = 10;

enum class ListState { Loading, Loaded, Failed };

void ShowState(const FriendManager::List& list, ListState state) {
    list.loading->SetActive(state == ListState::Loading);
    // Counts the rows, so they have to be in place before Loaded is shown, or the empty notice
    // would stand over a filled list.
    list.empty->SetActive(state == ListState::Loaded && list.content->ChildCount() == 0);
    list.failed->SetActive(state == ListState::Failed);
    list.refreshButton->SetInteractable(state != ListState::Loading);
}

void Clear(FriendManager::List& list) {
    // The load is stopped first. One that is still waiting for its reply could otherwise add rows
    // to the emptied list.
    list.load.Stop();
    list.content->DestroyChildren();
}

}  // namespace

void FriendManager::OnCreate() {
    // Remembered before any profile is opened, so that ExitProfileViewScene can undo whatever
    // turning the player has done.
    turntableAtRest = profile.turntable->LocalRotation();
    Events::Get().PanelChanged.Add(this, &FriendManager::OnPanelChanged);
    Events::Get().ChangeFriendCount.Add(this, &FriendManager::RefreshFriendList);
    mainManager->friendRequestArrived.Add(this, &FriendManager::OnFriendRequest);
    mainManager->friendRequestsWanted.Add(this, [this] {
        // The settings may cover this panel.
        OptionsUIManager::Instance()->CloseOptions();
        tabs->OpenPanel(RequestsTab);
    });
    tabs->panelRequested.Add(this, [this](const std::string& tab) {
        if (tab == RequestsTab) {
            InvitesNotificationIconState(false);
        }
    });
}

bool FriendManager::IsShown() const {
    return mainManager->currentActivePanel == Panels::Friends;
}

void FriendManager::OpenPanel() {
    Events::Get().PanelReady.Call(Panels::Friends);
    // Both lists wait for the same probe, so opening the panel checks the connection once, not
    // twice.
    const Future<bool> isOnline = Probe();
    Reload(friends, ListType::Friend, isOnline);
    Reload(requests, ListType::Request, isOnline);
}

// Also runs when the player moves between two other panels, so everything ClearFriendsTabUI does
// has to be harmless when repeated.
void FriendManager::OnPanelChanged() {
    InviteTabOut();
    if (!IsShown()) {
        ClearFriendsTabUI();
    }
}

void FriendManager::ClearFriendsTabUI() {
    Clear(friends);
    Clear(requests);
    searching.Stop();
    ClearSearchResult();
    search.input->SetText({});
    ExitProfileViewScene();
    tabs->ResetTabs();
}

void FriendManager::OnFriendRequest() {
    // The badge stays dark only if the player is already looking at the requests. A request that
    // arrives while the panel shows its friends still lights it.
    InvitesNotificationIconState(!IsShown() || tabs->currentActivePanel != RequestsTab);
    requestsRenewal.Request(*this, requests.load, [this] { RefreshInviteList(); });
}

void FriendManager::InvitesNotificationIconState(bool state) {
    ExtensionMethods::SetAllActive(invitesNotificationIcons, state);
}

void FriendManager::RefreshFriendList() {
    // A hidden panel has no rows to renew. OpenPanel loads both lists afresh when the player comes
    // back.
    if (IsShown()) {
        Reload(friends, ListType::Friend, Probe());
    }
}

void FriendManager::RefreshInviteList() {
    if (IsShown()) {
        Reload(requests, ListType::Request, Probe());
    }
}

Future<bool> FriendManager::Probe() {
    return Start(DBManager::Instance()->CheckInternetConnectionIfEnabled());
}

// Clearing stops the list's previous load before its handle is replaced, so two loads can't both
// fill the list. The new one keeps a reference to the list, which is why only the manager's own
// members are passed in.
void FriendManager::Reload(List& list, ListType type, Future<bool> isOnline) {
    Clear(list);
    ShowState(list, ListState::Loading);
    list.load = Start(Load(list, type, std::move(isOnline)));
}

Task<> FriendManager::Load(List& list, ListType type, Future<bool> isOnline) {
    // Stays unset if there is no connection or the read fails, and both cases end as Failed. A
    // successful read of zero people is set but empty, so it ends as Loaded with the empty notice.
    std::optional<std::vector<FriendsData>> people;
    if (co_await isOnline) {
        const Ref<DBManager> db = DBManager::Instance();
        const auto loaded = type == ListType::Friend ? db->friends->GetFriends() : db->friends->GetFriendsInvite();
        people = co_await loaded;
    }
    if (people) {
        for (const FriendsData& person : *people) {
            AddRow(list.content, type, person);
        }
        // The answered request is gone, so the next one has moved up.
        Kestrum::UI::KeepFromStrayTaps(list.content);
    }
    ShowState(list, people ? ListState::Loaded : ListState::Failed);
}

void FriendManager::AddRow(const Ref<Entity>& parent, ListType type, const FriendsData& person) {
    Instantiate(rowTemplate, {.parent = parent}).Get<FR_ListUser>()->SetupFriendListUser(type, person, *this);
}

void FriendManager::DeleteFriendRequest(const FriendsData& person, Ref<FR_ListUser> row) {
    // The id is copied because `person` belongs to the row, and a reload can destroy the row
    // before the player answers. For the same reason ConfirmDeleteCurrentFriend tests `row` after
    // its wait.
    notificationWindow->Ask("deleteFriend", person.username,
                            [this, userId = person.userId, row] { Start(ConfirmDeleteCurrentFriend(userId, row)); });
}

Task<> FriendManager::ConfirmDeleteCurrentFriend(std::string userId, Ref<FR_ListUser> row) {
    notificationWindow->ShowProgress();
    const bool isDeleted = co_await DBManager::Instance()->friends->DeleteFriendFromDB(userId);
    notificationWindow->Dismiss();
    if (!isDeleted) {
        Kestrum::UI::MainMenuNotification::SendFailure();
    } else if (row) {
        row->GetEntity().Destroy();
        ShowState(friends, ListState::Loaded);
    } else {
        // The row went away during the deletion, for instance through a reload. That reload may
        // have read the friend before he was deleted, so the list is read once more.
        RefreshFriendList();
    }
}

void FriendManager::AskToJoin(int roomId) {
    mainManager->ui.roomMainPanel->Ask("joinOperationAsk", LocalizationSystem::GetLocalisedValue("joinOpFriend"),
                                       [this, roomId] { Start(JoinFriendOperation(std::to_string(roomId))); });
}

Task<> FriendManager::JoinFriendOperation(std::string roomId) {
    // Raised before connecting. It is lowered here only if the connection times out; after
    // JoinRoom it is still set when this method ends.
    mainManager->directJoinRoom = true;
    mainManager->ui.roomMainPanel->ShowProgress();
    mainManager->relayClientManager->ConnectRelayNameServer();
    // The pause is taken even if the client is already on the master server, so a join needs at
    // least 1 second. With the 10 seconds allowed below, a failure shows after about 11.
    co_await Delay(BeforeJoinSeconds);
    if (co_await UntilOrTimeout([] { return Online::Relay().IsOnMasterServer(); }, ConnectLimitSeconds)) {
        Online::Relay().JoinRoom(roomId);
    } else {
        mainManager->directJoinRoom = false;
        mainManager->ui.roomMainPanel->ShowFailure("joinFailed",
                                                   LocalizationSystem::GetLocalisedValue("joinFailedInfo4"));
    }
}

// Flips the state, so the same call opens and closes the tab. The flag changes first, because the
// animation and the inbox both follow the new value.
void FriendManager::AnimateInviteTab() {
    inviteTabIsOn = !inviteTabIsOn;
    invitesAnimator->Play(inviteTabIsOn ? "Window In" : "Window Out");
    mainManager->SetInboxOpen(inviteTabIsOn);
}

void FriendManager::InviteTabOut() {
    // Without this test a closed tab would be opened, since AnimateInviteTab only toggles.
    if (inviteTabIsOn) {
        AnimateInviteTab();
    }
}

}  // namespace Kestrum::Morvask2::Social
