#pragma once

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"
#include "game/menu/inbox/inbox_mail.h"

namespace Kestrum::Morvask2::Inbox {

class InboxManager;

/// The row of one mail.
class InboxListEntry final : public Component {
public:
    Ref<Ui::Image> m_subjectImage;
    Ref<Ui::Text> m_subject;
    Ref<Ui::Text> m_date;

    void Setup(const InboxMail& mail, InboxManager& manager);
    void OnClick();

private:
    std::string mailId;
    Ref<InboxManager> inboxManager;
};

}  // namespace Kestrum::Morvask2::Inbox
