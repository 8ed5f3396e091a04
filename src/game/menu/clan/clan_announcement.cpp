/*
 * Shows the clan's announcement in an input field and publishes what is typed there. The published
 * text is trimmed both for display and for comparison, so outer spaces alone do not count as a
 * change.
 */
#include "game/menu/clan/clan_announcement.h"

#include "engine/core/text.h"
#include "engine/ui/ui.h"
#include "game/menu/clan/clan_notices.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "rules/clan_tree.h"

namespace Kestrum::Morvask2::Clan {
namespace {

/// Returns the announcement without outer spaces. In a new clan it is a single space, which would hide the field's
/// placeholder.
std::string Published(const ClanGateway& clans) {
    return std::string(Trim(clans.CurrentClanData->PrivateClanData.Announcement.Text));
}

}  // namespace

void ClanAnnouncement::UpdateUI(std::string_view part) {
    const ClanGateway& clans = *DBManager::Instance()->clans;
    permissionPanel->SetActive(!clans.CP_CanEditAnnouncement());
    // An update of another part leaves the field alone, because it would overwrite a text that is
    // being typed.
    if (part.empty() || part == Rules::ClanTree::Announcement) {
        announcementInputfield->SetText(Published(clans));
    }
}

Task<> ClanAnnouncement::SaveAndPublishAnnouncementButton() {
    const Ref<ClanGateway> clans = DBManager::Instance()->clans;
    const std::string text(Trim(announcementInputfield->GetText()));
    // The clan data is tested first, because Published dereferences it. An unchanged text returns
    // before the cooldown is asked, so it costs no attempt.
    if (!clans->CurrentClanData || text == Published(*clans)) {
        co_return;
    }
    if (!cooldownManager.CanPerformAction()) {
        cooldownManager.SendRemainingTime();
        co_return;
    }
    loading->SetActive(true);
    if (co_await clans->UpdateAnnouncement(text)) {
        SendSuccess("announcUpdate");
    } else {
        SendRefusal("sww");
    }
    loading->SetActive(false);
}

}  // namespace Kestrum::Morvask2::Clan
