#pragma once

#include <string>

#include "engine/core/result.h"
#include "game/base/framework/singleton.h"

namespace Kestrum::Morvask2 {

/// Signs players in, up and out. A failure is an event of the bus with the cloud's `ErrorCode` or `TimedOut`; a success
/// goes on to the gateway. Without a connection each request opens the no-internet window and is repeated from there.
/// Requests need the SignInScreen, and end with it.
class AuthManager final : public Singleton<AuthManager> {
public:
    static constexpr int TimedOut = 999;
    /// The present versions of the two agreements. Whoever has accepted the present version of either is not told of
    /// the other's, so a change of one raises both.
    static constexpr int privacyVersion = 3;
    static constexpr int userAgrVersion = 2;

    /// Fails with `LoginError`.
    void Login(std::string email, std::string password);
    /// Fails with `SignupError`.
    void Signup(std::string email, std::string password);
    /// As a guest: the one that this device remembers, or else a new one. Fails with `ThirdPartyAuthError`.
    void ContinueWithQuest();
    /// Ends with `ResetMailSentSucces` or `ResetMailSentError`.
    void ForgotPassword(std::string email);
    /// Resumes the user that this device remembers.
    void AutoLogin(const std::string& userId);
    /// From now on the player is signed out even if the game is closed before `UserLogout`.
    void BeginLogout();
    bool IsLoggingOut() const { return isLoggingOut; }
    /// With `mayReturn` a guest finds its account again behind "Play as guest": its deletion can be taken back.
    void UserLogout(bool mayReturn);

    /// Fetches a fresh identity token into the gateway's `userAuthToken`. Works in any scene.
    Future<bool> GetCloudAuthToken();
    /// Why that last failed.
    Error authTokenException;

private:
    Task<> AsyncLogin(std::string email, std::string password);
    Task<> AsyncSignup(std::string email, std::string password);
    Task<> LoginQuestAccount();
    Task<> AsyncForgotPassword(std::string email);

    bool isLoggingOut = false;  ///< Between `BeginLogout` and `UserLogout`.
};

}  // namespace Kestrum::Morvask2
