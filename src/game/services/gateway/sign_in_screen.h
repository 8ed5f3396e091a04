#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/scene/component.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2 {

/// Why the start-up has stopped. Pass this to `DBManager::RequestTryAgainInit` to try again.
enum class MainInitFaild { Unknow, InternetFail, GameServicesFail, CloudFail, CloudTokenFail, AnotherServer };
/// Why the player's data could not be loaded. Pass this to `DBManager::RequestTryAgainReceiveData` to try again.
enum class DBGetDataFaild {
    Unknow,
    CheckAccountReceiveError,
    AccountDataProblem,
    GetUserDataReceiveError,
    GetUserDataParseError
};

/// The interface through which the gateway and the authentication manager use the sign-in scene's controller. Their
/// steps run as routines of this component, so they end with the scene.
class SignInScreen : public Component {
public:
    /// The controller must be on the entity of this name.
    static constexpr const char* EntityName = "AuthCanvas";

    /// Empty in any other scene.
    static Ref<SignInScreen> Find();

    bool agreementsAccept = false;   ///< The player has accepted at least one agreement.
    bool agreementsVersion = false;  ///< The player has accepted the current version of at least one agreement.

    /// `infoText` is already localised; it is empty for a panel without a text.
    virtual void SetLoading(bool state, const std::string& infoText) = 0;
    virtual void SetSignInMethods(bool state) = 0;
    virtual void SetInitFaild(bool state, MainInitFaild type) = 0;
    virtual void SetAuthFaild(bool state, DBGetDataFaild type) = 0;
    virtual void SetUpdateRequiredPanel(bool state) = 0;
    virtual void GameShoutDown() = 0;
    virtual void OpenAgreementsUpdateNotice() = 0;
    /// `unlockDate` is in Unix ms, or `Rules::Permanent`.
    virtual void SetAccountBlockPanel(std::int64_t unlockDate) = 0;
    /// `requestDate` is in Unix ms.
    virtual void SetAccountDeletePanel(std::int64_t requestDate) = 0;
    /// Opens the no-internet window. Its button closes it and calls `confirmed`, once.
    virtual void OpenNetworkConnection(std::function<void()> confirmed) = 0;
    /// Lets the player type a user name again.
    virtual void RestoreUsernameInput() = 0;

    /// Shows the loading panel with the localised text of this key.
    void ShowLoading(std::string_view key);
    void HideLoading() { SetLoading(false, {}); }
    /// Waits until the player has confirmed the no-internet window.
    Future<> AskToReconnect();
};

}  // namespace Kestrum::Morvask2
