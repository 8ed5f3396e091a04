/*
 * Shows the relay's rooms as a filtered list and handles joins from a row, a typed number, a
 * friend or an invitation. Relay updates go into a cache keyed by room name, and a cached room
 * gets its row when it first passes the filters. The flag hasRoomList is set by an update and
 * cleared together with the list. It chooses between the loading sign and the empty sign, and
 * decides whether a disconnection leads back to the lobby. The relay's answer to a join counts
 * only while one of the join flags is set and quick play is not joining.
 */
#include "game/menu/rooms/room_browser.h"

#include <fmt/format.h>

#include "engine/ui/ui.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/base/ui/widgets/selections.h"
#include "game/menu/rooms/room_panel.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/record/user_data.h"
#include "game/services/relay/relay_client_manager.h"
#include "game/services/rooms/game_values.h"
#include "game/services/rooms/maps_and_modes.h"
#include "online/replication/relay_service.h"

namespace Kestrum::Networking {

using namespace Morvask2;
using Online::JoinFailure;
using Online::Relay;

namespace {

std::string DescribeJoinFailure(std::int16_t code) {
    switch (code) {
        case JoinFailure::NoSuchRoom: return LocalizationSystem::GetLocalisedValue("joinFailedInfo1");
        case JoinFailure::Closed: return LocalizationSystem::GetLocalisedValue("joinFailedInfo2");
        case JoinFailure::Full: return LocalizationSystem::GetLocalisedValue("joinFailedInfo3");
        case JoinFailure::AlreadyInRoom: return LocalizationSystem::GetLocalisedValue("joinFailedInfo5");
        case RoomBrowser::UnreadableRoom: return LocalizationSystem::GetLocalisedValue("joinFailedInfo4");
        default:
            // A code 42 without a case of its own, for example, gives the general text, then the
            // errorCode label and x42 in brackets.
            return fmt::format("{} ({} x{})", LocalizationSystem::GetLocalisedValue("joinFailedInfo0"),
                               LocalizationSystem::GetLocalisedValue("errorCode"), code);
    }
}

}  // namespace

// Runs again on the same row after updates and filter changes, so it must set the icons to off as
// well as on.
void RoomListEntry::Initialize(const ListedRoom& room, bool friendOperation, RoomBrowser& owner) {
    clientManager = owner;
    roomName = room.name;
    roomDespc = room.description;
    const GameCore::MapInfoData& map = GameCore::MapsAndModes::Instance()->GetMapInfoData(room.settings.map);
    TypeText->SetText(GameValues::GetOperationType(room.gameMode));
    mapText->SetText(LocalizationSystem::GetLocalisedValue(map.nameRef));
    mapImage->SetPicture(map.image);
    RoomNameText->SetLiteral(room.description);
    roomIdText->SetLiteral("ID: " + room.name);
    creatorText->SetLiteral(LocalizationSystem::GetLocalisedValue("creator") + ": " +
                            LocalizationSystem::NameInText(room.creatorName));
    RoomPlayersText->SetText(fmt::format("{}/{}", room.playerCount, room.maxPlayers));
    friendIcon->SetActive(friendOperation);
    voiceSupportIcon->SetActive(room.settings.voiceSupport == 1);
    notStartIcon->SetActive(room.status == RoomStatus::Waiting);
    opStartedIcon->SetActive(room.status == RoomStatus::Playing);
    // Each character switches the icon at the same index, so "100" shows the first icon and hides
    // the next two. The smaller size bounds the loop, because the two lengths may differ.
    for (std::size_t type = 0; type < std::min(tasks.size(), room.settings.tasks.size()); ++type) {
        tasks[type]->SetActive(room.settings.tasks[type] == '1');
    }
}

void RoomListEntry::OnClickButton() {
    clientManager->ClickRoomEntry(roomName, roomDespc);
}

void RoomBrowser::OnCreate() {
    Relay().lobbyJoined.Add(this, &RoomBrowser::AwaitRoomList);
    Relay().roomListUpdated.Add(this, &RoomBrowser::UpdateCachedRoomList);
    Relay().roomJoined.Add(this, &RoomBrowser::OnJoinedRoom);
    Relay().joinRoomFailed.Add(this, &RoomBrowser::OnJoinRoomFailed);
    Relay().disconnected.Add(this, &RoomBrowser::OnDisconnected);
    Events::Get().PanelChanged.Add(this, &RoomBrowser::OnPanelChanged);
}

// ---- The lobby

Task<> RoomBrowser::OpenOperationPanel() {
    // A player who is already in a room skips the lobby, and the panel is reported as ready at
    // once.
    if (roomPanel->IsInRoom() || co_await mainManager->relayClientManager->JoinLobby()) {
        Events::Get().PanelReady.Call(Panels::Operation);
    } else {
        Events::Get().ProgressPanelError.Call();
    }
}

/// Adds the rooms of new friends to the list. Reads the player's friends again for this, because he is not told when
/// somebody accepts his friend request.
Task<> RoomBrowser::ShowNewFriendsRooms() {
    co_await DBManager::Instance()->friends->RenewFriendIds();
    FiltersChangeEvent();
}

void RoomBrowser::ExitOperationPanel() {
    mainManager->OpenPanel(Panels::Lobby);
}

/// Handles every opening and closing of the room browser, including those by the menu's top bar.
void RoomBrowser::OnPanelChanged() {
    if (IsShown()) {
        Start(ShowNewFriendsRooms());
    }
    if (mainManager->currentActivePanel == Panels::Store && !roomPanel->IsInRoom()) {
        roomPanel->ExitRoomCreationScene();
    }
    if (roomPanel->IsInUse() && mainManager->currentActivePanel == Panels::Lobby) {
        // Shows the room, or the page for setting one up, instead of the lobby. Otherwise the player would stay in the
        // room without seeing it.
        mainManager->DirectOpenPanel(Panels::Operation);
        ReJoinLobby();
    } else if (std::exchange(wasShown, IsShown()) && !IsShown() && !roomPanel->IsInRoom()) {
        // Reached only on the change from shown to hidden, because the exchange returns the
        // previous state while it stores the current one. Moving between two other panels
        // therefore clears nothing, and neither does leaving the browser while in a room.
        ClearOperationSystem();
    }
}

void RoomBrowser::ClearOperationSystem() {
    // An earlier attempt to enter the lobby would disturb the next visit.
    reentering.Stop();
    mainManager->relayClientManager->LeaveLobby();
    ResetOperationPanel();
    // This also clears hasRoomList, so a disconnection after the player has left the browser does
    // not start another entry.
    AwaitRoomList();
    SetOperationBrowserPanel(false);
}

void RoomBrowser::ResetOperationPanel() {
    roomIdInput->EndEdit();
    roomIdInput->SetText("");
}

void RoomBrowser::OnDisconnected(Online::DisconnectCause) {
    // `disconnected` is also raised when an attempt to connect has failed. That must not start the next attempt, so
    // only the loss of a working connection counts.
    if (hasRoomList) {
        // Clears hasRoomList, so if `disconnected` is raised again before a new list has arrived,
        // the handler does nothing.
        AwaitRoomList();
        ReJoinLobby();
    }
}

// Stops the previous attempt first, so that two of them never wait for the lobby at the same time.
Routine RoomBrowser::ReJoinLobby() {
    reentering.Stop();
    reentering = Start(EnterLobbyAgain());
    return reentering;
}

Task<> RoomBrowser::EnterLobbyAgain() {
    // Waits for `disconnected`, which follows `roomLeft`, because only then is HasHungUp correct.
    co_await NextFrame();
    RelayClientManager& link = *mainManager->relayClientManager;
    // Checked after the wait, since the player may have left the browser or entered a room or the
    // lobby in the meantime.
    if (!IsShown() || Relay().InRoom() || Relay().InLobby() || link.HasHungUp()) {
        co_return;
    }
    AwaitRoomList();
    co_await link.JoinLobby();
}

// ---- The list

void RoomBrowser::SetOperationBrowserPanel(bool state) {
    // The animation plays only if the state really changes. Closing filters that are already
    // closed does not play "List Expand" again.
    if (std::exchange(filtersPanel, state) != state) {
        operationBrowserAnim->Play(state ? "List Minimize" : "List Expand");
    }
}

void RoomBrowser::OperationsFilterButton() {
    SetOperationBrowserPanel(!filtersPanel);
}

void RoomBrowser::FiltersChangeEvent() {
    for (auto& [name, cached] : cachedRoomList) {
        UpdateRow(cached);
    }
    ShowListState();
}

// The cache and the rows must go together, because the cached entries refer to the rows that are
// destroyed here.
void RoomBrowser::AwaitRoomList() {
    hasRoomList = false;
    cachedRoomList.clear();
    listContent->DestroyChildren();
    ShowListState();
}

// Works on changes, not on a full list: a room that is not mentioned stays as it is. A listing
// that cannot be read as a room removes its entry. With rooms A and B cached, an update with only
// an unreadable B leaves A alone.
void RoomBrowser::UpdateCachedRoomList(const std::vector<Online::RoomListing>& changed) {
    hasRoomList = true;
    for (const Online::RoomListing& listing : changed) {
        if (const auto room = ListedRoom::Read(listing)) {
            // Creates an entry without a row for a new name. A known room keeps its row, and only
            // its data is replaced.
            CachedRoom& cached = cachedRoomList[listing.name];
            cached.room = *room;
            UpdateRow(cached);
        } else if (const auto gone = cachedRoomList.find(listing.name); gone != cachedRoomList.end()) {
            if (gone->second.row) {
                gone->second.row->GetEntity().Destroy();
            }
            cachedRoomList.erase(gone);
        }
    }
    ShowListState();
}

// A room that stops passing the filters keeps its row, which is only made inactive. The row may
// then show old data, but it is filled again from the cache before it is next shown.
void RoomBrowser::UpdateRow(CachedRoom& cached) {
    const bool isFriend = DBManager::Instance()->friends->IsFriend(cached.room.creatorId);
    const bool isListed = PassesFilters(cached.room, isFriend);
    if (isListed && !cached.row) {
        cached.row = Instantiate(roomListEntry, {.parent = listContent}).Get<RoomListEntry>();
    }
    if (isListed) {
        cached.row->Initialize(cached.room, isFriend, *this);
    }
    if (cached.row) {
        cached.row->GetEntity().SetActive(isListed);
    }
}

void RoomBrowser::ShowListState() {
    const auto isListed = [](const auto& entry) {
        return entry.second.row && entry.second.row->GetEntity().IsActive();
    };
    loadingOperationsList->SetActive(!hasRoomList);
    // The empty sign needs a received list. If three rooms are cached and the filters hide all
    // three, it appears just as it does for an empty cache.
    notFoundOperation->SetActive(hasRoomList && std::ranges::none_of(cachedRoomList, isListed));
}

bool RoomBrowser::PassesFilters(const ListedRoom& room, bool isFriend) const {
    // The creator may return to a room that he has paid for, for example after a lost connection.
    const bool isOwn = room.creatorId == UserData::Instance()->GetUserId();
    if (room.settings.visibility == RoomVisibility::Friends && !isFriend && !isOwn) {
        return false;
    }
    // A switch that is off hides the rooms it applies to, and one such switch is enough. A waiting
    // room on map 1 is hidden when map_orlavaSwitch is off, even if st_notStart is on. A map other
    // than 0 and 1 is not affected by either map switch.
    const auto isHiddenBy = [](const Ref<UI::SwitchUI>& filter, bool applies) { return applies && !filter->isOn; };
    const bool isCoop = room.gameMode == static_cast<int>(GameValues::GameMode::Sandbox);
    return !isHiddenBy(filters.mod_sandboxSwitch, isCoop) &&
           !isHiddenBy(filters.map_marushaSwitch, room.settings.map == 0) &&
           !isHiddenBy(filters.map_orlavaSwitch, room.settings.map == 1) &&
           !isHiddenBy(filters.st_notStart, room.status == RoomStatus::Waiting) &&
           !isHiddenBy(filters.st_OpStart, room.status == RoomStatus::Playing);
}

// ---- Joining

void RoomBrowser::ClickRoomEntry(const std::string& roomName, const std::string& roomDespc) {
    // The callback keeps its own copy of the name, because an update can destroy the row that
    // holds the string while the question is still open.
    mainManager->ui.roomMainPanel->Ask("joinOperationAsk", roomDespc,
                                       [this, roomName] { ConfirmJoinOperation(roomName); });
}

void RoomBrowser::ConfirmJoinOperation(const std::string& roomName) {
    mainManager->ui.roomMainPanel->ShowProgress();
    Start(Join(roomName));
}

void RoomBrowser::JoinRoomWithID() {
    const std::string roomName = roomIdInput->GetText();
    // Text that is not a valid room name is ignored without a message. A valid one is joined
    // without a question.
    if (Rules::RoomKeys::IsRoomName(roomName)) {
        DBManager::Instance()->JoinGameFromLobby = false;
        mainManager->ui.roomMainPanel->ShowProgress("joinOperationAsk", "");
        Start(Join(roomName));
    }
}

// Takes the name by value, because the coroutine still needs it after the wait, when the caller's
// string may be gone.
Task<> RoomBrowser::Join(std::string roomName) {
    if (co_await mainManager->relayClientManager->ConnectAndReady()) {
        // Set before the request, so that IsJoinAwaited already recognises the answer when it
        // comes.
        isJoining = true;
        Relay().JoinRoom(roomName);
    } else {
        mainManager->ui.roomMainPanel->Dismiss();
    }
}

bool RoomBrowser::IsJoinAwaited() const {
    return !mainManager->quickMatchJoin &&
           (isJoining || mainManager->directJoinRoom || mainManager->directJoinRoomFromInvite);
}

void RoomBrowser::ForgetJoin() {
    isJoining = false;
    mainManager->directJoinRoom = false;
    mainManager->directJoinRoomFromInvite = false;
}

void RoomBrowser::OnJoinedRoom() {
    // Runs for every joined room, including those of quick play and RoomCreation. Only the part
    // below is limited to the browser's own joins.
    AwaitRoomList();
    if (IsJoinAwaited()) {
        // Must come before ForgetJoin, which clears this flag.
        if (mainManager->directJoinRoomFromInvite) {
            mainManager->RejectOperationInvite(Relay().CurrentRoom()->name);  // the invitation has been used
        }
        ForgetJoin();
        roomPanel->Enter();
    }
}

void RoomBrowser::OnJoinRoomFailed(const JoinFailure& failure) {
    if (IsJoinAwaited()) {
        // Saved before ForgetJoin clears both flags, because the choice of message below depends
        // on it.
        const bool isFollowing = mainManager->directJoinRoom || mainManager->directJoinRoomFromInvite;
        ForgetJoin();
        // WrongState is treated as a connection problem and not as a refusal by the room. It gets
        // no failure window and no new entry to the lobby, and nothing at all is shown if the
        // client has hung up.
        if (failure.code != JoinFailure::WrongState) {
            if (isFollowing && failure.code == JoinFailure::NoSuchRoom) {
                mainManager->ui.roomMainPanel->ShowFailure("joinFailed",
                                                           LocalizationSystem::GetLocalisedValue("friendRoomGone"));
            } else {
                SetJoinRoomFaildWindow(failure.code);
            }
            ReJoinLobby();
        } else if (!mainManager->relayClientManager->HasHungUp()) {
            mainManager->ui.roomMainPanel->Dismiss();
            mainManager->NetworkProblem();
        }
    }
}

void RoomBrowser::SetJoinRoomFaildWindow(std::int16_t returnCode) {
    mainManager->ui.roomMainPanel->ShowFailure("joinFailed", DescribeJoinFailure(returnCode));
}

}  // namespace Kestrum::Networking
