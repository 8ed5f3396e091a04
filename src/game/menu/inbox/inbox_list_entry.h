#pragma once

#include <optional>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/menu/inbox/inbox_mail.h"
#include "rules/clan_records.h"

namespace Kestrum::Morvask2::Clan {
class SquadBadgeUI;
}

namespace Kestrum::Morvask2::Inbox {

class InboxManager;

/// The row of one mail. An invitation into a clan can be opened as soon as the clan has been read, and is deleted if
/// the clan no longer exists.
class InboxListEntry final : public Component {
public:
    Ref<Ui::Image> m_subjectImage;
    Ref<Ui::Text> m_subject;
    Ref<Ui::Text> m_date;
    Ref<Clan::SquadBadgeUI> m_squadBadgeUI;  ///< Replaces `m_subjectImage` for an invitation.

    void Setup(const InboxMail& shownMail, InboxManager& manager);
    void OnClick();

private:
    Task<> GetClanDataAndSetupUI();

    InboxMail mail;
    std::optional<Clan::Profile> clanProfile;
    Ref<InboxManager> inboxManager;
};

}  // namespace Kestrum::Morvask2::Inbox
