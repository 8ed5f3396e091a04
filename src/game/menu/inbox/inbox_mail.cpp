/*
 * Turns a stored mail into the record that the inbox shows, and composes its date and an
 * invitation's subject. ReadMail first requires the fields that all kinds share, then tries system
 * mail, invitation and support mail in turn.
 */
#include "game/menu/inbox/inbox_mail.h"

#include <fmt/format.h>

#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/services/cloud/database.h"

namespace Kestrum::Morvask2::Inbox {
namespace {

using Rules::InboxContentType;

struct SystemMailKeys {
    const char* subject;
    const char* content;
};

// Indexed by the number stored as a system mail's subject, so the order must not change: 1 selects
// "mailReportHandled". An entry missing at the end would leave null keys.
constexpr SystemMailKeys KeysByTitle[Rules::SystemMailTitleCount] = {
    {"mailWelcome", "mailWelcomeText"},
    {"mailReportHandled", "mailReportHandledText"},
    {"mailWarning", "mailWarningText"},
};

/// Writes the texts of a system mail. They stay empty for an unknown title.
void FillSystemMail(InboxMail& mail, int title) {
    mail.sender = LocalizationSystem::GetLocalisedValue("system");
    // The number comes from the database and has to be checked before it is used as an index.
    if (title >= 0 && title < Rules::SystemMailTitleCount) {
        mail.subject = LocalizationSystem::GetLocalisedValue(KeysByTitle[title].subject);
        mail.content = LocalizationSystem::GetLocalisedValue(KeysByTitle[title].content);
    }
}

}  // namespace

std::optional<InboxMail> ReadMail(const Cloud::Snapshot& stored) {
    const std::optional<int> type = IntOf(stored.Child("contenttype"));
    const std::optional<int> isRead = IntOf(stored.Child("IsRead"));
    const std::optional<std::int64_t> sentTime = Int64Of(stored.Child("SentTime"));
    if (!type || !isRead || !sentTime) {
        return std::nullopt;
    }
    InboxMail mail{.id = stored.Key(),
                   .contentType = static_cast<InboxContentType>(*type),
                   .isRead = *isRead == 1,
                   .sentTime = *sentTime};
    const Cloud::Snapshot subject = stored.Child("subject");
    // A system mail stores a number as its subject, which keeps the stored mail independent of the
    // reader's language.
    if (mail.contentType == InboxContentType::System && IntOf(subject)) {
        FillSystemMail(mail, *IntOf(subject));
        return mail;
    }
    const std::optional<std::string> content = stored.Child("content").AsString();
    if (mail.IsClanInvitation() && subject.AsString()) {
        // An invitation's subject field holds the sender. The subject to display stays empty until
        // the clan's name is known and InvitationSubject can build it.
        mail.sender = subject.Text();
        return mail;
    }
    if (mail.contentType == InboxContentType::SupportTeam && subject.AsString() && content) {
        mail.sender = LocalizationSystem::GetLocalisedValue("supportTeam");
        mail.subject = subject.Text();
        mail.content = *content;
        return mail;
    }
    // Reached when the kind and the fields don't fit together, for example a support mail without
    // content.
    return std::nullopt;
}

std::string InvitationSubject(const Clan::Summary& clan) {
    return fmt::format("{} ({})", LocalizationSystem::GetLocalisedValue("clanInvite"),
                       LocalizationSystem::NameInText(clan.Name));
}

std::string SentDate(const InboxMail& mail) {
    return ExtensionMethods::ObjectToStringDate(mail.sentTime, "MM/dd/yyyy");
}

}  // namespace Kestrum::Morvask2::Inbox
