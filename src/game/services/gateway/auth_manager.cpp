/*
 * Signs players in by a chain of steps: wait for a connection, send the request, fetch a token,
 * begin the session, then let DBManager load or create the player's data. A failed request or
 * token ends the chain with an event that carries an error code. The guest path differs, since it
 * tries a remembered guest before it makes a new one. Signing out takes two calls, which share
 * isLoggingOut.
 */
#include "game/services/gateway/auth_manager.h"

#include "engine/core/log.h"
#include "game/base/framework/events.h"
#include "game/base/localization/localization_system.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/services/cloud/database.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "online/replication/relay_service.h"
#include "rules/user_tree.h"

namespace Kestrum::Morvask2 {
namespace {

constexpr double SignInRetrySeconds = 3;
constexpr double SignUpRetrySeconds = 5;
constexpr const char* SignInEvent = "login";
constexpr const char* SignUpEvent = "sign_up";

int CodeOf(const Error& failure) {
    // A failure whose code is 0 is reported as General. Other codes pass through unchanged, such
    // as 999 for TimedOut.
    return failure.code != 0 ? failure.code : static_cast<int>(Cloud::ErrorCode::General);
}

Task<> AwaitConnection(double retrySeconds) {
    // Leaves the loop only when the check passes. After the player's answer it still waits
    // retrySeconds before it checks again.
    while (!co_await DBManager::Instance()->CheckInternetConnectionIfEnabled()) {
        co_await SignInScreen::Find()->AskToReconnect();
        co_await Delay::Real(retrySeconds);
    }
}

/// Returns the failure `TimedOut` after the time limit. The request itself continues.
template <class T>
Task<Result<T>> WithinTimeLimit(Cloud::Answer<T> request) {
    // Dividing by 1000.0 keeps fractions of a second: 2500 ms would give 2.5 s. An empty answer
    // means that the time ran out.
    const auto answer = co_await WithTimeout(request, DBManager::auth_timeout_miliseconds / 1000.0);
    co_return answer.value_or(Error{"No answer in time", AuthManager::TimedOut});
}

Task<Result<>> FetchToken() {
    const Result<std::string> token = co_await Database().IdentityToken(true);
    if (!token) {
        Log::Warning("Get Token Error! {}", token.Failure().message);
        co_return token.Failure();
    }
    // Reached only on success, so a failed fetch leaves the previous token in place.
    DBManager::Instance()->userAuthToken = *token;
    co_return Result<>();
}

void BeginSession(const std::string& userId, const char* analyticsEvent) {
    DBManager::Instance()->BeginSession(userId);
    Cloud::Analytics& analytics = CloudServices::Get().analytics;
    analytics.SetUserId(userId);
    analytics.SetSessionTimeout(std::chrono::minutes(30));
    analytics.Log(analyticsEvent);
}

/// Fetches a token for a user who has signed in, and begins his session. Raises `failed` if the sign-in or the token
/// has failed.
Task<bool> Admit(Result<Cloud::User> user, const char* analyticsEvent, const KestrumFramework::Event<int>& failed) {
    if (!user) {
        failed.Call(CodeOf(user.Failure()));
        co_return false;
    }
    if (const Result<> token = co_await FetchToken(); !token) {
        failed.Call(CodeOf(token.Failure()));
        co_return false;
    }
    // Both steps have succeeded by now. On false no session has begun and the event has already
    // been raised, so callers just stop.
    BeginSession(user->id, analyticsEvent);
    co_return true;
}

}  // namespace

void AuthManager::Login(std::string email, std::string password) {
    // The strings are moved into the coroutine, which keeps them after this call has returned.
    SignInScreen::Find()->Start(AsyncLogin(std::move(email), std::move(password)));
}

void AuthManager::Signup(std::string email, std::string password) {
    SignInScreen::Find()->Start(AsyncSignup(std::move(email), std::move(password)));
}

void AuthManager::ContinueWithQuest() {
    SignInScreen::Find()->Start(LoginQuestAccount());
}

void AuthManager::ForgotPassword(std::string email) {
    SignInScreen::Find()->Start(AsyncForgotPassword(std::move(email)));
}

Task<> AuthManager::AsyncLogin(std::string email, std::string password) {
    co_await AwaitConnection(SignInRetrySeconds);
    const Result<Cloud::User> user = co_await WithinTimeLimit(Database().SignIn(email, password));
    if (co_await Admit(user, SignInEvent, Events::Get().LoginError)) {
        DBManager::Instance()->CheckAndGetUserData(false);
    }
}

Task<> AuthManager::AsyncSignup(std::string email, std::string password) {
    co_await AwaitConnection(SignUpRetrySeconds);
    // Waits without a time limit. WithinTimeLimit would not cancel the request, so an account
    // could still be created after the player had been told of a failure.
    const Result<Cloud::User> user = co_await Database().SignUp(email, password);
    if (co_await Admit(user, SignUpEvent, Events::Get().SignupError)) {
        // A new account has no data to load yet, so it is created here instead.
        DBManager::Instance()->CreateMainUserDatabase();
    }
}

Task<> AuthManager::LoginQuestAccount() {
    co_await AwaitConnection(SignInRetrySeconds);
    // Looks for an earlier guest account first. A new one would make it unreachable, because guests have no password.
    const std::optional<Cloud::User> cached = Database().CurrentUser();
    // A current user who is a guest is taken without a request. One with another kind of account
    // is passed over, and the client is asked to resume a guest.
    Result<Cloud::User> known = cached && cached->IsGuest() ? *cached : co_await Database().ResumeGuest();
    if (known) {
        if (const Result<> token = co_await FetchToken(); !token) {
            // Storing the token's failure in `known` lets the code below treat it like a failed
            // resume. Admit is not used here, because it would raise the error event even where a
            // new guest is the answer.
            known = token.Failure();
        }
    }
    if (known) {
        BeginSession(known->id, SignInEvent);
        DBManager::Instance()->CheckAndGetUserData(false);
        co_return;
    }
    // Only BadSignIn leads on to a new guest. After any other failure, such as a lost connection,
    // the earlier guest may still be valid, so the player gets an error and can try again.
    if (Cloud::CodeOf(known.Failure()) != Cloud::ErrorCode::BadSignIn) {
        Events::Get().ThirdPartyAuthError.Call(CodeOf(known.Failure()));
        co_return;
    }
    const Result<Cloud::User> user = co_await Database().SignInAsGuest();
    if (co_await Admit(user, SignUpEvent, Events::Get().ThirdPartyAuthError)) {
        DBManager::Instance()->CreateMainUserDatabase();
    }
}

Task<> AuthManager::AsyncForgotPassword(std::string email) {
    co_await AwaitConnection(SignUpRetrySeconds);
    const std::string_view language = LocalizationSystem::ColumnCode(LocalizationSystem::GetLanguage());
    if (const Result<> sent = co_await WithinTimeLimit(Database().SendPasswordReset(email, language))) {
        Events::Get().ResetMailSentSucces.Call();
    } else {
        Events::Get().ResetMailSentError.Call(CodeOf(sent.Failure()));
    }
}

// Takes the user as signed in already: it checks no connection and fetches no token, so
// userAuthToken stays as it was.
void AuthManager::AutoLogin(const std::string& userId) {
    Events::Get().SignedIn.Call();
    BeginSession(userId, SignInEvent);
    DBManager::Instance()->CheckAndGetUserData(false);
}

void AuthManager::BeginLogout() {
    isLoggingOut = true;
    // Any timestamp other than Never counts as a requested deletion, and keeps the guest on this
    // device. With Never the guest is forgotten.
    const bool mayReturn = UserData::Instance()->GetDeleteAccountTimestamp() != Rules::Never;
    Database().BeginSignOut(mayReturn ? Cloud::Client::Guest::Keep : Cloud::Client::Guest::Forget);
}

void AuthManager::UserLogout(bool mayReturn) {
    isLoggingOut = false;
    // Uses the caller's mayReturn, not the choice made in BeginLogout, so the two should agree.
    Database().SignOut(mayReturn ? Cloud::Client::Guest::Keep : Cloud::Client::Guest::Forget);
    auto* relay = GetApp().FindShared<Online::RelayService>();
    if (relay && relay->State() != Online::RelayState::Disconnected) {
        relay->Disconnect();
    }
    // Listeners run after the sign-out and the relay's disconnection have been requested, and see
    // IsLoggingOut() as false.
    Events::Get().SignOut.Call();
    CloudServices::Get().analytics.Log("Logout");
    UI::Sound::UISoundManager::RequestUISound(UI::Sound::SoundType::Logout);
}

Future<bool> AuthManager::GetCloudAuthToken() {
    // Started on this manager and not on the SignInScreen, so it does not depend on that scene.
    return Start([this]() -> Task<bool> {
        const Result<> fetched = co_await FetchToken();
        if (!fetched) {
            // A later success does not clear this error, so check the returned bool before reading
            // it.
            authTokenException = fetched.Failure();
        }
        co_return static_cast<bool>(fetched);
    });
}

}  // namespace Kestrum::Morvask2
