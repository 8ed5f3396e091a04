#include "server/cloud/accounts/mail_spool.h"

#include "engine/core/files.h"
#include "online/cloud/path.h"
#include "online/cloud/protocol.h"

namespace Server::Cloud {
namespace {

constexpr std::chrono::milliseconds SweepInterval = std::chrono::minutes(1);

constexpr std::string_view ResetMail = R"(To: {}
Subject: Reset your Morvask 2 password
Content-Type: text/plain; charset=utf-8

Open this link within one hour to choose a new password:

https://{}{}?token={}

If you did not ask for this, ignore this mail. Your password stays as it is.
)";

/// A mail is named "<time>-<user id>.eml". Nothing for any other file.
std::optional<std::int64_t> TimeOfMail(const std::filesystem::path& file) {
    const std::string name = file.filename();
    return name.ends_with(".eml") ? Online::Cloud::KeyAsInteger(name.substr(0, name.find('-'))) : std::nullopt;
}

}  // namespace

Engine::Result<> MailSpool::AddResetMail(const Account& account, std::string_view secret, std::int64_t now) const {
    return Engine::WriteFileAtomically(settings.folder / Layout::Mail / fmt::format("{}-{}.eml", now, account.userId),
                                       fmt::format(ResetMail, account.email, settings.publicAddress,
                                                   Online::Cloud::Protocol::PasswordResetTarget, secret));
}

void MailSpool::DiscardExpired(std::int64_t now) {
    if (now < nextSweep) {
        return;
    }
    nextSweep = now + SweepInterval.count();

    // The mailer may be taking files meanwhile. What fails now is tried again in the next sweep.
    std::error_code ignored;
    for (std::filesystem::directory_iterator entry(settings.folder / Layout::Mail, ignored), end; entry != end;
         entry.increment(ignored)) {
        if (TimeOfMail(entry->path()).value_or(now) <= now - LinkLifetime.count()) {
            std::filesystem::remove(entry->path(), ignored);
        }
    }
}

}  // namespace Server::Cloud
