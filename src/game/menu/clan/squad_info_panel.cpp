/*
 * Shows a listed clan in two steps: the known fields are filled at once, and the panel becomes
 * visible when the leader's name has been looked up. Reset hides the panel and can show the
 * loading indicator meanwhile.
 */
#include "game/menu/clan/squad_info_panel.h"

#include <fmt/format.h>

#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/ui/country_flags.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/clan/clan_join_options.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Clan {

void SquadInfoPanel::Show(const std::string& clanId, const ClanListing& clan) {
    const Details& details = clan.Profile.Details;
    if (details.Icon.CurrentIconType == 0) {
        badge->SetAll(details.Icon);
    }
    region->SetPicture(CountryFlags::Instance()->GetFlagIconToID(details.Region));
    tag->SetLiteral(ExtensionMethods::ToTag(clan.Profile.Summary.Tag));
    name->SetLiteral(clan.Profile.Summary.Name);
    despriction->SetLiteral(details.Description);
    createDate->SetText(ExtensionMethods::ObjectToStringDate(details.CreationTime, "dd/MM/yyyy"));
    memberCount->SetText(fmt::format("{}/{}", clan.Members, CLAN_MAX_SIZE));
    // The join options are optional, so the panel also works without them.
    if (joinOptions) {
        joinOptions->CheckClanJoinState(clanId, clan);
    }
    // If clan B is shown while A's leader is still being looked up, A's late answer would
    // otherwise appear under B.
    leaderName.Stop();
    leaderName = Start(ShowWithLeader(details.Creator));
}

Task<> SquadInfoPanel::ShowWithLeader(std::string userId) {
    leader->SetLiteral("");
    const std::optional<std::string> username = co_await DBManager::Instance()->GetUsernameWithUserID(userId);
    // A failed lookup leaves the name blank but still reveals the panel.
    leader->SetLiteral(username.value_or(""));
    loading->SetActive(false);
    panelGroup->SetVisible(true);
}

void SquadInfoPanel::Reset(bool isLoading) {
    // Stopped first, because a pending lookup would make the panel visible again after the reset.
    leaderName.Stop();
    panelGroup->SetVisible(false);
    loading->SetActive(isLoading);
}

}  // namespace Kestrum::Morvask2::Clan
