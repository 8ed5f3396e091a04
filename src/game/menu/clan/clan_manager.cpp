#include "game/menu/clan/clan_manager.h"

#include "engine/ui/group.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/widgets/question_window.h"
#include "game/base/ui/widgets/tab_manager.h"
#include "game/menu/clan/clan_browser.h"
#include "game/menu/clan/clan_create_page.h"
#include "game/menu/clan/clan_error_handler_ui.h"
#include "game/menu/clan/clan_flag_3d.h"
#include "game/menu/clan/clan_panel_tab.h"
#include "game/menu/clan/clan_requests.h"
#include "game/menu/clan/squad_badge_editor.h"
#include "game/menu/shell/main_manager.h"
#include "game/menu/widgets/country_flag_selector.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "rules/clan_limits.h"
#include "rules/clan_tree.h"

namespace Kestrum::Morvask2::Clan {

using Kestrum::UI::MainMenuNotification;
using Kestrum::UI::PlayerNotificationType;

void ClanManager::OnStart() {
    Events::Get().PanelChanged.Add(this, &ClanManager::OnPanelChanged);
    Events::Get().ChangeLocalClanData.Add(this, &ClanManager::OnChangeUserLocalClanData);
    DBManager::Instance()->clans->clanDataChanged.Add(this, &ClanManager::OnClanDataChanged);
    following = Start(FollowClan(UserData::Instance()->GetClan()));
}

// ---- The panel

void ClanManager::OpenClanPanel() {
    mainManager->OpenPanel(Panels::Clan);
}

void ClanManager::CloseClanPanel() {
    mainManager->OpenPanel(Panels::Lobby);
}

/// Handles every opening and closing of the clan panel, including those by the menu's top bar.
void ClanManager::OnPanelChanged() {
    const bool wasOpen = std::exchange(m_isClanPanelOpen, mainManager->currentActivePanel == Panels::Clan);
    if (m_isClanPanelOpen && !wasOpen) {
        const std::string clanId = UserData::Instance()->GetClan();
        if (clanId.empty()) {
            OpenNoClanPanels();
        } else {
            RequestClanMainPage(clanId);
        }
    } else if (wasOpen && !m_isClanPanelOpen) {
        loading.Stop();
        errorHandlerUI->Close();
        squadBadgeEditor->CloseBadgeEditor();
        for (const Ref<ClanPanelTab>& tab : tabs) {
            tab->OnPanelClosed();
        }
        // The lobby shows whether players ask to join, so the clan must be loaded behind the closed panel too.
        if (!following.IsRunning()) {
            following = Start(FollowClan(UserData::Instance()->GetClan()));
        }
    }
}

void ClanManager::OnChangeUserLocalClanData() {
    const std::string clanId = UserData::Instance()->GetClan();
    requests->UpdateNotification();
    if (!m_isClanPanelOpen) {
        following.Stop();
        following = Start(FollowClan(clanId));
        return;
    }
    // The same clan is reported again after a lost connection. It need not be loaded a second time.
    if (clanId == shownClanId) {
        return;
    }
    if (clanId.empty()) {
        mainManager->ui.roomMainPanel->Dismiss();  // Closes any question about the clan's members or roles.
        CloseClanPanel();
    } else if (!DBManager::Instance()->clans->clanDataChangeFromClient) {
        RequestClanMainPage(clanId);
    }
}

Task<> ClanManager::FollowClan(std::string clanId) {
    const Ref<ClanGateway> clans = DBManager::Instance()->clans;
    co_await Until([clans] { return clans->ClanInitStatus != ClanDataInitStatus::Initializing; });
    if (!clanId.empty()) {
        const bool isLoaded =
            clans->ClanInitStatus == ClanDataInitStatus::initialized && clans->CurrentClanID == clanId;
        const Result<void, ClanDataError> ready =
            co_await (isLoaded ? clans->CheckClanDataListenerState() : clans->RequestClanData(clanId));
        if (!ready) {
            co_return;  // The player is not told, because the clan panel will try again.
        }
    }
    requests->UpdateNotification();
}

// ---- Without a clan

void ClanManager::OpenNoClanPanels() {
    shownClanId.clear();
    menuClanFlag3D->Hide();
    ui.SquadMainCanvasGroup->SetVisible(false);
    ui.NoSquadCanvasGroup->SetVisible(true);
    OpenPage("Main");
}

void ClanManager::OnClickMainPageSelectionButton(int buttonIndex) {
    const UserData& user = *UserData::Instance();
    if (user.GetClan().empty() && user.GetRank() >= FoundingRank) {
        OpenPage(buttonIndex == 0 ? "Search" : "Create");
        return;
    }
    const char* reason = user.GetClan().empty() ? "clanLockInfo" : "alreadyInClan";
    MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue(reason),
                                           PlayerNotificationType::negative);
}

