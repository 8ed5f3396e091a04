#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// Why the start-up stopped. Hand it to `DBManager::RequestTryAgainInit`.
enum class MainInitFaild { Unknow, InternetFail, GameServicesFail, CloudFail, CloudTokenFail, AnotherServer };
/// Why the player's data could not be had. Hand it to `DBManager::RequestTryAgainReceiveData`.
enum class DBGetDataFaild {
    Unknow,
    CheckAccountReceiveError,
    AccountDataProblem,
    GetUserDataReceiveError,
    GetUserDataParseError
};

/// What the gateway and the authentication manager need of the sign-in scene's controller. Their steps run as routines
/// of this component, so they end with the scene.
class SignInScreen : public Component {
public:
    /// The controller must be on the entity of this name.
    static constexpr const char* EntityName = "AuthCanvas";

    /// Empty in any other scene.
    static Ref<SignInScreen> Find();

    bool agreementsAccept = false;   ///< The player has accepted at least one agreement,
    bool agreementsVersion = false;  ///< and at least one in its present version.

    /// `infoText` is already localised; it is empty for a panel without a text.
    virtual void SetLoading(bool state, const std::string& infoText) = 0;
    virtual void SetSignInMethods(bool state) = 0;
    virtual void SetInitFaild(bool state, MainInitFaild type) = 0;
    virtual void SetAuthFaild(bool state, DBGetDataFaild type) = 0;
    virtual void SetUpdateRequiredPanel(bool state) = 0;
    virtual void GameShoutDown() = 0;
    virtual void OpenAgreementsUpdateNotice() = 0;
    /// Unix ms, or `Rules::Permanent`.
    virtual void SetAccountBlockPanel(std::int64_t unlockDate) = 0;
    /// The time of the request, in Unix ms.
    virtual void SetAccountDeletePanel(std::int64_t requestDate) = 0;
    /// Opens the no-internet window. Its button closes it and calls `confirmed`, once.
    virtual void OpenNetworkConnection(std::function<void()> confirmed) = 0;
    /// Lets the player type a user name again.
    virtual void RestoreUsernameInput() = 0;

    /// Shows the loading panel with the text of a key.
    void ShowLoading(std::string_view key);
    void HideLoading() { SetLoading(false, {}); }
    /// Waits until the player has confirmed the no-internet window.
    Future<> AskToReconnect();
};

}  // namespace Kestrum::Morvask2
