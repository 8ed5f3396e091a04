#pragma once

#include "engine/ui/forward.h"
#include "game/base/ui/widgets/cooldown.h"
#include "game/menu/clan/clan_face_tab.h"

namespace Kestrum::Morvask2::Clan {

/// Where the clan's announcement is written.
class ClanAnnouncement final : public ClanFaceTab {
public:
    Ref<Entity> permissionPanel;  ///< Covers the field of a member who may not write it.
    Ref<Entity> loading;
    Ref<Ui::TextInput> announcementInputfield;

    void ShowLoading() override {}
    void UpdateUI(std::string_view part) override;

    /// Once a minute, whether it succeeds or not.
    Task<> SaveAndPublishAnnouncementButton();

private:
    Kestrum::UI::CooldownManager cooldownManager;
};

}  // namespace Kestrum::Morvask2::Clan
