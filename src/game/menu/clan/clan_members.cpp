/*
 * Draws the clan's member list, searches it by name and carries out what the player may do with
 * the selected member. Changes of the clan arrive in UpdateUI, which either refreshes the text of
 * the rows or builds the list again. OnClickMember is the centre: taps, searches and rebuilds go
 * through it to set `selected`, the card and the buttons. Kicking and leaving ask first and then
 * run as tasks that wait for the gateway. `currentSearchPlayer` keeps a found member across
 * rebuilds, and `searching` holds the lookup.
 */
#include "game/menu/clan/clan_members.h"

#include <algorithm>
#include <utility>

#include <fmt/format.h>

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/base/ui/stray_taps.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/menu/clan/clan_card_ui.h"
#include "game/menu/clan/clan_member_entry.h"
#include "game/menu/clan/clan_member_role_manage.h"
#include "game/menu/clan/clan_notices.h"
#include "game/menu/shell/main_manager.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "rules/clan_tree.h"
#include "rules/names.h"

namespace Kestrum::Morvask2::Clan {
namespace {

ClanGateway& Clans() {
    return *DBManager::Instance()->clans;
}

bool IsMember(const std::string& userId) {
    return Clans().CurrentClanData && Clans().CurrentClanData->PublicClanData.Members.contains(userId);
}

/// Whether the player must hand over the clan before he can leave it.
bool MustHandOver() {
    // An owner who is alone may leave directly: with 1 member this is false, with 2 it is true.
    return Clans().CurrentUserRolePermissionLevel() == RolePermission::ClanOwner &&
           Clans().CurrentClanData->PublicClanData.Members.size() > 1;
}

/// Returns how many members have no loaded name and rank.
std::ptrdiff_t MissingMembers() {
    // Details are loaded separately from the member map. With 30 members in the map and details
    // for 25 of them, the result is 5.
    return std::ranges::count_if(Clans().CurrentClanData->PublicClanData.Members, [](const auto& member) {
        return Clans().GetClanMemberDetail(member.first) == nullptr;
    });
}

}  // namespace

// Built from the player's own record, so his row does not depend on which member details are
// loaded.
MemberDetails ClanMembers::Himself() const {
    const UserData& user = *UserData::Instance();
    return {user.GetUserId(), user.GetUsername(), user.GetExperience()};
}

// ---- The list

void ClanMembers::Show(ListState state) {
    // The four parts exclude each other, so each state shows exactly one of them.
    ui.allMemberList->SetActive(state == ListState::All);
    ui.searchMemberList->SetActive(state == ListState::Found);
    ui.memberListLoading->SetActive(state == ListState::Loading);
    ui.memberListInfo->SetActive(state == ListState::NotFound);
}

void ClanMembers::UpdateUI(std::string_view part) {
    // Only names and ranks have changed, so the rows stay and the selection is kept. A rebuild
    // would select the player's own row.
    if (part == ClanGateway::MemberRows) {
        UpdateRows();
        return;
    }
    if (part != Rules::ClanTree::Requests && part != Rules::ClanTree::Announcement) {
        UpdateMembersUI();
    }
    // A single member whose row is not loaded has most likely just joined, so his row is loaded at once.
    if (part == Rules::ClanTree::Members && MissingMembers() == 1) {
        // When two or more are missing, they wait for the "show more" button.
        Start(OnClickShowMoreMemberButton());
    }
}

// Closes the windows that belong to this tab and clears the search, so the panel opens next time
// with the full list.
void ClanMembers::OnPanelClosed() {
    OnClickCancelSearchMemberButton();
    clanCardDetailUI->OnClickCloseButton();
    clanMemberRoleManage->OnClickBackButton();
}

void ClanMembers::UpdateMembersUI() {
    const MemberDetails himself = Himself();
    // Also covers a clan that is not loaded. The code below reads CurrentClanData without another
    // check.
    if (!IsMember(himself.userId)) {
        return;
    }
    const MemberMap& members = Clans().CurrentClanData->PublicClanData.Members;
    ui.totalMembers->SetText(
        fmt::format("{} ({}/{})", LocalizationSystem::GetLocalisedValue("allMembers"), members.size(), CLAN_MAX_SIZE));
    ui.allMembersListTransform->DestroyChildren();
    allMemberEntriesUI.clear();
    for (const MemberDetails& details : Clans().ClanMembersDetails) {
        // The player has his own row above the list. Loaded details can outlast a membership, so
        // they are checked against the member map, which Setup needs as well.
        if (details.userId != himself.userId && members.contains(details.userId)) {
            allMemberEntriesUI.push_back(
                Instantiate(ui.clanMemberPrefab, {.parent = ui.allMembersListTransform}).Get<ClanMemberEntry>());
            allMemberEntriesUI.back()->Setup(details, *this);
        }
    }
    ui.showMore->SetActive(MissingMembers() > 0);
    ui.himselfUI->Setup(himself, *this);

    // A rebuild must not disturb a search. A found member who is still in the clan is shown again,
    // one who has left ends the search, and during a running lookup the loading view stays.
    if (currentSearchPlayer && IsMember(currentSearchPlayer->userId)) {
        SearchMemberFound(*currentSearchPlayer);
        return;
    }
    if (currentSearchPlayer) {
        OnClickCancelSearchMemberButton();
    } else if (!searching.IsRunning()) {
        Show(ListState::All);
    }
    OnClickMember(himself);
    // OnClickMember shows the button for leaving the clan, perhaps where the player was about to tap a button for
    // another member.
    Kestrum::UI::KeepFromStrayTaps(ui.leaveClanButton, Kestrum::UI::MovedBy::Others);
}

void ClanMembers::UpdateRows() {
    // A row without loaded details keeps its old text.
    for (const Ref<ClanMemberEntry>& row : allMemberEntriesUI) {
        if (const MemberDetails* details = Clans().GetClanMemberDetail(row->UserId())) {
            row->Setup(*details, *this);
        }
    }
    // Selecting the same member again redraws his card and buttons with the new details.
    if (const MemberDetails* chosen = Clans().GetClanMemberDetail(selected.userId)) {
        OnClickMember(*chosen);
    }
}

Task<> ClanMembers::OnClickShowMoreMemberButton() {
    // Hidden during the load, so that it cannot be tapped twice. UpdateMembersUI shows it again if
    // members are still missing.
    ui.showMore->SetActive(false);
    co_await Clans().HandleClanMembers();
    UpdateMembersUI();
}

// ---- The chosen member

void ClanMembers::OnClickMember(const MemberDetails& member) {
    // A row can outlast the membership until the next rebuild, so a tap on it may come too late.
    if (!IsMember(member.userId)) {
        return;
    }
    selected = member;
    ui.himselfUI->SetHighlight(ui.himselfUI->UserId() == member.userId);
    for (const Ref<ClanMemberEntry>& row : allMemberEntriesUI) {
        row->SetHighlight(row->UserId() == member.userId);
    }
    ui.clanCardUI->SetCardInformation(member);

    const bool isHimself = member.userId == UserData::Instance()->GetUserId();
    const bool isLeader = member.userId == Clans().CurrentClanData->PublicClanData.Profile.Details.Creator;
    // Leaving is offered only on the player's own row, managing and kicking only on others. The
    // clan's creator cannot be kicked from here, whatever the player's permissions.
    ui.leaveClanButton->SetActive(isHimself);
    ui.manageMemberButton->SetActive(!isHimself && Clans().CP_CanManageMember());
    ui.kickMemberButton->SetActive(!isHimself && !isLeader && Clans().CP_CanKickMember());
}

void ClanMembers::OnClickDetailViewClanCard() {
    clanCardDetailUI->OpenDetailView(selected);
}

void ClanMembers::OnClickManageMember() {
    clanMemberRoleManage->RequestManageRoleWindow(selected);
}

void ClanMembers::OnClickKickMember() {
    // Captures a copy of the member, because `selected` may change while the question is open and
    // the wrong member would be kicked.
    mainManager->ui.roomMainPanel->Ask("kickFromClan", selected.username,
                                       [this, member = selected] { Start(ConfirmKickMember(member)); });
}

Task<> ClanMembers::ConfirmKickMember(MemberDetails member) {
    mainManager->ui.roomMainPanel->ShowProgress();
    const bool isKicked = co_await Clans().KickMember(member.userId);
    mainManager->ui.roomMainPanel->Dismiss();
    if (isKicked) {
        SendSuccessAbout(member.username, "kickedOutOfDrom");
    } else {
        SendRefusal("sww");
    }
}

void ClanMembers::OnClickLeaveClan() {
    // Refuses before asking, so the player does not confirm something that he cannot do yet.
    if (MustHandOver()) {
        SendRefusal("leaveLeaderInfo");
        return;
    }
    mainManager->ui.roomMainPanel->Ask("leaveClanTitle", LocalizationSystem::GetLocalisedValue("leaveClanInfo"),
                                       [this] { Start(ConfirmLeaveClan()); });
}

Task<> ClanMembers::ConfirmLeaveClan() {
    // Checks again, because somebody may have joined or made the player the leader while he was deciding.
    if (MustHandOver()) {
        // The question is still open here and has to be dismissed before the refusal.
        mainManager->ui.roomMainPanel->Dismiss();
        SendRefusal("leaveLeaderInfo");
        co_return;
    }
    mainManager->ui.roomMainPanel->ShowProgress();
    const bool hasLeft = co_await Clans().LeaveClan();
    mainManager->ui.roomMainPanel->Dismiss();
    if (hasLeft) {
        SendSuccess("leaveClanCmplt");
    } else {
        SendRefusal("sww");
    }
}

// ---- The search

void ClanMembers::OnClickSearhMemberButton() {
    const std::string username = Rules::NormalizeUsername(ui.searchInputfield->GetText());
    if (username.empty()) {
        return;
    }
    // The player's own details are at hand, so his row is selected without a lookup.
    if (username == Rules::NormalizeUsername(UserData::Instance()->GetUsername())) {
        OnClickCancelSearchMemberButton();
        OnClickMember(Himself());
        return;
    }
    ui.searchIcons[0]->SetActive(false);
    ui.searchIcons[1]->SetActive(true);
    Show(ListState::Loading);
    // Kept in `searching`, so that typing or cancelling can stop the lookup and UpdateMembersUI
    // can tell that it is running.
    searching = Start(SearchMember(username));
}

Task<> ClanMembers::SearchMember(std::string username) {
    const std::optional<OtherPlayer> player = co_await DBManager::Instance()->GetUserDataWithUseranme(username);
    // Only a failed lookup gives no value. A player who exists but belongs to no clan or another
    // one ends in NotFound.
    if (!player) {
        OnClickCancelSearchMemberButton();
        SendRefusal("sww");
    } else if (IsMember(player->userId)) {
        SearchMemberFound({player->userId, player->username, player->score});
    } else {
        Show(ListState::NotFound);
    }
}

void ClanMembers::SearchMemberFound(const MemberDetails& member) {
    currentSearchPlayer = member;
    ui.searchedMember->Setup(member, *this);
    // OnClickMember highlights only the player's own row and those of the full list, so this
    // separate row is highlighted here.
    ui.searchedMember->SetHighlight(true);
    Show(ListState::Found);
    OnClickMember(member);
}

void ClanMembers::OnChangeSearchInputfield() {
    searching.Stop();
    // Reads and clears the found member in one step. If there was one, he was selected, and the
    // selection returns to the player's own row. Otherwise it stays as it is while the player
    // types.
    const bool wasFound = std::exchange(currentSearchPlayer, std::nullopt).has_value();
    ui.searchIcons[0]->SetActive(true);
    ui.searchIcons[1]->SetActive(false);
    Show(ListState::All);
    if (wasFound) {
        OnClickMember(Himself());
    }
}

void ClanMembers::OnClickCancelSearchMemberButton() {
    // Silent, so the handler is called by hand and runs even if the field was empty already.
    ui.searchInputfield->SetText({}, Ui::Notice::Silent);
    OnChangeSearchInputfield();
}

}  // namespace Kestrum::Morvask2::Clan
