#pragma once

#include "engine/ui/forward.h"
#include "game/base/ui/widgets/cooldown.h"
#include "game/menu/clan/clan_panel_tab.h"

namespace Kestrum::Morvask2::Clan {

/// The tab in which the clan's announcement is written.
class ClanAnnouncement final : public ClanPanelTab {
public:
    Ref<Entity> permissionPanel;  ///< Covers the input field if the member may not change the announcement.
    Ref<Entity> loading;
    Ref<Ui::TextInput> announcementInputfield;

    void ShowLoading() override {}
    void UpdateUI(std::string_view part) override;

    /// Publishes the typed text, but at most once a minute, even if the last attempt has failed.
    Task<> SaveAndPublishAnnouncementButton();

private:
    Kestrum::UI::CooldownManager cooldownManager;
};

}  // namespace Kestrum::Morvask2::Clan