void ClanManager::OpenPage(const std::string& pageName) {
    for (const ClanPages& page : ui.Pages) {
        page.canvasGroup->SetVisible(page.PageName == pageName);
    }
    if (pageName == "Create") {
        createPage->OnOpenCreateSquadPage();
    } else if (pageName == "Search") {
        searchPage->InitRecommendedClans();
    }
}

// ---- With a clan

void ClanManager::RequestClanMainPage(const std::string& clanId, bool tryAgain) {
    if (!m_isClanPanelOpen) {
        return;
    }
    if (shownClanId != clanId) {
        // Closes the windows for founding a clan, because another clan may have accepted the player meanwhile.
        squadBadgeEditor->CloseBadgeEditor();
        mainManager->ui.flagSelector->Get<UI::CountryFlagSelector>()->OnClickCloseSelector();
        mainManager->ui.buyItemPanel.panel->Dismiss();
        menuClanFlag3D->Hide();
        ui.mainTabManager->OpenFirstTab();
        shownClanId = clanId;
    }
    ui.NoSquadCanvasGroup->SetVisible(false);
    ui.SquadMainCanvasGroup->SetVisible(true);
    ui.mainPanelsCanvasGroup->SetVisible(false);
    ui.mainPanelsLoading->SetActive(true);
    for (const Ref<ClanPanelTab>& tab : tabs) {
        tab->ShowLoading();
    }
    loading.Stop();
    loading = Start(InitClanData(clanId, tryAgain));
}

Task<> ClanManager::InitClanData(std::string clanId, bool tryAgain) {
    constexpr double TryAgainSeconds = 5;
    if (tryAgain) {
        co_await Delay(TryAgainSeconds);
    }
    if (!co_await DBManager::Instance()->CheckInternetConnection()) {
        errorHandlerUI->OnInitConnectionFail(clanId);
        co_return;
    }
    const Ref<ClanGateway> clans = DBManager::Instance()->clans;
    // An earlier load may still run, although the player has left the panel meanwhile.
    co_await Until(
        [this, clans] { return !following.IsRunning() && clans->ClanInitStatus != ClanDataInitStatus::Initializing; });
    const bool isLoaded = clans->ClanInitStatus == ClanDataInitStatus::initialized && clans->CurrentClanID == clanId;
    const Result<void, ClanDataError> ready =
        co_await (isLoaded ? clans->CheckClanDataListenerState() : clans->RequestClanData(clanId));
    if (!ready) {
        errorHandlerUI->OnClanDataInitError(ready.Failure(), clanId);
        co_return;
    }
    // The lobby has loaded only the player and the leader, so the first page of members may still be missing.
    constexpr std::size_t FirstPage = 5;
    if (clans->CurrentClanData && clans->ClanMembersDetails.size() < FirstPage &&
        !co_await clans->HandleClanMembers()) {
        errorHandlerUI->OnClanDataInitError(ClanDataError::MemberDataFailure, clanId);
        co_return;
    }
    if (!clans->CurrentClanData) {
        co_return;  // The player has just lost the clan, and the panel is about to close.
    }
    UpdateBadge();
    UpdateTabs({});
    ui.mainPanelsLoading->SetActive(false);
    ui.mainPanelsCanvasGroup->SetVisible(true);
    if (isLoaded) {
        clans->Start(clans->RefreshClanMembers());
    }
}

void ClanManager::OnClanDataChanged(const std::string& part) {
    if (part == Rules::ClanTree::Profile) {
        UpdateBadge();
    }
    requests->UpdateNotification();
    // During a load nothing is updated here, because the end of the load updates all tabs.
    if (m_isClanPanelOpen && !loading.IsRunning()) {
        UpdateTabs(part);
    }
}

void ClanManager::UpdateBadge() {
    const Icon& icon = DBManager::Instance()->clans->CurrentClanData->PublicClanData.Profile.Details.Icon;
    menuClanFlag3D->SetFlag(icon);
    mainManager->UpdateCurrentClanIcon(icon);
}

void ClanManager::UpdateTabs(const std::string& part) {
    for (const Ref<ClanPanelTab>& tab : tabs) {
        tab->UpdateUI(part);
    }
}

void ClanManager::OpenManagePanel(const std::string& name) {
    ui.mainTabManager->OpenPanel("Manage");
    ui.manageTabManager->OpenPanel(name);
}

}  // namespace Kestrum::Morvask2::Clan
