#pragma once

#include <string_view>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Clan {

/// One of the tabs that a member sees in the clan panel. ClanManager updates it when the data of
/// `DBManager::Instance()->clans` change.
class ClanPanelTab : public Component {
public:
    /// Shows the tab's loading indicator while the clan is being loaded.
    virtual void ShowLoading() = 0;
    /// Shows the loaded clan. `part` names the changed part, as in `ClanGateway::clanDataChanged`. An empty `part`
    /// means that everything is new. A form keeps what the player is typing, unless the part that it edits has changed.
    virtual void UpdateUI(std::string_view part) = 0;
    /// Closes the windows of the tab, because the player has left the panel.
    virtual void OnPanelClosed() {}
};

}  // namespace Kestrum::Morvask2::Clan
