#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/services/gateway/clan_gateway.h"

namespace Kestrum::Morvask2::Clan {

class ClanEntry;
class ClanManager;
class SquadInfoPanel;

/// Lists the newest clans or the results of a search, with the selected clan beside the list. Players without a clan
/// see this as the page "Search", where they can join a clan. Members see it as a tab.
class ClanBrowser final : public Component {
public:
    struct SearchList {
        Ref<Entity> main;  ///< The list, with the selected clan beside it.
        Ref<Entity> list;
        Ref<Entity> listTransform;  ///< The parent of the rows.
        Ref<Entity> info;           ///< A message in place of the rows.
        Ref<Ui::Text> infoText;
        Ref<Entity> loading;
        Ref<SquadInfoPanel> infoPanel;

        ClanGateway::ClanMap clans;
        std::vector<Ref<ClanEntry>> entries;
    };

    Ref<ClanManager> clanManager;
    SearchList recommendClans;
    SearchList searchClans;
    Ref<Ui::TextInput> searchInputfield;
    std::array<Ref<Ui::Button>, 2> searchState;  ///< The buttons that start a search and leave its results.
    Ref<Ui::Button> refreshButton;
    Template entryTemplate;

    /// Reads the newest clans.
    void InitRecommendedClans();
    /// Lists the newest clans. Downloads them only if no page has downloaded them yet.
    void LoadOtherClansPage();
    /// Shows an empty list with its loading indicator.
    void ResetPage();

    void OnClickRefreshButton();
    /// Searches for clans whose name or tag begins with the typed text.
    void OnClickSearchSquadButton();
    void OnClickCancelSearchClanButton();
    void OnChangeClanSearchInputfield();

private:
    Task<> GetRecommendClans(bool refreshesInvites);
    Task<> Search(std::string text);
    void ShowList(SearchList& shown);
    void SetBusy(bool state);
    void Reset(SearchList& list);
    void ShowMessage(SearchList& list, const char* key);
    void ListClans(SearchList& list, ClanGateway::ClanMap clans);
    void Select(SearchList& list, const std::string& clanId);

    Routine reading;
    Routine searching;
};

}  // namespace Kestrum::Morvask2::Clan
