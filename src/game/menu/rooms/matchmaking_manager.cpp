// The play panel: the choices for quick play, the rooms, friends and regions.

#include "game/menu/rooms/matchmaking_manager.h"

#include "engine/core/text.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/base/ui/widgets/selections.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/gateway/friends_gateway.h"
#include "game/services/relay/relay_client_manager.h"
#include "game/services/rooms/maps_and_modes.h"
#include "game/services/settings/network_regions.h"
#include "game/services/settings/options_manager.h"
#include "online/replication/relay_service.h"
#include "rules/user_tree.h"

namespace Kestrum::Morvask2::GameManagement {

using GameCore::MapsAndModes;

namespace {

constexpr double FriendsRefreshSeconds = 2.3;

// Both ids are checked before the lookups, so this can be asked about stored ids that the table
// may not contain.
bool IsOffered(int mode, int map) {
    const MapsAndModes& table = *MapsAndModes::Instance();
    return table.HasMode(mode) && table.HasMap(map) &&
           table.GetMapInfoData(map).Offers(table.GetModInfoData(mode).mode);
}

}  // namespace

// The entry stands for a pair, not for a map: a map offered in two modes has two entries, and the
// stored mode tells them apart when highlighting.
void MatchmakingMapEntry::SetMapInformation(int mode, int map, MatchmakingManager& manager) {
    modeId = mode;
    mapId = map;
    matchmakingManager = manager;
    const GameCore::MapInfoData& info = MapsAndModes::Instance()->GetMapInfoData(map);
    image->SetPicture(info.image);
    nameText->SetText(LocalizationSystem::GetLocalisedValue(info.nameRef));
    infoText->SetText(LocalizationSystem::GetLocalisedValue(info.infoRef));
}

void MatchmakingMapEntry::SetHighligth(int mode, int map) {
    selectedHighlight->SetActive(mode == modeId && map == mapId);
}

void MatchmakingMapEntry::OnClick() {
    matchmakingManager->OnClickSandboxMap(modeId, mapId);
}

void MatchmakingManager::OnCreate() {
    // The lists must be built first, because LoadChoices ends by highlighting the chosen one among
    // the entries.
    BuildMapLists();
    LoadChoices();
    ListenToRelay();
}

void MatchmakingManager::OnUpdate() {
    // An abandoned request still counts here until its state returns to None, even though the
    // search itself has ended.
    mainManager->quickMatchJoin = searchGame || request != Request::None;
    if (searchGame) {
        searchingTime += Time::Delta();
    }
    // The time is kept in seconds but formatted from milliseconds: 75.5 becomes 75500 and is shown
    // as "01:15".
    searchTimeText->SetText(FormatDate(static_cast<std::int64_t>(searchingTime * 1000), "mm:ss"));
    if (isOpenPlaySelectionPanel) {
        ShowPlayerCount();
    }
}

void MatchmakingManager::BuildMapLists() {
    const MapsAndModes& table = *MapsAndModes::Instance();
    // Ids are taken to run from 0 without gaps, since each loop ends at the first id that the
    // table lacks.
    for (int mode = 0; table.HasMode(mode); ++mode) {
        for (int map = 0; table.HasMap(map); ++map) {
            if (IsOffered(mode, map)) {
                // A mode that offers a map must have its list in mapListContents, because at()
                // throws for a missing index.
                Entity& entry = Instantiate(mapEntryPrefab, {.parent = mapListContents.at(mode)});
                AllSandboxMapsUI.push_back(entry.Get<MatchmakingMapEntry>());
                AllSandboxMapsUI.back()->SetMapInformation(mode, map, *this);
            }
        }
    }
}

void MatchmakingManager::LoadChoices() {
    const auto& stored = OptionsManager::Instance()->optionsData;
    // A stored pair that is not offered is ignored as a whole, which leaves mode 0 and map 0.
    // Taking just one half could produce a pair that has no entry.
    if (IsOffered(stored.matchMode, stored.matchMap)) {
        m_matchMode = stored.matchMode;
        m_matchSandboxMap = stored.matchMap;
    }
    // Any stored value other than 1 counts as 0, so the selection receives one of these two
    // values.
    m_matchVoice = stored.matchVoice == 1 ? 1 : 0;
    voiceSupportSelection->SetCustomValue(m_matchVoice);
    ShowChoices();
}

void MatchmakingManager::SaveChoices() {
    OptionsManager::Instance()->SetMatchmakingOptions(m_matchMode, m_matchSandboxMap, m_matchVoice);
}

void MatchmakingManager::ShowChoices() {
    for (const Ref<MatchmakingMapEntry>& entry : AllSandboxMapsUI) {
        entry->SetHighligth(m_matchMode, m_matchSandboxMap);
    }
    const GameCore::MapInfoData& map = MapsAndModes::Instance()->GetMapInfoData(m_matchSandboxMap);
    const GameCore::ModInfoData& mode = MapsAndModes::Instance()->GetModInfoData(m_matchMode);
    for (const Ref<Ui::Text>& name : choiceViews.names) {
        name->SetText(LocalizationSystem::GetLocalisedValue(mode.nameRef) + " · " +
                      LocalizationSystem::GetLocalisedValue(map.nameRef));
    }
    for (const Ref<Ui::Image>& picture : choiceViews.pictures) {
        picture->SetPicture(map.image);
    }
}

void MatchmakingManager::OnClickSandboxMap(int mode, int map) {
    m_matchMode = mode;
    m_matchSandboxMap = map;
    ShowChoices();
    SaveChoices();
}

void MatchmakingManager::OnChangeMatchmakingOptions() {
    m_matchVoice = voiceSupportSelection->selectionKey;
    SaveChoices();
}

void MatchmakingManager::OnClickQuickPlayOptions() {
    optionsWindowCanvasGroup->Open();
}

// Nothing needs saving here, because each change of map, mode or voice has already been saved when
// it was made.
void MatchmakingManager::ConfirmOptionsOnClick() {
    optionsWindowCanvasGroup->Close();
}

void MatchmakingManager::PlayButtonOnClick() {
    OpenPlaySelection();
}

void MatchmakingManager::OpenPlaySelection() {
    // Must be set before the friends are requested, because ListAllInGameFriends drops its answer
    // while this is false.
    isOpenPlaySelectionPanel = true;
    regions.currentCloudRegionText->SetText(NetworkRegions::GetRegionString());
    ExtensionMethods::ActivateOnly(regions.regionsButtons, OptionsManager::Instance()->optionsData.CloudRegion);
    ShowPlayerCount();
    ResetFriendArea();
    // Both routines are kept so that ClosePlaySelection can stop them.
    refreshingFriends = Start(RequestFriends());
    stayingConnected = Start(StayConnected());
    playSelection->Play("Panel In");
}

/// Keeps the relay connected, to show the number of players. A failure is reported only when the player does something
/// that needs the connection.
Task<> MatchmakingManager::StayConnected() {
    Networking::RelayClientManager& link = *mainManager->relayClientManager;
    while (!link.HasHungUp()) {
        if (!Online::Relay().IsConnected()) {
            co_await link.TryConnect();
        }
        // The pause also applies while connected, so the loop goes on watching and reconnects
        // after a later loss.
        co_await Delay(link.RetrySeconds);
    }
}

void MatchmakingManager::ClosePlaySelection() {
    // The exchange clears the flag and returns its old value, so closing a closed panel neither
    // stops routines nor plays the animation again.
    if (std::exchange(isOpenPlaySelectionPanel, false)) {
        refreshingFriends.Stop();
        stayingConnected.Stop();
        playSelection->Play("Panel Out");
    }
}

void MatchmakingManager::ShowPlayerCount() {
    const Online::RelayService& relay = Online::Relay();
    regions.currentCloudActivePlayerText->SetText(relay.IsOnMasterServer() ? std::to_string(relay.PlayersOnline())
                                                                           : "n/a");
}

// Reports a missing connection itself, so a caller that gets false only has to stop.
Task<bool> MatchmakingManager::CheckConnection() {
    const bool isOnline = co_await DBManager::Instance()->CheckInternetConnectionIfEnabled();
    if (!isOnline) {
        mainManager->NetworkProblem();
    }
    co_return isOnline;
}

void MatchmakingManager::OnClickRoomsButton() {
    Start(EnterRoomLobby());
}

Task<> MatchmakingManager::EnterRoomLobby() {
    mainManager->ui.loadingPanel->SetActive(true);
    // The lobby is joined only after the connection check succeeds. The loading panel is hidden
    // after either outcome, and a failure leaves the play panel open.
    const bool isInLobby = co_await CheckConnection() && co_await mainManager->relayClientManager->JoinLobby();
    mainManager->ui.loadingPanel->SetActive(false);
    if (isInLobby) {
        mainManager->DirectOpenPanel(Panels::Operation);
        ClosePlaySelection();
    }
}

Task<> MatchmakingManager::RequestFriends() {
    friends.friendListLoading->SetActive(true);
    // Asks DBManager directly rather than through CheckConnection, so a failure appears in the
    // friend list alone and does not call NetworkProblem.
    if (co_await DBManager::Instance()->CheckInternetConnectionIfEnabled()) {
        if (const auto people = co_await DBManager::Instance()->friends->GetFriends()) {
            ListAllInGameFriends(*people);
            co_return;
        }
    }
    GetFriendsDataError();
}

// Leaves the area blank with the refresh button disabled. Callers then turn on what fits their
// state, so loading, empty and error never show together.
void MatchmakingManager::ResetFriendArea() {
    friends.friendsListTransform->DestroyChildren();
    friends.friendsRefreshButton->SetInteractable(false);
    friends.friendListLoading->SetActive(false);
    friends.friendListNoOne->SetActive(false);
    friends.friendListError->SetActive(false);
}

void MatchmakingManager::ListAllInGameFriends(const std::vector<FriendsData>& friendsData) {
    ResetFriendArea();
    // The panel may have closed while the answer was on its way, and then no rows are built.
    if (!isOpenPlaySelectionPanel) {
        return;
    }
    for (const FriendsData& person : friendsData) {
        // Values above InMenu are room ids. The same field is what a row later passes to
        // JoinFriendGame.
        if (person.isOnline > Rules::InMenu) {
            friends.addRow(*friends.friendsListTransform, person);
        }
    }
    // Counts the rows rather than the friends, so the "no one" entity also appears when all
    // friends are outside rooms.
    friends.friendListNoOne->SetActive(friends.friendsListTransform->ChildCount() == 0);
    friends.friendsRefreshButton->SetInteractable(true);
}

void MatchmakingManager::GetFriendsDataError() {
    ResetFriendArea();
    friends.friendListError->SetActive(true);
    friends.friendsRefreshButton->SetInteractable(true);
}

void MatchmakingManager::OnClickFriendsRefresh() {
    ResetFriendArea();
    friends.friendListLoading->SetActive(true);
    // The button stays disabled through the pause and the request, so taps cannot pile up
    // requests. The lambda itself is passed, not its task, because a coroutine lambda reads its
    // captures from the lambda object, which must still exist after the pause.
    refreshingFriends = Start([this]() -> Task<> {
        co_await Delay(FriendsRefreshSeconds);
        co_await RequestFriends();
    });
}

// Nothing is joined until the player agrees. Agreeing sets directJoinRoom before the join starts,
// and declining clears it.
void MatchmakingManager::JoinFriendGame(int roomId) {
    const auto join = [this, roomId] {
        mainManager->directJoinRoom = true;
        Start(mainManager->JoinWhenReady(std::to_string(roomId)));
    };
    mainManager->ui.roomMainPanel->Ask("joinOperationAsk", LocalizationSystem::GetLocalisedValue("joinOpFriend"), join,
                                       [this] { mainManager->directJoinRoom = false; });
}

void MatchmakingManager::OnClickChangeRegion() {
    if (regions.selectRegionsPanel->IsOpen()) {
        regions.selectRegionsPanel->Close();
    } else {
        regions.selectRegionsPanel->Open();
    }
}

void MatchmakingManager::OnClickRegionButton(int index) {
    // Choosing the current region, or one that CheckRegion rejects, changes nothing and leaves the
    // region panel open.
    if (index == OptionsManager::Instance()->optionsData.CloudRegion ||
        !Networking::RelayClientManager::CheckRegion(index)) {
        return;
    }
    const auto change = [this, index] {
        mainManager->ui.roomMainPanel->ShowProgress();
        // The region is changed before the sign-in scene is loaded, so the new sign-in starts with
        // it already chosen.
        OptionsManager::Instance()->ChangeRegion(index);
        mainManager->LoadAuthScene();
    };
    // The region panel makes way for the question and comes back if the player declines.
    regions.selectRegionsPanel->Close();
    mainManager->ui.roomMainPanel->Ask("changeRegion", LocalizationSystem::GetLocalisedValue("reLoginInfoRegion"),
                                       change, [this] { regions.selectRegionsPanel->Open(); });
}

}  // namespace Kestrum::Morvask2::GameManagement
