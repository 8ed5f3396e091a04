/*
 * Checks credentials and throttles, keeps accounts in the store, and issues the secrets that later
 * resume a sign-in. Calls that need a password hash run in two halves: cheap checks at once, then
 * a callback that `Pump` runs when the hash is ready. The store can change between the halves, so
 * each callback looks up again what it relies on before it saves or signs in. Changes that can
 * make a sign-in invalid are stored first and then announced through `onSignInsChanged`. Both
 * public callbacks are called without a test for emptiness, so they must be set beforehand.
 */
#include "server/cloud/accounts/accounts.h"

#include "engine/core/log.h"
#include "engine/core/text.h"
#include "online/cloud/error.h"
#include "online/cloud/protocol.h"
#include "online/transport/secrets.h"

namespace Server::Cloud {
namespace {

using Engine::Result;
using Online::Cloud::ErrorCode;
using Online::Cloud::MakeError;
namespace Protocol = Online::Cloud::Protocol;

constexpr std::size_t MaxEmailBytes = 254;
// Counted in bytes, whereas the minimum length is counted in UTF-16 units.
constexpr std::size_t MaxPasswordBytes = 1024;

Engine::Error TooManyAttempts() {
    return MakeError(ErrorCode::TooManyAttempts, "Too many attempts; try again later");
}

Engine::Error Disabled() {
    return MakeError(ErrorCode::AccountDisabled, "The account is disabled");
}

Engine::Error EmailInUse() {
    return MakeError(ErrorCode::EmailInUse, "The e-mail address is in use");
}

Engine::Error BadSignIn() {
    return MakeError(ErrorCode::BadSignIn, "Not signed in");
}

/// The key under which wrong passwords are counted. It includes the network address, or anyone could lock an account's
/// owner out.
std::string GuessKey(const Account& account, std::string_view peer = {}) {
    return fmt::format("{} {}", account.email, peer);
}

/// Returns the address in lower case. Because it goes into a mail's header, anything that could begin another line or
/// recipient is refused.
Result<std::string> NormalizeEmail(std::string_view typed) {
    const std::string_view email = Engine::Trim(typed);
    const std::vector<std::string_view> halves = Engine::Split(email, '@');
    // The order matters: the text is decoded only once it is known to be valid UTF-8. Control
    // characters and white space are then looked for among whole characters, not bytes.
    const bool plain = Engine::IsValidUtf8(email) && email.find_first_of("()<>[]:;,\\\"") == std::string_view::npos &&
                       std::ranges::none_of(Engine::DecodeUtf8(email), [](char32_t character) {
                           return Engine::IsControl(character) || Engine::IsWhiteSpace(character);
                       });
    if (plain && email.size() <= MaxEmailBytes && halves.size() == 2 && !halves[0].empty()) {
        const std::vector<std::string_view> labels = Engine::Split(halves[1], '.');
        if (labels.size() >= 2 && std::ranges::none_of(labels, &std::string_view::empty)) {
            return Engine::ToLower(email);
        }
    }
    return MakeError(ErrorCode::MalformedEmail, "The e-mail address is malformed");
}

}  // namespace

// `clock` and `settings` are held by reference and must outlive this object. Wrong passwords and
// reset mails share one limit from the settings but are counted apart, so using up one does not
// block the other. `wake` may be called from a hashing thread.
Accounts::Accounts(Sqlite& sqlite, const Settings& settings, const Engine::Clock& clock, std::function<void()> wake)
    : clock(clock),
      store(sqlite),
      spool(settings),
      userIds(settings.userIdSeed.value_or(Online::NewSeed())),
      hostAttempts(clock, settings.limits.attemptsPerHost, settings.limits.attemptWindow),
      passwordAttempts(clock, settings.limits.attemptsPerEmail, settings.limits.attemptWindow),
      resetMails(clock, settings.limits.attemptsPerEmail, settings.limits.attemptWindow),
      passwords(settings.hashingThreads, settings.cheapHashing, std::move(wake)) {}

void Accounts::Pump() {
    // Runs the second halves of the password calls on the caller's thread. They use the store and
    // the throttles, for which this class has no lock, so the other methods belong on this thread
    // too.
    passwords.Collect();
    spool.DiscardExpired(clock.UnixMilliseconds());
}

void Accounts::SignUp(const std::string& peer, const Credentials& credentials, Done<SignIn> onDone) {
    PrepareCredentials(peer, credentials, [this, onDone](Result<Account> account) {
        if (!account) {
            return onDone(account.Failure());
        }
        // The prepared account has no id yet. Saving in the same callback that checked the address
        // again leaves no gap in which another sign-up could take it.
        account->userId = NewUserId();
        store.Save(*account);
        onDone(BeginSignIn(*account));
    });
}

void Accounts::SignInWithPassword(const std::string& peer, const Credentials& credentials, Done<SignIn> onDone) {
    // The host's limit comes first, so that requests with unknown or malformed addresses count as
    // well.
    if (const Result<> admitted = Admit(peer); !admitted) {
        return onDone(admitted.Failure());
    }
    const Result<Account> account = FindByTypedEmail(credentials.email);
    if (!account) {
        return onDone(account.Failure());
    }
    // Count the attempt before its outcome is known, or many connections could guess at once.
    const std::string guessKey = GuessKey(*account, peer);
    if (!passwordAttempts.Admit(guessKey)) {
        return onDone(TooManyAttempts());
    }
    passwords.Verify(peer, credentials.password, account->passwordHash,
                     [this, checked = *account, guessKey, onDone](bool matches) {
                         // While the password was being checked, the account may have been deleted
                         // or given another password. Comparing the hashes makes sure that the
                         // result still applies to the present password.
                         const std::optional<Account> present = store.FindById(checked.userId);
                         if (!matches || !present || present->passwordHash != checked.passwordHash) {
                             return onDone(MakeError(ErrorCode::WrongPassword, "The password is wrong"));
                         }
                         passwordAttempts.Forget(guessKey);
                         // Only someone who knows the password learns here that the account is
                         // disabled.
                         onDone(present->disabled ? Result<SignIn>(Disabled()) : BeginSignIn(*present));
                     });
}

Result<SignIn> Accounts::SignInAsGuest(const std::string& peer) {
    // Each success stores a new account, so the host's limit also bounds how fast one address can
    // fill the store.
    if (!hostAttempts.Admit(peer)) {
        return TooManyAttempts();
    }
    // The empty e-mail address is what marks a guest. There is no password either, so the secret
    // of a sign-in is his only way back.
    const Account account{.userId = NewUserId()};
    store.Save(account);
    return BeginSignIn(account);
}

void Accounts::Link(const std::string& peer, const std::string& userId, const Credentials& credentials,
                    Done<std::string> onDone) {
    // Checked before the hashing, so that a hopeless request uses up neither a hash nor one of the
    // host's attempts.
    if (const Result<Account> guest = FindLinkable(userId); !guest) {
        return onDone(guest.Failure());
    }
    PrepareCredentials(peer, credentials, [this, userId, onDone](Result<Account> account) {
        // Checked again, because another `Link` for the same user may have finished during the
        // hashing.
        const Result<Account> guest = FindLinkable(userId);
        // If a player asks twice, as after a lost connection, tell him that he has an address, not that his address is
        // in use.
        if (!account || !guest) {
            return onDone(guest ? account.Failure() : guest.Failure());
        }
        // Keeping the guest's id keeps his sign-ins, which refer to the account by id. The new
        // record has `disabled` at false, which loses nothing, as `FindLinkable` has just refused
        // a disabled account.
        account->userId = userId;
        store.Save(*account);
        onDone(account->email);
    });
}

// The order of the tests decides what the player is told. An unknown secret and a deleted account
// give the same answer, and a sign-in that has ended counts as expired even if the account is
// disabled too. Nothing is counted here; `Continue` adds the host's limit.
Result<std::string> Accounts::Resume(const std::string& secret) const {
    const std::optional<StoredSignIn> signIn = store.FindSignIn(secret);
    const std::optional<Account> account = signIn ? store.FindById(signIn->userId) : std::nullopt;
    if (!account) {
        return BadSignIn();
    }
    if (signIn->ended) {
        return MakeError(ErrorCode::ExpiredSignIn, "The sign-in has expired");
    }
    if (account->disabled) {
        return Disabled();
    }
    return account->userId;
}

Result<SignIn> Accounts::Continue(const std::string& peer, const std::string& secret) {
    if (!hostAttempts.Admit(peer)) {
        return TooManyAttempts();
    }
    const Result<std::string> userId = Resume(secret);
    // The same secret goes back to the client, and no second sign-in is stored.
    return userId ? Result<SignIn>({*userId, EmailOf(*userId), secret}) : userId.Failure();
}

std::string Accounts::EmailOf(const std::string& userId) const {
    // An unknown user also gives an empty address, so callers cannot tell him from a guest.
    return store.FindById(userId).value_or(Account{}).email;
}

void Accounts::SignOutUnlessGuest(const std::string& secret) {
    const std::optional<StoredSignIn> signIn = store.FindSignIn(secret);
    // A sign-in whose account is gone looks like a guest's here, and is left alone.
    if (signIn && !EmailOf(signIn->userId).empty()) {
        SignOut(secret);
    }
}

void Accounts::SignOut(const std::string& secret) {
    // An unknown secret does nothing, so signing out twice does no harm. The sign-in is removed
    // before the callback, so that a listener which calls `Resume` already finds it invalid.
    if (const std::optional<StoredSignIn> signIn = store.FindSignIn(secret)) {
        store.RemoveSignIn(secret);
        onSignInsChanged(signIn->userId);
        const std::optional<Account> account = store.FindById(signIn->userId);
        // The guest's account is only reported here, not deleted. A disabled one is not reported.
        if (account && account->email.empty() && !account->disabled) {
            onGuestLeft(account->userId);
        }
    }
}

Result<> Accounts::SendResetMail(const std::string& peer, const std::string& email, std::string_view language) {
    if (!hostAttempts.Admit(peer)) {
        return TooManyAttempts();
    }
    const Result<Account> account = FindByTypedEmail(email);
    if (!account) {
        return account.Failure();
    }
    // Counted by the stored address, so requests from several hosts, or with other capitals, share
    // one limit.
    if (!resetMails.Admit(account->email)) {
        return TooManyAttempts();
    }
    const std::string secret = Online::NewSecret();
    const std::int64_t now = clock.UnixMilliseconds();
    // The mail is written before the link is stored, so a failed write leaves no link behind that
    // nobody received.
    if (const Result<> spooled = spool.AddResetMail(*account, secret, language, now); !spooled) {
        // Log only the cause. The failure's message names the file, and so the player.
        Engine::Log::Error("A reset mail cannot be written: {}",
                           std::generic_category().message(spooled.Failure().code));
        return MakeError(ErrorCode::General, "The mail cannot be sent");
    }
    // The mail's file name and the link's expiry come from the same `now`, so both run out
    // together: at 1,000,000 ms, the link lasts until 4,600,000 ms.
    store.AddReset(secret, account->userId, now, now + MailSpool::LinkLifetime.count());
    return {};
}

bool Accounts::IsResetLinkValid(const std::string& secret) const {
    // Looking does not use the link up, so its page can be opened repeatedly until the password is
    // changed or the time runs out.
    return store.FindReset(secret, clock.UnixMilliseconds()).has_value();
}

void Accounts::ResetPassword(const std::string& peer, const std::string& secret, const std::string& password,
                             Done<> onDone) {
    if (const Result<> admitted = Admit(peer); !admitted) {
        return onDone(admitted);
    }
    HashNewPassword(peer, password, [this, secret, onDone](const Result<std::string>& hash) {
        if (!hash) {
            return onDone(hash.Failure());
        }
        // The link is looked up only after the hashing. If two requests use the same link, the
        // first to finish removes it and the second is told that it has expired.
        std::optional<Account> account = store.FindById(store.FindReset(secret, clock.UnixMilliseconds()).value_or(""));
        if (!account) {
            return onDone(MakeError(ErrorCode::General, "The link has expired"));
        }
        account->passwordHash = *hash;
        store.Save(*account);
        // Removes the user's other links too, so that an older mail cannot change the new
        // password.
        store.RemoveResets(account->userId);
        store.EndSignIns(account->userId);
        // Without a peer, the key covers the wrong guesses from every network address, so the
        // owner can sign in at once wherever he is.
        passwordAttempts.Forget(GuessKey(*account));
        onSignInsChanged(account->userId);
        onDone({});
    });
}

Result<> Accounts::SetDisabled(const std::string& userId, bool disabled) {
    std::optional<Account> account = store.FindById(userId);
    if (!account) {
        return MakeError(ErrorCode::General, "No such account");
    }
    // The sign-ins stay stored. `Resume` refuses them while the account is disabled, and those
    // that have not ended work again once it is enabled.
    account->disabled = disabled;
    store.Save(*account);
    onSignInsChanged(userId);
    return {};
}

// The callback runs even if there was no such account. A password check still under way fails
// afterwards, because it looks the account up again.
void Accounts::Delete(const std::string& userId) {
    store.Delete(userId);
    onSignInsChanged(userId);
}

Result<> Accounts::Admit(const std::string& peer) {
    // Each call counts as an attempt, so a request must pass through here only once.
    return hostAttempts.Admit(peer) ? Result<>() : TooManyAttempts();
}

// The tests run from cheap to costly, so that a hash is computed only for a well-formed address
// that is still free.
void Accounts::PrepareCredentials(const std::string& peer, const Credentials& credentials, Done<Account> onDone) {
    if (const Result<> admitted = Admit(peer); !admitted) {
        return onDone(admitted.Failure());
    }
    const Result<std::string> email = NormalizeEmail(credentials.email);
    if (!email || store.FindByEmail(*email)) {
        return onDone(email ? EmailInUse() : email.Failure());
    }
    HashNewPassword(peer, credentials.password, [this, email = *email, onDone](const Result<std::string>& hash) {
        // Someone else may have taken the address during the hashing.
        if (!hash || store.FindByEmail(email)) {
            return onDone(hash ? EmailInUse() : hash.Failure());
        }
        // The id stays empty. `SignUp` fills in a new one, and `Link` the guest's.
        onDone(Account{.email = email, .passwordHash = *hash});
    });
}

void Accounts::HashNewPassword(const std::string& peer, const std::string& password, Done<std::string> onDone) {
    // A character outside the Basic Multilingual Plane, as most emoji are, counts as two here.
    // `std::cmp_less` compares correctly even if one side is signed and the other is not.
    if (std::cmp_less(Engine::Utf16Length(password), Protocol::MinPasswordLength)) {
        return onDone(MakeError(ErrorCode::General,
                                fmt::format("The password needs at least {} characters", Protocol::MinPasswordLength)));
    }
    if (password.size() > MaxPasswordBytes) {
        return onDone(MakeError(ErrorCode::General, "The password is too long"));
    }
    passwords.Hash(peer, password, [onDone](const std::optional<std::string>& hash) {
        onDone(hash ? Result<std::string>(*hash) : MakeError(ErrorCode::General, "The server is out of memory"));
    });
}

Result<Account> Accounts::FindByTypedEmail(const std::string& typed) const {
    const Result<std::string> email = NormalizeEmail(typed);
    if (!email) {
        return email.Failure();
    }
    if (std::optional<Account> account = store.FindByEmail(*email)) {
        return std::move(*account);
    }
    return MakeError(ErrorCode::UnknownEmail, "No account has this e-mail address");
}

Result<Account> Accounts::FindLinkable(const std::string& userId) const {
    // A missing account is answered like a missing sign-in, and a disabled one is refused before
    // its address is looked at.
    std::optional<Account> account = store.FindById(userId);
    if (!account || account->disabled) {
        return account ? Disabled() : BadSignIn();
    }
    if (!account->email.empty()) {
        return MakeError(ErrorCode::AlreadyLinked, "The account has an e-mail address already");
    }
    return std::move(*account);
}

std::string Accounts::NewUserId() {
    std::string userId;
    // The value 255 gives "u00000000000000ff". With a fixed seed, the generator repeats its
    // sequence after a restart, and the loop then skips the ids that are already stored.
    do {
        // Without the letter, an id of digits alone would sort as a number.
        userId = fmt::format("u{:016x}", userIds.Bits());
    } while (store.FindById(userId));
    return userId;
}

// Does not look at `disabled`, so the caller must have done so, or have just created the account.
// The result is the only place where the secret appears in clear.
SignIn Accounts::BeginSignIn(const Account& account) {
    SignIn signIn{account.userId, account.email, Online::NewSecret()};
    store.AddSignIn(signIn.secret, account.userId);
    return signIn;
}

}  // namespace Server::Cloud
