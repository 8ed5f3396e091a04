#pragma once

#include <string_view>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Clan {

/// One tab of the clan face: what a member sees. It draws from `DBManager::Instance()->clans`, and ClanManager tells it
/// when.
class ClanFaceTab : public Component {
public:
    /// Covers the tab with its loading sign, as the clan is being loaded.
    virtual void ShowLoading() = 0;
    /// Draws the clan that is loaded. `part` is the one that has changed, as `ClanGateway::clanDataChanged` names it,
    /// or empty for all of it. A form keeps what is being typed unless its own part has changed.
    virtual void UpdateUI(std::string_view part) = 0;
    /// The panel has closed, whichever way: ends whatever the player had open.
    virtual void OnPanelClosed() {}
};

}  // namespace Kestrum::Morvask2::Clan
