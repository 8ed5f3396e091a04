#pragma once

#include <string>

#include "engine/scene/component.h"
#include "engine/ui/forward.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::Options {

/// The account tab of the menu's settings. It shows who is signed in, links a guest account to an e-mail address, and
/// can request the account's deletion.
class AccountTab final : public Component {
public:
    struct LINK_ACCOUNT_MAIL_UI {
        Ref<Entity> main;
        Ref<Entity> registerPanel;
        Ref<Entity> linkSuccessfulyPanel;
        Ref<Entity> loadingInfo;
        Ref<Ui::Text> succesfulyInfo;
        Ref<Ui::Text> infoText;
        Ref<Ui::TextInput> emailInput;
        Ref<Ui::TextInput> passwordInput;
        Ref<Ui::TextInput> passwordAgainInput;
    };

    struct DELETE_ACCOUNT_UI {
        Ref<Entity> main;
        Ref<Entity> loading;
    };

    Ref<Entity> questNotification;  ///< For guests only, with the button that links an e-mail address.
    Ref<Entity> registerDate;
    Ref<Ui::Text> username;
    Ref<Ui::Text> userId;
    Ref<Ui::Text> creationDate;
    LINK_ACCOUNT_MAIL_UI LinkEmailUI;
    DELETE_ACCOUNT_UI DeleteAccountUI;

    void SetAccountInformation();

    void OnClickCopyAccountId();
    void OnClickCopyUsername();
    void OnClickLinkAccountEmail();
    /// Closes the window and clears its fields.
    void OnClickCloseEmailLinkWindow();
    void OnClickEmailLinkConfirmButton();
    void OnClickDeleteAccount();
    void OnClickCancelDeleteAccount();
    Task<> OnClickConfirmDeleteAccount();

private:
    void Copy(const std::string& text);
    Task<> AsyncLinkAccountEmail(std::string email, std::string password);
    void EmailLinkError(int errorCode);
    void ShowLinked(const std::string& email);
};

}  // namespace Kestrum::Morvask2::Options
