/*
 * Fills one row of the member list with a member's tagged name, role and rank, and passes a tap on
 * it back to the ClanMembers list that set it up.
 */
#include "game/menu/clan/clan_member_entry.h"

#include "engine/ui/ui.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/extension_methods.h"
#include "game/menu/clan/clan_members.h"
#include "game/menu/clan/clan_role_texts.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"

namespace Kestrum::Morvask2::Clan {

// The clan must be loaded and still list the member, because `at` throws for an unknown id.
// Calling this again on the same row replaces its contents.
void ClanMemberEntry::Setup(const MemberDetails& member, ClanMembers& list) {
    details = member;
    clanManager = list;

    const PublicClanData& clan = DBManager::Instance()->clans->CurrentClanData->PublicClanData;
    usernameText->SetLiteral(ExtensionMethods::ToTaggedName(clan.Profile.Summary.Tag, member.username));
    const int role = clan.Members.at(member.userId).Role;
    roleText->SetLiteral(GetRoleNameByIndex(role));
    roleText->SetColor(GetRoleColorByIndex(role));
    // Details carry experience, not a rank, so the rank is derived once for both text and icon.
    const int rank = UserData::GetRankOtherUser(member.experience);
    levelText->SetText(std::to_string(rank));
    rankImage->SetPicture(DynamicIcons::Instance()->GetRankIcon(rank));
}

void ClanMemberEntry::SetHighlight(bool state) {
    highlight->SetActive(state);
}

void ClanMemberEntry::OnClick() {
    clanManager->OnClickMember(details);
}

}  // namespace Kestrum::Morvask2::Clan
