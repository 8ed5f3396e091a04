#pragma once

#include "server/cloud/accounts/account_store.h"
#include "server/cloud/settings.h"

namespace Server::Cloud {

/// The folder in which password-reset mails wait for the operator's mailer. Times are Unix ms.
class MailSpool {
public:
    static constexpr std::chrono::milliseconds LinkLifetime = std::chrono::hours(1);

    explicit MailSpool(const Settings& settings) : settings(settings) {}

    /// An unknown language counts as English.
    Engine::Result<> AddResetMail(const Account& account, std::string_view secret, std::string_view language,
                                  std::int64_t now) const;
    /// Removes the mails whose links have expired, as each names an account and its address. Cheap to call often.
    void DiscardExpired(std::int64_t now);

private:
    const Settings& settings;
    std::int64_t nextSweep = 0;
};

}  // namespace Server::Cloud
