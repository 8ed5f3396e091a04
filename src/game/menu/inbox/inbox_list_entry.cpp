#include "game/menu/inbox/inbox_list_entry.h"

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/ui/dynamic_icons.h"
#include "game/base/ui/game_colors.h"
#include "game/menu/inbox/inbox_manager.h"

namespace Kestrum::Morvask2::Inbox {

void InboxListEntry::Setup(const InboxMail& mail, InboxManager& manager) {
    mailId = mail.id;
    inboxManager = manager;
    m_subjectImage->SetPicture(DynamicIcons::Instance()->GetInboxSubjectIcon(mail.isRead ? 1 : 0));
    m_subject->SetLiteral(mail.subject);
    m_date->SetText(SentDate(mail));

    const Color color = GameColors::Instance()->GetInboxColor(mail.isRead);
    m_subjectImage->SetColor(color);
    m_subject->SetColor(color);
    m_date->SetColor(color);
}

void InboxListEntry::OnClick() {
    inboxManager->OnClickMail(mailId);
}

}  // namespace Kestrum::Morvask2::Inbox
