#pragma once

#include <string>
#include <vector>

#include "engine/scene/template.h"
#include "game/menu/friends/fr_list_user.h"
#include "game/menu/widgets/list_renewal.h"

namespace Kestrum::UI {
class TabManager;
}

namespace Kestrum::Morvask2 {
class PlayerVisiualManager;
}

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
class QuestionWindow;
}  // namespace Kestrum::Morvask2::GameManagement

namespace Kestrum::Morvask2::Social {

/// The friends panel, on the entity "Friend Manager", with friends, requests, the search and a friend's profile. It
/// also opens and closes the lobby's tab of invitations. When the player leaves the panel, its rows are removed and its
/// loads are stopped.
class FriendManager final : public Component {
public:
    static constexpr char RequestsTab[] = "Requests";

    struct List {
        Ref<Entity> content;
        Ref<Entity> loading;
        Ref<Entity> empty;
        Ref<Entity> failed;
        Ref<Ui::Button> refreshButton;
        Routine load;
    };

    struct Search {
        Ref<Ui::TextInput> input;
        Ref<Ui::Button> button;
        Ref<Entity> loadingIcon;
        Ref<Entity> info;
        Ref<Ui::Text> correctText;
        Ref<Entity> content;
    };

    struct ProfileView {
        Ref<Entity> loadingPanel;
        PlayerPlate plate;
        Ref<Ui::Text> fp_kill;
        Ref<Ui::Text> fp_deaths;
        Ref<Ui::Text> fp_headshot;
        Ref<Ui::Text> fp_kdRatio;
        Ref<PlayerVisiualManager> playerVisualManager;
        Ref<Entity> turntable;
    };

    Ref<GameManagement::MainManager> mainManager;
    Ref<Kestrum::UI::TabManager> tabs;
    Template rowTemplate;
    List friends;
    List requests;
    Search search;
    ProfileView profile;
    Ref<Ui::Group> friendPanels;
    Ref<Ui::Group> profileViewPanels;
    Ref<GameManagement::QuestionWindow> notificationWindow;
    std::vector<Ref<Entity>> invitesNotificationIcons;
    Ref<Ui::Animator> invitesAnimator;

    void OnCreate() override;

    // ---- The lists

    void OpenPanel();
    void RefreshFriendList();
    void RefreshInviteList();
    void DeleteFriendRequest(const FriendsData& person, Ref<FR_ListUser> row);
    /// Asks whether to follow a friend into his room. The room browser handles the join.
    void AskToJoin(int roomId);

    // ---- The search

    void SearchUserRequest();
    Task<> AddFriend(std::string userId, Ref<FR_ListUser> row);

    // ---- A friend's profile

    void ProfileViewRequest(const FriendsData& person);
    void ExitProfileViewScene();

    // ---- The tab of invitations into rooms

    void AnimateInviteTab();
    void InviteTabOut();

private:
    bool IsShown() const;
    void OnPanelChanged();
    /// Removes the rows, stops all loads and the search, and closes the profile.
    void ClearFriendsTabUI();
    void OnFriendRequest();
    void InvitesNotificationIconState(bool state);

    void Reload(List& list, FR_ListUser::FR_ListType type, Future<bool> isOnline);
    Task<> Load(List& list, FR_ListUser::FR_ListType type, Future<bool> isOnline);
    Future<bool> Probe();
    void AddRow(const Ref<Entity>& parent, FR_ListUser::FR_ListType type, const FriendsData& person);
    Task<> ConfirmDeleteCurrentFriend(std::string userId, Ref<FR_ListUser> row);
    Task<> JoinFriendOperation(std::string roomId);

    Task<> RunSearch(std::string username);
    void CorrectSearchRequest(SearchFailure failure);
    void ClearSearchResult();

    Task<> GetMyFriendData(FriendsData person);

    Kestrum::UI::ListRenewal requestsRenewal;
    Routine searching;
    Routine viewing;
    Quat turntableAtRest;
    bool inviteTabIsOn = false;
};

}  // namespace Kestrum::Morvask2::Social
