#pragma once

#include <functional>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/record/other_players.h"

namespace Kestrum::UI {
class TripleSelectionUI;
}

namespace Online {
struct JoinFailure;
}

namespace Kestrum::Morvask2::GameManagement {

class MainManager;
class MatchmakingManager;

/// One of the choices for quick play: a map with a mode.
class MatchmakingMapEntry final : public Component {
public:
    Ref<Ui::Text> nameText;
    Ref<Ui::Text> infoText;
    Ref<Ui::Image> image;
    Ref<Entity> selectedHighlight;

    void SetMapInformation(int mode, int map, MatchmakingManager& manager);
    /// Highlights the entry if it stands for this choice.
    void SetHighligth(int mode, int map);
    void OnClick();

private:
    Ref<MatchmakingManager> matchmakingManager;
    int modeId = 0;
    int mapId = 0;
};

/// The play panel, on the entity "Matchmaking Manager": quick play, the button for the rooms, friends who are playing,
/// and the region.
class MatchmakingManager final : public Component {
public:
    /// The list of friends, with entities for loading, an empty list and an error.
    struct FriendArea {
        Ref<Entity> friendListLoading;
        Ref<Entity> friendListNoOne;
        Ref<Entity> friendListError;
        Ref<Ui::Button> friendsRefreshButton;
        Ref<Entity> friendsListTransform;
        std::function<void(Entity& list, const FriendsData& person)> addRow;
    };

    struct RegionArea {
        Ref<Ui::Text> currentCloudRegionText;
        Ref<Ui::Text> currentCloudActivePlayerText;
        Ref<Ui::Popup> selectRegionsPanel;
        std::vector<Ref<Entity>> regionsButtons;  ///< Each region button's highlight, by region index.
    };

    /// The texts and pictures in the whole menu that show the current choice for quick play.
    struct ChoiceViews {
        std::vector<Ref<Ui::Text>> names;
        std::vector<Ref<Ui::Image>> pictures;
    };

    Ref<MainManager> mainManager;
    Ref<Ui::Animator> playSelection;
    Ref<Ui::Popup> searchingPanel;
    Ref<Ui::Text> searchTimeText;
    Ref<Ui::Popup> optionsWindowCanvasGroup;
    Ref<UI::TripleSelectionUI> voiceSupportSelection;
    std::vector<Ref<Entity>> mapListContents;  ///< By mode.
    Template mapEntryPrefab;
    ChoiceViews choiceViews;
    FriendArea friends;
    RegionArea regions;

    bool isOpenPlaySelectionPanel = false;

    void OnCreate() override;
    void OnUpdate() override;

    void PlayButtonOnClick();
    void ClosePlaySelection();
    void OnClickRoomsButton();

    // ---- Quick play

    void OnClickQuickPlayButton();
    void OnClickCancelQuickPlay();
    void OnClickQuickPlayOptions();
    void ConfirmOptionsOnClick();
    void OnClickSandboxMap(int mode, int map);
    void OnChangeMatchmakingOptions();

    // ---- Friends in rooms

    void ListAllInGameFriends(const std::vector<FriendsData>& friendsData);
    void GetFriendsDataError();
    void OnClickFriendsRefresh();
    void JoinFriendGame(int roomId);

    // ---- Region

    void OnClickChangeRegion();
    void OnClickRegionButton(int index);

private:
    /// The state of quick play's request for a room. The answer to an abandoned request still arrives.
    enum class Request { None, Wanted, Abandoned };

    void OpenPlaySelection();
    void BuildMapLists();
    void LoadChoices();
    void SaveChoices();
    void ShowChoices();
    void ShowPlayerCount();
    Task<> StayConnected();
    Task<bool> CheckConnection();
    Task<> EnterRoomLobby();
    Task<> RequestFriends();
    void ResetFriendArea();

    void ListenToRelay();
    Task<> Search();
    void StopSearch();
    void CreateQuickRoom();
    void OnJoinedRoom();
    Task<> EnterMatch();
    void OnNoRoom(const Online::JoinFailure& failure);
    void OnRequestFailed();

    int m_matchMode = 0;
    int m_matchSandboxMap = 0;
    int m_matchVoice = 0;
    std::vector<Ref<MatchmakingMapEntry>> AllSandboxMapsUI;

    bool searchGame = false;
    Request request = Request::None;
    double searchingTime = 0;  ///< s
    Routine ReadyEnumerator;
    Routine refreshingFriends;
    Routine stayingConnected;
};

}  // namespace Kestrum::Morvask2::GameManagement
