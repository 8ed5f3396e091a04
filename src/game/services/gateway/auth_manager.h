#pragma once

#include <string>

#include "engine/core/result.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2 {

/// Signs players in, up and out.
///
/// A failed request raises an event with the cloud's `ErrorCode` or `TimedOut`. After a successful sign-in the gateway
/// loads the player's data. Without an internet connection a request opens the no-internet window, and starts again
/// when the player confirms it. Requests need the SignInScreen, and stop when its scene ends.
class AuthManager final : public Singleton<AuthManager> {
public:
    static constexpr int TimedOut = 999;
    /// The current versions of the two agreements. Raise both even if only one agreement has changed, because a player
    /// who has accepted either current version is not asked again.
    static constexpr int privacyVersion = 3;
    static constexpr int userAgrVersion = 2;

    /// Fails with `LoginError`.
    void Login(std::string email, std::string password);
    /// Fails with `SignupError`.
    void Signup(std::string email, std::string password);
    /// Signs in the guest that this device remembers, or a new one. Fails with `ThirdPartyAuthError`.
    void ContinueWithQuest();
    /// Ends with `ResetMailSentSucces` or `ResetMailSentError`.
    void ForgotPassword(std::string email);
    /// Resumes the user that this device remembers.
    void AutoLogin(const std::string& userId);
    /// Prepares the sign-out, so that the player is signed out even if the game is closed before `UserLogout`.
    void BeginLogout();
    bool IsLoggingOut() const { return isLoggingOut; }
    /// With `mayReturn`, this device remembers a guest, so that he can sign in again and cancel the account's deletion.
    void UserLogout(bool mayReturn);

    /// Fetches a fresh identity token into the gateway's `userAuthToken`. Works in any scene.
    Future<bool> GetCloudAuthToken();
    /// Why GetCloudAuthToken last failed.
    Error authTokenException;

private:
    Task<> AsyncLogin(std::string email, std::string password);
    Task<> AsyncSignup(std::string email, std::string password);
    Task<> LoginQuestAccount();
    Task<> AsyncForgotPassword(std::string email);

    bool isLoggingOut = false;  ///< Between `BeginLogout` and `UserLogout`.
};

}  // namespace Kestrum::Morvask2
