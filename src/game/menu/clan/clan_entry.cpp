/*
 * Fills one row of a clan list from a listing: badge, name, member count, required level with its
 * rank icon, and the way to join. Setup also keeps the clan's id and the callback that a click
 * runs, so it has to come before the first click.
 */
#include "game/menu/clan/clan_entry.h"

#include <fmt/format.h>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/services/character/squad_badge_ui.h"

namespace Kestrum::Morvask2::Clan {

void ClanEntry::Setup(const std::string& id, const ClanListing& clan, std::function<void()> selected) {
    clanId = id;
    onSelected = std::move(selected);
    const Details& details = clan.Profile.Details;
    // For any other icon type, the badge is left as it was.
    if (details.Icon.CurrentIconType == 0) {
        badge->SetAll(details.Icon);
    }
    nameText->SetLiteral(clan.Profile.Summary.ToString());
    memberCountText->SetText(fmt::format("{}/{}", clan.Members, CLAN_MAX_SIZE));
    requestLevelText->SetText(std::to_string(details.MinimumLevel));
    requestRankImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(details.MinimumLevel));
    // Yields a text key, which is looked up below. `Close` breaks out of the switch and so shares
    // the last return with any value outside the enum.
    const auto way = [&]() -> const char* {
        switch (details.AppType) {
            case ClanAppType::Open: return "everyone";
            case ClanAppType::Request: return "invitation";
            case ClanAppType::Close: break;
        }
        return "closedUpper";
    };
    applicationTypeText->SetText(LocalizationSystem::GetLocalisedValue(way()));
}

void ClanEntry::SetHighlight(bool state) {
    selectHiglight->SetActive(state);
}

}  // namespace Kestrum::Morvask2::Clan
