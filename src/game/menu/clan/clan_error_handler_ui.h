#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {

class ClanManager;

/// The message that a clan could not be loaded. It closes only with its buttons or when the player leaves the panel.
class ClanErrorHandlerUI final : public Component {
public:
    Ref<ClanManager> clanManager;
    Ref<Ui::Popup> mainGroup;
    Ref<Ui::Text> errorTitle;
    Ref<Ui::Text> errorInfo;

    void OnInitConnectionFail(const std::string& clanId);
    void OnClanDataInitError(ClanDataError error, const std::string& clanId);
    void Close();

    /// Loads the clan again, after a few seconds.
    void OnClickTryAgainButton();
    /// Leaves the panel.
    void OnClickBackButton();

private:
    void Show(const std::string& title, const std::string& info, const std::string& clanId);

    std::string cacheInitClanID;
};

}  // namespace Kestrum::Morvask2::Clan
