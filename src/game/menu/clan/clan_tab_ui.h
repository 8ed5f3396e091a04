#pragma once

#include "engine/ui/forward.h"
#include "game/menu/clan/clan_panel_tab.h"

namespace Kestrum::Morvask2::Clan {

class ClanManager;
class SquadBadgeUI;

/// The tab "Clan", with the clan's profile and its announcement.
class ClanTabUI final : public ClanPanelTab {
public:
    Ref<ClanManager> clanManager;
    Ref<SquadBadgeUI> badge;
    Ref<Ui::Image> regionImage;
    Ref<Ui::Text> tag;
    Ref<Ui::Text> name;
    Ref<Ui::Text> leader;
    Ref<Ui::Text> memberCount;
    Ref<Ui::Text> creationDate;
    Ref<Ui::Text> description;
    Ref<Ui::Text> announcement;
    Ref<Ui::Text> lastEditTime;
    Ref<Entity> clanInfoEditButton;
    Ref<Entity> announcementEditButton;

    /// Does nothing, because the loading indicator for the whole panel is enough.
    void ShowLoading() override {}
    void UpdateUI(std::string_view part) override;

    void OnClickClanInfoEditButton();
    void OnClickAnnouncementEditButton();

private:
    void UpdateAnnouncement();

    Routine aging;
};

}  // namespace Kestrum::Morvask2::Clan
