// Invitations, notices, and the ways out of the menu.

#include <ranges>

#include "engine/core/waits.h"
#include "engine/ui/text.h"
#include "engine/ui/widgets/button.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/menu/shell/inbox_operation_roster.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/chat/main_chat_manager.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/auth_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/loading/loading_scene_manager.h"
#include "game/services/record/user_data.h"
#include "game/services/relay/relay_client_manager.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Morvask2::GameManagement {

namespace {

constexpr double BeforeJoinSeconds = 1;
/// The pauses before and after the sign-out itself, in which running requests can end.
constexpr double BeforeSignOutSeconds = 5;
constexpr double AfterSignOutSeconds = 3;

}  // namespace

void MainManager::RefreshInbox() {
    DBManager& db = *DBManager::Instance();
    // The rows are built anew each time, so a pointer to a row must not be kept across a refresh.
    ui.inboxContent->DestroyChildren();
    // The newest invitation comes first, because the room of an older one may no longer exist.
    const std::vector<OperationInviteData> invitations = db.friends->operationInviteCache;
    // The loop runs over a copy, because expired invitations are removed from the cache on the
    // way. With A, B and C in the cache and B expired, the rows are C and A.
    for (const OperationInviteData& invitation : std::views::reverse(invitations)) {
        if (DBManager::TimeIsExpired(invitation.sentTime, FriendsGateway::operationInvite_Expired_Second)) {
            db.friends->RemoveOperationInviteCacheList(invitation.opId);
        } else {
            Instantiate(ui.inboxOperationRoster, {.parent = ui.inboxContent})
                .Get<InboxOperationRoster>()
                ->Setup(invitation, *this);
        }
    }
    // Asks the cache and not the copy, so that the list counts as empty when its last invitation
    // has just expired.
    ui.inboxEmpty->SetActive(db.friends->operationInviteCache.empty());
    ui.inboxNotificationIcon->SetActive(!isInboxOpen && !db.friends->operationInviteCache.empty());
}

void MainManager::SetInboxOpen(bool open) {
    // Set before the refresh, which reads it to decide about the marker.
    isInboxOpen = open;
    RefreshInbox();
}

void MainManager::AcceptOperationInvite(const std::string& opId) {
    // The handler copies opId, because the string belongs to the row, and a refresh may destroy
    // the row while the question is open.
    ui.roomMainPanel->Ask(
        "joinOperationAsk", LocalizationSystem::GetLocalisedValue("joinOpForInvite"),
        [this, opId] {
            // Set before the join starts, because JoinWhenReady clears it again if the connection
            // fails.
            directJoinRoomFromInvite = true;
            Start(JoinWhenReady(opId));
        },
        [this] { directJoinRoomFromInvite = false; });
}

void MainManager::RejectOperationInvite(const std::string& opId) {
    // The id is used before the refresh, which destroys the row that owns the string.
    DBManager::Instance()->friends->RemoveOperationInviteCacheList(opId);
    RefreshInbox();
}

// Takes the id by value, because the routine is suspended several times and the caller's string
// may be gone by then.
Task<bool> MainManager::JoinWhenReady(std::string roomId) {
    ui.roomMainPanel->ShowProgress();
    co_await Delay(BeforeJoinSeconds);
    if (!co_await relayClientManager->ConnectAndReady()) {
        // Both reasons for joining are dropped, or the next join would pass for a friend's room or
        // an invitation. The window is closed only on this path; after a successful connection it
        // stays for the relay's answer.
        directJoinRoom = false;
        directJoinRoomFromInvite = false;
        ui.roomMainPanel->Dismiss();
        co_return false;
    }
    Online::Relay().JoinRoom(roomId);
    // True means that the request to join has been sent, not that the player is in the room.
    co_return true;
}

Task<> MainManager::NewFriendInvite(std::string username) {
    // If the requests came during a match, the notice waits for the loading screen to close.
    co_await Until([] { return !Kestrum::UI::LoadingSceneManager::Instance()->LoadiginScreenActive(); });
    // Checked after the wait, so it is the panel shown now that counts. The notice is left out if
    // the friends are already in view, but the signal below is called either way.
    if (currentActivePanel != Panels::Friends) {
        ui.friendNotification->title->SetText(LocalizationSystem::GetLocalisedValue("friendInviteTitle"));
        ui.friendNotification->description->SetLiteral(LocalizationSystem::SentenceAbout(username, "friendInviteInfo"));
        ui.friendNotification->Open();
    }
    friendRequestArrived.Call();
}

