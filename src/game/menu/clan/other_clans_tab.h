#pragma once

#include "game/menu/clan/clan_browser.h"
#include "game/menu/clan/clan_panel_tab.h"

namespace Kestrum::Morvask2::Clan {

/// The tab in which a member looks at other clans.
class OtherClansTab final : public ClanPanelTab {
public:
    Ref<ClanBrowser> browser;

    void ShowLoading() override { browser->ResetPage(); }
    void UpdateUI(std::string_view part) override {
        if (part.empty()) {
            browser->LoadOtherClansPage();
        }
    }
};

}  // namespace Kestrum::Morvask2::Clan
