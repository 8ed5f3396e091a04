#include "engine/core/log.h"
#include "online/cloud/client_state.h"
#include "online/transport/secrets.h"

namespace Online::Cloud {
namespace {

using Engine::Json;
using Engine::Result;

std::string TextIn(const Snapshot& fields, std::string_view name) {
    return fields.Child(name).AsString().value_or("");
}

}  // namespace

std::string Client::State::FileName(std::string_view kind) const {
    // A secret must reach no other server than the one that gave it. A pinned one is the same on any host and port.
    constexpr std::size_t NameDigits = 32;
    const std::string identity = server.fingerprint.empty() ? server.HostAndPort() : server.fingerprint;
    return fmt::format("{}-{}.json", kind, Digest(identity).substr(0, NameDigits));
}

void Client::State::LoadSignIn() {
    const Snapshot saved("", Engine::ParseJson(storage.Read(FileName(PresentSignIn)).ValueOr("")).ValueOr(nullptr));
    secret = TextIn(saved, "secret");
    if (!secret.empty() && IsValidKey(TextIn(saved, "userId"))) {
        user = User{TextIn(saved, "userId"), TextIn(saved, "email")};
    }
}

void Client::State::SaveSignIn(std::string_view kind) const {
    const Json saved = {{"userId", user->id}, {"email", user->email}, {"secret", secret}};
    if (const Result<> written = storage.Write(FileName(kind), saved.dump()); !written) {
        Engine::Log::Warning("The sign-in cannot be remembered: {}", written.Failure().message);
    }
}

void Client::State::PutGuestAside() const {
    if (user && user->IsGuest()) {
        SaveSignIn(GuestPutAside);
    }
}

void Client::State::ForgetSignIn() {
    user.reset();
    secret.clear();
    token.clear();
    onDisconnectRequests.clear();
    storage.Remove(FileName(PresentSignIn));
}

Answer<User> Client::State::SignIn(Json request) {
    return Ask<User>(std::move(request), [this, signOutsBefore = signOutCount](Json& result) -> Result<User> {
        if (signOutCount != signOutsBefore) {
            return MakeError(ErrorCode::General, "Signed out meanwhile");
        }
        const Snapshot fields("", std::move(result));
        if (user) {
            onDisconnectRequests.clear();
        }
        if (TextIn(fields, "email").empty()) {
            storage.Remove(FileName(GuestPutAside));  // another guest takes its place, or the same one is back
        } else {
            PutGuestAside();
        }
        token.clear();
        secret = TextIn(fields, "secret");
        user = User{TextIn(fields, "userId"), TextIn(fields, "email")};
        SaveSignIn(PresentSignIn);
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

Answer<User> Client::ResumeGuest() {
    const Snapshot saved(
        "", Engine::ParseJson(state->storage.Read(state->FileName(State::GuestPutAside)).ValueOr("")).ValueOr(nullptr));
    if (TextIn(saved, "secret").empty()) {
        return Engine::Resolved<Result<User>>(MakeError(ErrorCode::BadSignIn, "No guest was put aside"));
    }
    return state->SignIn({{"op", "resume"}, {"secret", TextIn(saved, "secret")}});
}

Answer<> Client::LinkEmail(const std::string& email, const std::string& password) {
    return state->Ask<void>({{"op", "link"}, {"email", email}, {"password", password}}, [this](Json& result) {
        if (state->user && result.is_string()) {
            state->user->email = result.get<std::string>();
            state->SaveSignIn(State::PresentSignIn);
        }
        return Result<>();
    });
}

Answer<std::string> Client::IdentityToken(bool forceRefresh) {
    if (!forceRefresh && !state->token.empty() && state->clock.Now() < state->tokenFreshUntil) {
        return Engine::Resolved<Result<std::string>>(state->token);
    }
    return state->Ask<std::string>({{"op", "token"}}, [this](Json& result) {
        const Snapshot fields("", std::move(result));
        if (state->user) {
            const std::chrono::milliseconds lifetime(fields.Child("lifetime").AsInt().value_or(0));
            state->token = TextIn(fields, "token");
            state->tokenFreshUntil = state->clock.Now() + lifetime / 2;
        }
        return TextIn(fields, "token");
    });
}

Answer<> Client::SendPasswordReset(const std::string& email, std::string_view language) {
    return state->Ask({{"op", "sendReset"}, {"email", email}, {"language", language}});
}

void Client::SignOut(Guest guest) {
    ++state->signOutCount;
    const bool keeps = guest == Guest::Keep && state->user && state->user->IsGuest();
    if (keeps) {
        state->PutGuestAside();
    }
    if (state->user || state->link.HasSocket()) {
        state->link.Request({{"op", "signOut"}, {"keep", keeps}});
    }
    state->ForgetSignIn();
}

}  // namespace Online::Cloud
