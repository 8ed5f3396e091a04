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
            return fmt::format("{} ({} x{})", LocalizationSystem::GetLocalisedValue("joinFailedInfo0"),
                               LocalizationSystem::GetLocalisedValue("errorCode"), code);
    }
}

}  // namespace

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
    creatorText->SetLiteral(LocalizationSystem::GetLocalisedValue("creator") + ": " + room.creatorName);
    RoomPlayersText->SetText(fmt::format("{}/{}", room.playerCount, room.maxPlayers));
    friendIcon->SetActive(friendOperation);
    voiceSupportIcon->SetActive(room.settings.voiceSupport == 1);
    notStartIcon->SetActive(room.status == RoomStatus::Waiting);
    opStartedIcon->SetActive(room.status == RoomStatus::Playing);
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
    if (roomPanel->IsInRoom() || co_await mainManager->relayClientManager->JoinLobby()) {
        Events::Get().PanelReady.Call(Panels::Operation);
    } else {
        Events::Get().ProgressPanelError.Call();
    }
}

void RoomBrowser::ExitOperationPanel() {
    mainManager->OpenPanel(Panels::Lobby);
}

/// The top bar leads to other panels too, so this is the one place that notices every way out.
void RoomBrowser::OnPanelChanged() {
    if (roomPanel->IsInRoom() && mainManager->currentActivePanel == Panels::Lobby) {
        // Whoever is in a room comes back to it, in place of sitting in it unseen.
        mainManager->DirectOpenPanel(Panels::Operation);
    } else if (std::exchange(wasShown, IsShown()) && !IsShown() && !roomPanel->IsInRoom()) {
        roomPanel->ExitRoomCreationScene();
        ClearOperationSystem();
    }
}

void RoomBrowser::ClearOperationSystem() {
    if (Relay().IsConnectedAndReady()) {
        Relay().LeaveLobby();
    }
    ResetOperationPanel();
    AwaitRoomList();
    SetOperationBrowserPanel(false);
}

void RoomBrowser::ResetOperationPanel() {
    roomIdInput->EndEdit();
    roomIdInput->SetText("");
}

void RoomBrowser::OnDisconnected(Online::DisconnectCause) {
    // A failed attempt is told in the same way, and must not lead to the next one.
    if (hasRoomList) {
        AwaitRoomList();
        ReJoinLobby();
    }
}

Future<> RoomBrowser::ReJoinLobby() {
    return Start(EnterLobbyAgain());
}

Task<> RoomBrowser::EnterLobbyAgain() {
    // The end of a room is told before the end of the link, and with it who hung up.
    co_await NextFrame();
    RelayClientManager& link = *mainManager->relayClientManager;
    if (!IsShown() || Relay().InRoom() || Relay().InLobby() || link.HasHungUp()) {
        co_return;
    }
    AwaitRoomList();
    co_await link.JoinLobby();
    if (!IsShown()) {
        ClearOperationSystem();
    }
}

// ---- The list

void RoomBrowser::SetOperationBrowserPanel(bool state) {
    if (std::exchange(filtersPanel, state) != state) {
        operationBrowserAnim->Play(state ? "List Minimize" : "List Expand");
    }
}

void RoomBrowser::OperationsFilterButton() {
    SetOperationBrowserPanel(!filtersPanel);
}

void RoomBrowser::FiltersChangeEvent() {
    UpdateRoomListView();
}

void RoomBrowser::AwaitRoomList() {
    hasRoomList = false;
    cachedRoomList.clear();
    UpdateRoomListView();
}

void RoomBrowser::UpdateCachedRoomList(const std::vector<Online::RoomListing>& changed) {
    hasRoomList = true;
    for (const Online::RoomListing& listing : changed) {
        if (const auto room = ListedRoom::Read(listing)) {
            cachedRoomList.insert_or_assign(listing.name, *room);
        } else {
            cachedRoomList.erase(listing.name);
        }
    }
    UpdateRoomListView();
}

void RoomBrowser::UpdateRoomListView() {
    bool isEmpty = true;
    listContent->DestroyChildren();
    for (const auto& [name, room] : cachedRoomList) {
        const bool isFriend = DBManager::Instance()->friends->IsFriend(room.creatorId);
        if (PassesFilters(room, isFriend)) {
            Instantiate(roomListEntry, {.parent = listContent}).Get<RoomListEntry>()->Initialize(room, isFriend, *this);
            isEmpty = false;
        }
    }
    loadingOperationsList->SetActive(!hasRoomList);
    notFoundOperation->SetActive(hasRoomList && isEmpty);
}

bool RoomBrowser::PassesFilters(const ListedRoom& room, bool isFriend) const {
    if (room.settings.visibility == RoomVisibility::Friends && !isFriend) {
        return false;
    }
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
    mainManager->ui.roomMainPanel->Ask("joinOperationAsk", roomDespc,
                                       [this, roomName] { ConfirmJoinOperation(roomName); });
}

void RoomBrowser::ConfirmJoinOperation(const std::string& roomName) {
    mainManager->ui.roomMainPanel->ShowProgress();
    Start(Join(roomName));
}

void RoomBrowser::JoinRoomWithID() {
    const std::string roomName = roomIdInput->GetText();
    if (Rules::RoomKeys::IsRoomName(roomName)) {
        DBManager::Instance()->JoinGameFromLobby = false;
        mainManager->ui.roomMainPanel->ShowProgress("joinOperationAsk", "");
        Start(Join(roomName));
    }
}

Task<> RoomBrowser::Join(std::string roomName) {
    if (co_await mainManager->relayClientManager->ConnectAndReady()) {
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
    AwaitRoomList();
    if (IsJoinAwaited()) {
        ForgetJoin();
        roomPanel->Enter();
    }
}

void RoomBrowser::OnJoinRoomFailed(const JoinFailure& failure) {
    if (IsJoinAwaited()) {
        ForgetJoin();
        if (failure.code != JoinFailure::WrongState) {
            SetJoinRoomFaildWindow(failure.code);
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
