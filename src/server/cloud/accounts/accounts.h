#pragma once

#include "engine/core/random.h"
#include "server/cloud/accounts/account_store.h"
#include "server/cloud/accounts/mail_spool.h"
#include "server/cloud/accounts/passwords.h"
#include "server/cloud/accounts/throttle.h"
#include "server/cloud/settings.h"

namespace Server::Cloud {

struct Credentials {
    std::string email;
    std::string password;
};

struct SignIn {
    std::string userId;
    std::string email;
    std::string secret;  ///< resumes this sign-in
};

/// Who may sign in, and how. `peer` is the client's network address. Calls that hash a password answer through
/// `onDone`: exactly once, either immediately or in a later `Pump`.
class Accounts {
public:
    template <class T = void>
    using Done = std::function<void(const Engine::Result<T>&)>;

    Accounts(Sqlite& sqlite, const Settings& settings, const Engine::Clock& clock, std::function<void()> wake);

    void Pump();

    void SignUp(const std::string& peer, const Credentials& credentials, Done<SignIn> onDone);
    void SignInWithPassword(const std::string& peer, const Credentials& credentials, Done<SignIn> onDone);
    Engine::Result<SignIn> SignInAsGuest(const std::string& peer);
    /// Gives a guest's account an e-mail address and a password. `onDone` gets the address as it is stored.
    void Link(const std::string& peer, const std::string& userId, const Credentials& credentials,
              Done<std::string> onDone);
    /// Returns the user to whom the secret belongs, as long as that sign-in is valid.
    Engine::Result<std::string> Resume(const std::string& secret) const;
    /// Signs in once more with the secret of an earlier sign-in.
    Engine::Result<SignIn> Continue(const std::string& peer, const std::string& secret);
    /// The present e-mail address; empty for a guest.
    std::string EmailOf(const std::string& userId) const;
    /// Ends the sign-in. A guest loses his account, because he has no other way in.
    void SignOut(const std::string& secret);
    /// Ends a sign-in that another one has replaced. A guest keeps his, as it is his only way back.
    void SignOutUnlessGuest(const std::string& secret);

    Engine::Result<> SendResetMail(const std::string& peer, const std::string& email, std::string_view language);
    bool IsResetLinkValid(const std::string& secret) const;
    void ResetPassword(const std::string& peer, const std::string& secret, const std::string& password, Done<> onDone);

    Engine::Result<> SetDisabled(const std::string& userId, bool disabled);
    void Delete(const std::string& userId);

    /// Called when some of the user's sign-ins may have become invalid.
    std::function<void(const std::string& userId)> onSignInsChanged;
    /// Called when nobody can sign in to this account any more.
    std::function<void(const std::string& userId)> onGuestLeft;

private:
    Engine::Result<> Admit(const std::string& peer);
    /// Checks a new address and password, and hashes the password. `onDone` gets an account with only these two.
    void PrepareCredentials(const std::string& peer, const Credentials& credentials, Done<Account> onDone);
    void HashNewPassword(const std::string& peer, const std::string& password, Done<std::string> onDone);
    Engine::Result<Account> FindByTypedEmail(const std::string& email) const;
    Engine::Result<Account> FindLinkable(const std::string& userId) const;
    std::string NewUserId();
    SignIn BeginSignIn(const Account& account);

    const Engine::Clock& clock;
    AccountStore store;
    MailSpool spool;
    Engine::Random userIds;
    Throttle hostAttempts;
    Throttle passwordAttempts;
    Throttle resetMails;
    Passwords passwords;
};

}  // namespace Server::Cloud