void MainManager::NotificationOnClickEvent() {
    ui.friendNotification->Close();
    // If the player is in a room or searches for one, the friends panel would cover it.
    if (!Online::Relay().InRoom() && !quickMatchJoin) {
        OpenPanel(Panels::Friends);
        friendRequestsWanted.Call();
    }
}

void MainManager::NetworkProblem() {
    // Clearing first leaves exactly one handler, however often the link is lost. A second loss
    // while the window is open changes nothing on the screen.
    ui.networkNotification->confirmButton->onClick.Clear();
    ui.networkNotification->confirmButton->onClick.Add(this, &MainManager::ConfirmNetworkError);
    if (!ui.networkNotification->IsOpen()) {
        ui.networkNotification->Open();
    }
}

void MainManager::ConfirmNetworkError() {
    ui.networkNotification->confirmButton->onClick.Clear();
    LoadAuthScene();
}

// Brings the shared window to a blank state. Both buttons end up hidden and without handlers, so
// whoever opens the window next must show the ones he needs and connect them.
void MainManager::ResetBuyPanel() {
    constexpr Color Grey{0.5f, 0.5f, 0.5f, 1};
    const BuyItemPanel& buy = ui.buyItemPanel;
    for (const Ref<Ui::Button>& button : {buy.panel->confirmButton, buy.panel->cancelButton}) {
        button->onClick.Clear();
        button->GetEntity().SetActive(false);
    }
    for (const Ref<Ui::Text>& label : {buy.morvaskCoinText, buy.vavuzizOdazText, buy.panel->description}) {
        label->SetText({});
    }
    for (const Ref<Entity>& part :
         {buy.morvaskCoinObject, buy.vavuzizOdazObject, buy.faildNotification, buy.panel->progressIcon}) {
        part->SetActive(false);
    }
    buy.panel->description->SetColor(Grey);
}

void MainManager::AccountLogoutRequest() {
    const std::optional<Cloud::User>& account = Database().CurrentUser();
    // If nobody is signed in, the account counts as no guest and the ordinary question is asked.
    const bool isGuest = account && account->IsGuest();
    const Ref<QuestionWindow> window = isGuest ? ui.guestSignOutPanel : ui.roomMainPanel;
    window->Ask("signOut", LocalizationSystem::GetLocalisedValue(isGuest ? "signOutGuestInfo" : "signOutInfo"),
                [this] { SignOutConfirmOnClick(); });
}

void MainManager::SignOutConfirmOnClick() {
    // If nobody is signed in any more, the sign-in scene is already loading, and would interrupt the sign-out.
    if (!IsSigningOut() && !UserData::Instance()->GetUserId().empty()) {
        signingOut = Start(SignOut());
    }
}

Task<> MainManager::SignOut() {
    // A guest was asked in the other window, so that one is closed and the progress is shown in
    // the shared one for all players.
    ui.guestSignOutPanel->Dismiss();
    ui.roomMainPanel->ShowProgress("signOut", LocalizationSystem::GetLocalisedValue("signingOutInfo"));
    // Comes before the first step that ends a connection, so that listeners stop following the
    // data while it is still complete.
    signOutBegan.Call();
    // The relay is left first, because a match that starts in the player's room would close the menu and end this
    // routine.
    Online::Relay().Disconnect();
    if (const auto chat = Comms::MainChatManager::Instance()) {
        chat->Logout();
    }
    AuthManager::Instance()->BeginLogout();
    // The listeners go before the pause and the sign-out, so they are no longer registered when
    // the account is signed out. The two pauses make the whole routine last at least eight
    // seconds.
    DBManager::Instance()->RemoveAllUserListener();
    co_await Delay(BeforeSignOutSeconds);
    DBManager::Instance()->SignOut();
    co_await Delay(AfterSignOutSeconds);
    LoadAuthScene();
}

void MainManager::LoadAuthScene() {
    // SignOut has already disconnected by now, but the ways here from a lost link or an
    // unreachable region have not.
    Online::Relay().Disconnect();
    Events::Get().AuthSceneRequest.Call();
}

}  // namespace Kestrum::Morvask2::GameManagement
