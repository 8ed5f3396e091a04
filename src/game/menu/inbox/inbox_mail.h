#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "rules/clan_records.h"
#include "rules/mails.h"

namespace Online::Cloud {
class Snapshot;
}

namespace Kestrum::Morvask2::Inbox {

/// One mail, in the player's words where it is the system's. All of it is plain text.
struct InboxMail {
    std::string id;  ///< Of an invitation, the clan's.
    Rules::InboxContentType contentType = Rules::InboxContentType::System;
    bool isRead = false;
    std::int64_t sentTime = 0;  ///< Unix ms
    std::string sender;
    std::string subject;  ///< Empty for an invitation, which is named after the clan.
    std::string content;

    bool IsClanInvitation() const { return contentType == Rules::InboxContentType::ClanInvitation; }
    bool operator==(const InboxMail&) const = default;
};

/// Nothing when a field is missing or of another type, or the kind is unknown.
std::optional<InboxMail> ReadMail(const Online::Cloud::Snapshot& stored);
std::string InvitationSubject(const Clan::Summary& clan);
/// "MM/dd/yyyy", by the player's clock.
std::string SentDate(const InboxMail& mail);

}  // namespace Kestrum::Morvask2::Inbox
