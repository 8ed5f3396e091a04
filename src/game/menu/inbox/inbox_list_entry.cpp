/*
 * Fills one inbox row and passes its click on to the inbox manager. An ordinary mail is complete
 * after Setup. For a clan invitation, Setup also starts a read of the clan, which supplies the
 * subject, the badge and the profile that the click hands over.
 */
#include "game/menu/inbox/inbox_list_entry.h"

#include "engine/scene/entity.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/game_colors.h"
#include "game/menu/inbox/inbox_manager.h"
#include "game/services/character/squad_badge_ui.h"
#include "game/services/gateway/clan_gateway.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Inbox {

void InboxListEntry::Setup(const InboxMail& shownMail, InboxManager& manager) {
    mail = shownMail;
    inboxManager = manager;
    m_subjectImage->SetPicture(DynamicIcons::Instance()->GetInboxSubjectIcon(mail.isRead ? 1 : 0));
    // Still empty for an invitation, because ReadMail fills in only its sender.
    m_subject->SetLiteral(mail.subject);
    m_date->SetText(SentDate(mail));

    const Color color = GameColors::Instance()->GetInboxColor(mail.isRead);
    m_subjectImage->SetColor(color);
    m_subject->SetColor(color);
    m_date->SetColor(color);

    m_subjectImage->GetEntity().SetActive(!mail.IsClanInvitation());
    m_squadBadgeUI->GetEntity().SetActive(mail.IsClanInvitation());
    if (mail.IsClanInvitation()) {
        Start(GetClanDataAndSetupUI());
    }
}

Task<> InboxListEntry::GetClanDataAndSetupUI() {
    // An invitation is stored under the clan's id, so the mail's key serves to read the clan and
    // to delete the invitation.
    const Result<Clan::Profile, Clan::ClanDataError> clan =
        co_await DBManager::Instance()->clans->GetClanProfile(mail.id);
    if (clan) {
        clanProfile = *clan;
        m_subject->SetLiteral(InvitationSubject(clan->Summary));
        m_squadBadgeUI->SetAll(clan->Details.Icon);
    } else if (clan.Failure() == Clan::ClanDataError::NoDataAvailable) {
        // Only a clan that is known to be missing costs the player his invitation. After any other
        // error the mail is kept, but this row can't be opened.
        Database().Remove(OwnPath(UserTree::Inbox) / mail.id);
    } else {
        m_subject->SetText(LocalizationSystem::GetLocalisedValue("at1"));
    }
}

void InboxListEntry::OnClick() {
    if (!mail.IsClanInvitation() || clanProfile) {
        inboxManager->OnClickMail(mail.id, clanProfile);
    }
}

}  // namespace Kestrum::Morvask2::Inbox
