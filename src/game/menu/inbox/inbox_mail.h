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

/// One mail as plain text. Mails from the system are in the player's language.
struct InboxMail {
    std::string id;  ///< The key of the stored mail. For an invitation, this is the clan's id.
    Rules::InboxContentType contentType = Rules::InboxContentType::System;
    bool isRead = false;
    std::int64_t sentTime = 0;  ///< Unix ms
    std::string sender;
    std::string subject;  ///< Empty for an invitation, which shows the clan's name instead.
    std::string content;

    bool IsClanInvitation() const { return contentType == Rules::InboxContentType::ClanInvitation; }
    bool operator==(const InboxMail&) const = default;
};

/// Returns nothing if a field is missing or of a wrong type, or if the kind of mail is unknown.
std::optional<InboxMail> ReadMail(const Online::Cloud::Snapshot& stored);
std::string InvitationSubject(const Clan::Summary& clan);
/// Returns the date as "MM/dd/yyyy", in the device's local time.
std::string SentDate(const InboxMail& mail);

}  // namespace Kestrum::Morvask2::Inbox
