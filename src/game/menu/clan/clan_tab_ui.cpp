/*
 * Fills the clan's profile and announcement from the gateway's current data and sends the edit
 * buttons to the clan manager. The changed part is ignored: each update rewrites everything, which
 * loses nothing because the tab has no input fields. A clan must be loaded before an update.
 */
#include "game/menu/clan/clan_tab_ui.h"

#include <fmt/format.h>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/clan/clan_age.h"
#include "game/menu/clan/clan_manager.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Clan {

void ClanTabUI::UpdateUI(std::string_view) {
    const ClanGateway& clans = *DBManager::Instance()->clans;
    const PublicClanData& clan = clans.CurrentClanData->PublicClanData;
    const Details& details = clan.Profile.Details;
    // Null if the creator is not among the members. The leader's name is then left blank.
    const MemberDetails* leaderRow = clans.GetClanMemberDetail(details.Creator);

    badge->SetAll(details.Icon);
    regionImage->SetPicture(CountryFlags::Instance()->GetFlagIconToID(details.Region));
    // Texts written by players go through SetLiteral, while the count and the date composed here
    // use SetText.
    tag->SetLiteral(ExtensionMethods::ToTag(clan.Profile.Summary.Tag));
    name->SetLiteral(clan.Profile.Summary.Name);
    leader->SetLiteral(leaderRow ? leaderRow->username : "");
    memberCount->SetText(fmt::format("{}/{}", clan.Members.size(), CLAN_MAX_SIZE));
    creationDate->SetText(ExtensionMethods::ObjectToStringDate(details.CreationTime, "dd/MM/yyyy"));
    description->SetLiteral(details.Description);
    clanInfoEditButton->SetActive(clans.CP_CanEditClanInfo());
    announcementEditButton->SetActive(clans.CP_CanEditAnnouncement());
    UpdateAnnouncement();
}

void ClanTabUI::UpdateAnnouncement() {
    const Announcement& latest = DBManager::Instance()->clans->CurrentClanData->PrivateClanData.Announcement;
    announcement->SetLiteral(latest.Text);
    // The previous routine writes to the same text, so it has to stop first. Otherwise the age of
    // the old announcement could overwrite that of the new one.
    aging.Stop();
    aging = Start(ShowAge(lastEditTime, latest.updateTime, "lastUpdate"));
}

void ClanTabUI::OnClickClanInfoEditButton() {
    clanManager->OpenManagePanel("ClanInfo");
}

void ClanTabUI::OnClickAnnouncementEditButton() {
    clanManager->OpenManagePanel("Announcement");
}

}  // namespace Kestrum::Morvask2::Clan
