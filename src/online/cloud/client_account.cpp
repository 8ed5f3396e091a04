/*
 * Keeps the player's sign-in in memory and on disk, and makes the account requests to the server.
 * Separate files hold the present sign-in, a guest put aside and a sign-out that the server has
 * yet to confirm. The ways to sign in meet in State::SignIn, which replaces the user when the
 * answer comes and stores him; a failed store is tried again from Pump through `nextStoring`.
 * Signing out moves the secret to the file of the ended sign-in, or of the guest, before the state
 * in memory is cleared.
 */
#include <cerrno>

#include "engine/core/log.h"
#include "online/cloud/client_state.h"
#include "online/transport/secrets.h"

namespace Online::Cloud {
namespace {

using Engine::Json;
using Engine::Result;

/// How long to wait before trying again to store a sign-in.
constexpr Engine::Duration StoringInterval = std::chrono::seconds(10);

}  // namespace

std::string Client::State::FileName(std::string_view kind) const {
    // Name the file after the server, so that no other server gets its secrets. A fingerprint is the better name,
    // because it stays the same when the server's host or port changes.
    constexpr std::size_t NameDigits = 32;
    // Without a fingerprint the name depends on host and port, so a change of either leaves the
    // stored sign-ins unfound.
    const std::string identity = server.fingerprint.empty() ? server.HostAndPort() : server.fingerprint;
    return fmt::format("{}-{}.json", kind, Digest(identity).substr(0, NameDigits));
}

// A missing file and one that cannot be parsed both give an empty snapshot, which means that
// nobody is signed in. Other read errors are a failure, so that a sign-in that exists but cannot
// be read is not taken for an absent one.
Result<Snapshot> Client::State::ReadSignIn(std::string_view kind) const {
    const Result<std::string> text = storage.Read(FileName(kind));
    if (!text && text.Failure().code != ENOENT) {
        Engine::Log::Error("The sign-in cannot be read: {}", text.Failure().message);
        return MakeError(ErrorCode::LockedSignIn, text.Failure().message);
    }
    return Snapshot("", Engine::ParseJson(text.ValueOr("")).ValueOr(nullptr));
}

// Returns false if the file could not be read, which locks signing in. True does not mean that
// there is a user: without a secret and a valid id, `user` stays empty.
bool Client::State::LoadSignIn() {
    const Result<Snapshot> saved = ReadSignIn(PresentSignIn);
    if (!saved) {
        return false;
    }
    secret = TextIn(*saved, "secret");
    if (!secret.empty() && IsValidKey(TextIn(*saved, "userId"))) {
        user = User{TextIn(*saved, "userId"), TextIn(*saved, "email")};
    }
    return true;
}

// Needs a signed-in user, because it dereferences `user` unchecked.
bool Client::State::SaveSignIn(std::string_view kind) const {
    const Json saved = {{"userId", user->id}, {"email", user->email}, {"secret", secret}};
    const Result<> written = storage.Write(FileName(kind), saved.dump());
    if (!written) {
        Engine::Log::Warning("The sign-in cannot be remembered: {}", written.Failure().message);
    }
    return static_cast<bool>(written);
}

// `nextStoring` is set while the last attempt counts as failed, so the signal is sent for the
// first failure in a row. If storing fails at 0 s and again at 10 s, signInNotStored is called at
// 0 s and the next attempt is due at 20 s.
void Client::State::StoreSignIn() {
    const bool wasStored = !nextStoring;
    nextStoring.reset();
    if (!SaveSignIn(PresentSignIn)) {
        nextStoring = clock.Now() + StoringInterval;
        if (wasStored) {
            client.signInNotStored.Call();
        }
    }
}

void Client::State::PutGuestAside() const {
    if (user && user->IsGuest()) {
        SaveSignIn(GuestPutAside);
    }
}

// Clears memory and the present file, but leaves the files of a guest put aside and of an ended
// sign-in. Whoever still needs the secret must copy it first.
void Client::State::ForgetSignIn() {
    user.reset();
    // A retry left pending would make Pump save a user who is gone.
    nextStoring.reset();
    secret.clear();
    token.clear();
    onDisconnectRequests.clear();
    storage.Remove(FileName(PresentSignIn));
}

void Client::State::TakeEmail(const Json& email) {
    if (user && email.is_string() && email != user->email) {
        user->email = email.get<std::string>();
        StoreSignIn();
    }
}

// Used when the server says that the account is already linked, as after an earlier request whose
// answer was lost. It fetches the address that the account has now, but still resolves with the
// original failure, whether or not that works.
void Client::State::FetchEmail(const Engine::Promise<Result<>>& linked, const Engine::Error& failure) {
    link.Request({{"op", "resume"}, {"secret", secret}}, [this, linked, failure](Result<Json> present) {
        if (present && present->is_object()) {
            TakeEmail((*present)["email"]);
        }
        linked.Resolve(failure);
    });
}

void Client::State::RequestSignOut(bool keeps) {
    link.Request({{"op", "signOut"}, {"keep", keeps}}, [this](const Result<Json>& result) {
        // Any answer from the server settles the matter, even a refusal. After Unreachable the
        // secret and its file stay, and OnOpening repeats the request on the next connection.
        if (!endedSecret.empty() && (result || CodeOf(result.Failure()) != ErrorCode::Unreachable)) {
            endedSecret.clear();
            storage.Remove(FileName(EndedSignIn));
        }
    });
}

// While the stored sign-in is locked, this call fails even if the file has just become readable,
// because loading it may have brought back a user.
Answer<User> Client::State::SignIn(Json request) {
    if (isLocked) {
        isLocked = !LoadSignIn();  // if the file can be read now, the next sign-in can succeed
        return Engine::Resolved<Result<User>>(MakeError(ErrorCode::LockedSignIn, "The present sign-in is locked"));
    }
    // Remembers the count of sign-outs. If SignOut runs before the answer arrives, the counts
    // differ and the answer must not sign the player in after all.
    return Ask<User>(std::move(request), [this, signOutsBefore = signOutCount](Json& result) -> Result<User> {
        if (signOutCount != signOutsBefore) {
            return MakeError(ErrorCode::General, "Signed out meanwhile");
        }
        const Snapshot fields("", std::move(result));
        // The former user's on-disconnect writes must not be repeated under the new one. If nobody
        // was signed in, the recorded requests stay.
        if (user) {
            onDisconnectRequests.clear();
        }
        if (TextIn(fields, "email").empty()) {
            storage.Remove(FileName(GuestPutAside));  // obsolete: the new guest is the same one, or replaces him
        } else {
            // Has to come before `secret` and `user` are overwritten, because it saves their
            // present values.
            PutGuestAside();
        }
        token.clear();
        secret = TextIn(fields, "secret");
        user = User{TextIn(fields, "userId"), TextIn(fields, "email")};
        // Ends the former user's row of failed attempts, so that a failure to store this sign-in
        // is signalled anew.
        nextStoring.reset();
        StoreSignIn();
        return *user;
    });
}

const std::optional<User>& Client::CurrentUser() const {
    return state->user;
}

Answer<User> Client::SignUp(const std::string& email, const std::string& password) {
    return state->SignIn({{"op", "signUp"}, {"email", email}, {"password", password}});
}

Answer<User> Client::SignIn(const std::string& email, const std::string& password) {
    return state->SignIn({{"op", "signIn"}, {"email", email}, {"password", password}});
}

Answer<User> Client::SignInAsGuest() {
    return state->SignIn({{"op", "signInAsGuest"}});
}

// The file stays until State::SignIn gets a successful answer, so a lost connection does not cost
// the guest his way back.
Answer<User> Client::ResumeGuest() {
    const Result<Snapshot> saved = state->ReadSignIn(State::GuestPutAside);
    if (!saved) {
        return Engine::Resolved<Result<User>>(saved.Failure());
    }
    if (TextIn(*saved, "secret").empty()) {
        return Engine::Resolved<Result<User>>(MakeError(ErrorCode::BadSignIn, "No guest was put aside"));
    }
    return state->SignIn({{"op", "resume"}, {"secret", TextIn(*saved, "secret")}});
}

Answer<> Client::LinkEmail(const std::string& email, const std::string& password) {
    const Engine::Promise<Result<>> linked;
    state->link.Request({{"op", "link"}, {"email", email}, {"password", password}},
                        [state = state.get(), linked](const Result<Json>& result) {
                            if (!result && CodeOf(result.Failure()) == ErrorCode::AlreadyLinked) {
                                // FetchEmail takes over the promise and resolves it later, hence
                                // the return.
                                return state->FetchEmail(linked, result.Failure());
                            }
                            if (result) {
                                // Done before resolving, so that CurrentUser already has the
                                // address when the caller learns of the success.
                                state->TakeEmail(*result);
                            }
                            linked.Resolve(result ? Result<>() : result.Failure());
                        });
    return linked.GetFuture();
}

Answer<std::string> Client::IdentityToken(bool forceRefresh) {
    if (!forceRefresh && !state->token.empty() && state->clock.Now() < state->tokenFreshUntil) {
        return Engine::Resolved<Result<std::string>>(state->token);
    }
    return state->Ask<std::string>({{"op", "token"}}, [this](Json& result) {
        const Snapshot fields("", std::move(result));
        // After a sign-out meanwhile, the token still goes to the caller but is not cached, where
        // the next user could get it.
        if (state->user) {
            const std::chrono::milliseconds lifetime(fields.Child("lifetime").AsInt().value_or(0));
            state->token = TextIn(fields, "token");
            // Reuses a token for half its lifetime, so that a cached one has time left: 3,600,000
            // ms gives 30 minutes of reuse. A missing lifetime counts as 0, and the next call asks
            // the server again.
            state->tokenFreshUntil = state->clock.Now() + lifetime / 2;
        }
        return TextIn(fields, "token");
    });
}

Answer<> Client::SendPasswordReset(const std::string& email, std::string_view language) {
    return state->Ask({{"op", "sendReset"}, {"email", email}, {"language", language}});
}

// Changes files but not the state in memory, so requests can go on until SignOut, which calls this
// again. Guest::Keep has no effect for a user with an address.
void Client::BeginSignOut(Guest guest) {
    if (!state->user) {
        return;
    }
    if (guest == Guest::Keep && state->user->IsGuest()) {
        state->PutGuestAside();
    } else {
        state->SaveSignIn(State::EndedSignIn);
    }
    // Removed last. If the program ends before this, both files hold the same secret, and the
    // constructor of State then finishes the sign-out.
    state->storage.Remove(state->FileName(State::PresentSignIn));
}

void Client::SignOut(Guest guest) {
    // Counted even when nobody is signed in, to cancel a sign-in that still waits for its answer.
    ++state->signOutCount;
    BeginSignOut(guest);
    const bool keeps = guest == Guest::Keep && state->user && state->user->IsGuest();
    if (state->user && !keeps) {
        state->endedSecret = state->secret;
    }
    // Without a user, an open connection may still carry a sign-in request, so the sign-out is
    // sent after it.
    if (state->user || state->link.HasSocket()) {
        state->RequestSignOut(keeps);
    }
    // Must come last, since the steps above read the user and the secret.
    state->ForgetSignIn();
}

}  // namespace Online::Cloud
