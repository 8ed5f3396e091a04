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
/// Requests that are under way get this long to end, before and after the account is let go.
constexpr double BeforeSignOutSeconds = 5;
constexpr double AfterSignOutSeconds = 3;

}  // namespace

void MainManager::RefreshInbox() {
    DBManager& db = *DBManager::Instance();
    ui.inboxContent->DestroyChildren();
    // The newest first, as the room of an older one may be gone.
    const std::vector<OperationInviteData> invitations = db.friends->operationInviteCache;
    for (const OperationInviteData& invitation : std::views::reverse(invitations)) {
        if (DBManager::TimeIsExpired(invitation.sentTime, FriendsGateway::operationInvite_Expired_Second)) {
            db.friends->RemoveOperationInviteCacheList(invitation.opId);
        } else {
            Instantiate(ui.inboxOperationRoster, {.parent = ui.inboxContent})
                .Get<InboxOperationRoster>()
                ->Setup(invitation, *this);
        }
    }
    ui.inboxEmpty->SetActive(db.friends->operationInviteCache.empty());
    ui.inboxNotificationIcon->SetActive(!isInboxOpen && !db.friends->operationInviteCache.empty());
}

void MainManager::SetInboxOpen(bool open) {
    isInboxOpen = open;
    RefreshInbox();
}

void MainManager::AcceptOperationInvite(const std::string& opId) {
    ui.roomMainPanel->Ask(
        "joinOperationAsk", LocalizationSystem::GetLocalisedValue("joinOpForInvite"),
        [this, opId] {
            directJoinRoomFromInvite = true;
            Start(JoinWhenReady(opId));
        },
        [this] { directJoinRoomFromInvite = false; });
}

void MainManager::RejectOperationInvite(const std::string& opId) {
    DBManager::Instance()->friends->RemoveOperationInviteCacheList(opId);
    RefreshInbox();
}

Task<bool> MainManager::JoinWhenReady(std::string roomId) {
    ui.roomMainPanel->ShowProgress();
    co_await Delay(BeforeJoinSeconds);
    if (!co_await relayClientManager->ConnectAndReady()) {
        directJoinRoom = false;
        directJoinRoomFromInvite = false;
        ui.roomMainPanel->Dismiss();
        co_return false;
    }
    Online::Relay().JoinRoom(roomId);
    co_return true;
}

Task<> MainManager::NewFriendInvite(std::string username) {
    // Of requests from a match he hears on his way back.
    co_await Until([] { return !Kestrum::UI::LoadingSceneManager::Instance()->LoadiginScreenActive(); });
    if (currentActivePanel != Panels::Friends) {
        ui.friendNotification->title->SetText(LocalizationSystem::GetLocalisedValue("friendInviteTitle"));
        ui.friendNotification->description->SetLiteral(LocalizationSystem::SentenceAbout(username, "friendInviteInfo"));
        ui.friendNotification->Open();
    }
    friendRequestArrived.Call();
}

void MainManager::NotificationOnClickEvent() {
    ui.friendNotification->Close();
    // Another panel would cover a room or a search without ending it.
    if (!Online::Relay().InRoom() && !quickMatchJoin) {
        OpenPanel(Panels::Friends);
        friendRequestsWanted.Call();
    }
}

void MainManager::NetworkProblem() {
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
    const bool isGuest = account && account->IsGuest();
    const Ref<QuestionWindow> window = isGuest ? ui.guestSignOutPanel : ui.roomMainPanel;
    window->Ask("signOut", LocalizationSystem::GetLocalisedValue(isGuest ? "signOutGuestInfo" : "signOutInfo"),
                [this] { SignOutConfirmOnClick(); });
}

void MainManager::SignOutConfirmOnClick() {
    // Whoever has just been sent to the sign-in scene is nobody here, and a sign-out would end half-way with the menu.
    if (!IsSigningOut() && !UserData::Instance()->GetUserId().empty()) {
        signingOut = Start(SignOut());
    }
}

Task<> MainManager::SignOut() {
    ui.guestSignOutPanel->Dismiss();
    ui.roomMainPanel->ShowProgress("signOut", LocalizationSystem::GetLocalisedValue("signingOutInfo"));
    signOutBegan.Call();
    // At once, or the match of the player's room could take the menu away, and this routine with it.
    Online::Relay().Disconnect();
    if (const auto chat = Comms::MainChatManager::Instance()) {
        chat->Logout();
    }
    AuthManager::Instance()->BeginLogout();
    DBManager::Instance()->RemoveAllUserListener();
    co_await Delay(BeforeSignOutSeconds);
    DBManager::Instance()->SignOut();
    co_await Delay(AfterSignOutSeconds);
    LoadAuthScene();
}

void MainManager::LoadAuthScene() {
    Online::Relay().Disconnect();
    Events::Get().AuthSceneRequest.Call();
}

}  // namespace Kestrum::Morvask2::GameManagement
