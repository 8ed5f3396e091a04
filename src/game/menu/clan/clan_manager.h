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
class ClanFaceTab;
class ClanFlag3D;
class ClanRequests;
class SquadBadgeEditor;

/// The panel "Clan", on the entity "Clan Manager". A player without a clan finds the pages "Main", "Create" and
/// "Search" there, and a member the clan face with its tabs. Each page and tab is a component of its own.
class ClanManager final : public Component {
public:
    struct ClanPages {
        std::string PageName;
        Ref<Ui::Group> canvasGroup;
    };

    struct UIElements {
        Ref<Ui::Group> NoSquadCanvasGroup;  ///< The face of a player without a clan.
        std::vector<ClanPages> Pages;
        Ref<Ui::Group> SquadMainCanvasGroup;   ///< The clan face.
        Ref<Ui::Group> mainPanelsCanvasGroup;  ///< What of it has to wait for the clan.
        Ref<Entity> mainPanelsLoading;
        Ref<UI::TabManager> mainTabManager;
        Ref<UI::TabManager> manageTabManager;  ///< Inside the tab "Manage".
    };

    Ref<GameManagement::MainManager> mainManager;
    UIElements ui;
    std::vector<Ref<ClanFaceTab>> tabs;
    Ref<ClanCreatePage> createPage;
    Ref<ClanBrowser> searchPage;
    Ref<ClanRequests> requests;
    Ref<SquadBadgeEditor> squadBadgeEditor;
    Ref<ClanErrorHandlerUI> errorHandlerUI;
    Ref<ClanFlag3D> menuClanFlag3D;

    ClanGateway::ClanMap RecommendClans;  ///< As last read, by whichever page.

    void OnStart() override;

    // ---- The panel

    void OpenClanPanel();
    void CloseClanPanel();
    bool IsClanPanelOpen() const { return m_isClanPanelOpen; }

    // ---- Without a clan

    /// 0 leads to the search and 1 to the creation, from rank 5.
    void OnClickMainPageSelectionButton(int buttonIndex);
    /// "Main", "Create" or "Search".
    void OpenPage(const std::string& pageName);

    // ---- The clan face

    /// Loads the clan and shows it. A second try waits for a while first.
    void RequestClanMainPage(const std::string& clanId, bool tryAgain = false);
    /// "ClanInfo", "ClanRole" or "Announcement".
    void OpenManagePanel(const std::string& name);

private:
    void OnPanelChanged();
    void OnChangeUserLocalClanData();
    void OnClanDataChanged(const std::string& part);
    void OpenNoClanPanels();
    /// Loads the clan behind the closed panel, so that the lobby can tell who waits to join.
    Task<> FollowClan(std::string clanId);
    Task<> InitClanData(std::string clanId, bool tryAgain);
    /// Wherever the menu shows it: on the flag and on the player's soldier.
    void UpdateBadge();
    void UpdateTabs(const std::string& part);

    bool m_isClanPanelOpen = false;
    std::string shownClanId;  ///< Whose face the panel shows or loads; empty for the pages without a clan.
    Routine loading;
    Routine following;
};

}  // namespace Kestrum::Morvask2::Clan
