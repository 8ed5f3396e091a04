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

/// Other clans: the newest ones, or those that a search has found, with the selected one beside its list. It is the
/// page "Search" of a player without a clan, who can join there, and a tab of the clan face.
class ClanBrowser final : public Component {
public:
    struct SearchList {
        Ref<Entity> main;  ///< The rows with the panel beside them.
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
    std::array<Ref<Ui::Button>, 2> searchState;  ///< Search, and cancel while results are shown.
    Ref<Ui::Button> refreshButton;
    Template entryTemplate;

    /// Reads the newest clans.
    void InitRecommendedClans();
    /// The same, unless some page has read them before.
    void LoadOtherClansPage();
    /// Back to the empty list behind its loading sign.
    void ResetPage();

    void OnClickRefreshButton();
    /// By the beginning of a name or a tag.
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
