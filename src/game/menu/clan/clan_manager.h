#pragma once

#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/gateway/clan_gateway.h"

namespace Kestrum::UI {
class TabManager;
}

namespace Kestrum::Morvask2::GameManagement {
class MainManager;
}

namespace Kestrum::Morvask2::Clan {

class ClanBrowser;
class ClanCreatePage;
class ClanErrorHandlerUI;
class ClanPanelTab;
class ClanFlag3D;
class ClanRequests;
class SquadBadgeEditor;

/// The panel "Clan", on the entity "Clan Manager". It shows a player without a clan the pages "Main", "Create" and
/// "Search", and a member the tabs of his clan. Each page and tab is a component of its own.
class ClanManager final : public Component {
public:
    struct ClanPages {
        std::string PageName;
        Ref<Ui::Group> canvasGroup;
    };

    struct UIElements {
        Ref<Ui::Group> NoSquadCanvasGroup;  ///< The pages for a player without a clan.
        std::vector<ClanPages> Pages;
        Ref<Ui::Group> SquadMainCanvasGroup;   ///< The view for members.
        Ref<Ui::Group> mainPanelsCanvasGroup;  ///< The tabs, which are hidden until the clan is loaded.
        Ref<Entity> mainPanelsLoading;
        Ref<UI::TabManager> mainTabManager;
        Ref<UI::TabManager> manageTabManager;  ///< Inside the tab "Manage".
    };

    Ref<GameManagement::MainManager> mainManager;
    UIElements ui;
    std::vector<Ref<ClanPanelTab>> tabs;
    Ref<ClanCreatePage> createPage;
    Ref<ClanBrowser> searchPage;
    Ref<ClanRequests> requests;
    Ref<SquadBadgeEditor> squadBadgeEditor;
    Ref<ClanErrorHandlerUI> errorHandlerUI;
    Ref<ClanFlag3D> menuClanFlag3D;

    ClanGateway::ClanMap RecommendClans;  ///< The newest clans, as last read by any page.

    void OnStart() override;

    // ---- The panel

    void OpenClanPanel();
    void CloseClanPanel();
    bool IsClanPanelOpen() const { return m_isClanPanelOpen; }

    // ---- Without a clan

    /// Opens the page "Search" (0) or "Create" (1). Both need rank 5.
    void OnClickMainPageSelectionButton(int buttonIndex);
    /// "Main", "Create" or "Search".
    void OpenPage(const std::string& pageName);

    // ---- With a clan

    /// Loads the clan and shows it. With `tryAgain` it waits for a while first.
    void RequestClanMainPage(const std::string& clanId, bool tryAgain = false);
    /// "ClanInfo", "ClanRole" or "Announcement".
    void OpenManagePanel(const std::string& name);

private:
    void OnPanelChanged();
    void OnChangeUserLocalClanData();
    void OnClanDataChanged(const std::string& part);
    void OpenNoClanPanels();
    /// Loads the clan behind the closed panel, so that the lobby can show whether players ask to join.
    Task<> FollowClan(std::string clanId);
    Task<> InitClanData(std::string clanId, bool tryAgain);
    /// Shows the clan's badge on the flag and on the player's soldier.
    void UpdateBadge();
    void UpdateTabs(const std::string& part);

    bool m_isClanPanelOpen = false;
    std::string shownClanId;  ///< The clan that the panel shows or loads. Empty for a player without a clan.
    Routine loading;
    Routine following;
};

}  // namespace Kestrum::Morvask2::Clan
