#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/ui/forward.h"
#include "game/services/gateway/sign_in_screen.h"
#include "game/services/settings/terms_content.h"

namespace Kestrum::Morvask2 {

class PlayerVisiualManager;
class ServerAndLanguageManager;

namespace UI {
class CountryFlagSelector;
}

/// The common fields of the three e-mail forms.
struct MailForm {
    Ref<Entity> panel;
    Ref<Ui::Text> infoTxt;
    Ref<Ui::TextInput> mail_input;
    Ref<Ui::Button> onay;  ///< Sends the form.
};

struct LoginParameters : MailForm {
    Ref<Ui::TextInput> password_input;
};

struct RegisterParameters : MailForm {
    Ref<Ui::TextInput> password_input;
    Ref<Ui::TextInput> passwordAgain_input;
};

struct ResetPassParameters : MailForm {
    Ref<Entity> _mainPanel;
    Ref<Entity> _succesPanel;
    Ref<Ui::Text> successTxt;
};

struct LoadingPanelUI {
    Ref<Entity> infoPanel;
    Ref<Entity> simpleLoading;
    Ref<Entity> infoLoading;
    Ref<Ui::Text> loadingInfoText;
};

struct ErrorPanelUI {
    Ref<Entity> databaseErrorPanel;
    Ref<Ui::Text> initErrorTitle;
    Ref<Ui::Text> initErrorInfo;
    Ref<Entity> initErrButton;
    Ref<Entity> receiveErrButton;
    Ref<Entity> accountErrButton;
};

struct NoticesUI {
    Ref<Entity> accountBlockInformation;
    Ref<Ui::Text> blockInfo;
    Ref<Entity> accountDeleteInformation;
    Ref<Ui::Text> deleteInfo;
    Ref<Entity> updateRequired;
    Ref<Entity> shutdown;
    Ref<Entity> supportChannel;
    Ref<Ui::ModalWindow> notification;
};

struct AgreementUI {
    Ref<Ui::Toggle> toggle;
    Ref<Entity> panel;
    Ref<Entity> acceptable;  ///< Buttons that are shown when the player must accept the agreement.
    Ref<Entity> readOnly;    ///< Buttons that are shown when the player only reads the agreement.
    Ref<Ui::Text> text;
    Ref<Ui::ScrollView> scroll;
};

struct CharacterPropertiesButton {
    Ref<Entity> _normal;
    Ref<Entity> _selected;

    void SetNormal() const;
    void SetSelected() const;
};

struct CharacterCreationUI {
    Ref<Entity> karakterPanel;
    Ref<Entity> characerRenderCamera;  ///< The preview of the soldier, with a camera and a light.
    Ref<Entity> titleStage;            ///< Shown instead of the preview.
    Ref<PlayerVisiualManager> playerVisualManager;
    std::vector<CharacterPropertiesButton> faceButtons;
    std::vector<Ref<Ui::Image>> colorButtonsPreviews;
    Ref<Ui::Image> selectedFlagImage;
    Ref<Ui::Text> selectedFlagName;
    Ref<UI::CountryFlagSelector> countryFlagSelector;

    Ref<Ui::TextInput> username_Input;
    Ref<Ui::Text> username_InfoText;
    Ref<Entity> usernameInputPanel;
    Ref<Entity> usernameProgressPanel;
    Ref<Entity> usernameBlockPanel;
};

/// The controller of the sign-in scene. It shows what DBManager and AuthManager report, gives them the player's input,
/// and loads the main menu when his record is ready.
class AuthSystem final : public SignInScreen {
public:
    enum SignInMethod { Mail = 1, Guest = 2 };
    enum SupportMethod { Community, SupportMail, SocialPage };

    Ref<Entity> mainLogo;
    Ref<Entity> utilitiesPanel;
    Ref<Entity> signInMethodsPanel;
    Ref<Ui::Text> versionText;
    Ref<ServerAndLanguageManager> regionAndLanguage;
    LoadingPanelUI loading;
    ErrorPanelUI errors;
    NoticesUI notices;

    std::array<AgreementUI, TermsContent::AgreementCount> agreements;
    Ref<Entity> agreementsUpdateNotice;

    Ref<Entity> mailPanel;
    LoginParameters login;
    RegisterParameters registration;
    ResetPassParameters resetPass;

    CharacterCreationUI character;

    void OnStart() override;

    // ---- For the gateway

    void SetLoading(bool state, const std::string& infoText) override;
    void SetSignInMethods(bool state) override;
    void SetInitFaild(bool state, MainInitFaild type) override;
    void SetAuthFaild(bool state, DBGetDataFaild type) override;
    void SetUpdateRequiredPanel(bool state) override;
    void GameShoutDown() override;
    void OpenAgreementsUpdateNotice() override;
    void SetAccountBlockPanel(std::int64_t unlockDate) override;
    void SetAccountDeletePanel(std::int64_t requestDate) override;
    void OpenNetworkConnection(std::function<void()> confirmed) override;
    void RestoreUsernameInput() override;

    // ---- Errors, notices and support

    void DatabaseErrorTryAgainOnClick();
    /// Tries again, or returns to the sign-in methods if there is a problem with the account.
    void DataReceiveErrorTryAgainOnClick();
    void OnClickCancelDeleteButton();
    void OnClickDeleteOKButton();
    void OnClickGoToStoreButton();
    void OnClickSupportChannel();
    void OnClickCloseSupportChannel();
    void OnClickSupportMethod(SupportMethod method);

    // ---- Agreements

    /// Shows the first agreement that the player has not accepted, or begins the sign-in if there is none.
    void CheckAgreementsStatusAndLogin(SignInMethod method);
    void OnClickToogleTermsOpen(TermsContent::Agreement agreement);
    void AgreementAccept(TermsContent::Agreement agreement);
    void AgreementWindowClose();
    void OnChangeAgreementToggle(TermsContent::Agreement agreement);
    void OnClickViewUpdatedTerms(TermsContent::Agreement agreement);
    void OnClickBackViewTermsPanel();
    void OnClickAcceptUpdateTerms();
    void OnClickBackTermsUpdatePanel();

    // ---- E-mail forms

    /// Opens one of the three forms, without its last error message.
    void OpenForm(const MailForm& form);
    void LoginRequest();
    void RegisterRequest();
    void ForgotPasswordRequest();

    // ---- Character creation

    void FaceButtonClickEvent(int buttonIndex);
    void OnClickChangeNationalFlag();
    void CheckUsernameRequest();
    /// Returns to the sign-in methods. A guest account without a character is abandoned, but an account with an e-mail
    /// address can be finished later.
    void OnClickLeaveCreation();

private:
    template <class Visit>
    void ForEachSubscription(Visit visit);
    void UnSubsucribe();
    Task<> AskForRegion();
    void ChangedLanguage();
    void GirisYapildi();
    void RegisterIsComplate();
    void LoadMainMenu();
    void ShowPlainLoading() { SetLoading(true, {}); }
    /// Shows or hides the logo, the sign-in methods, and the buttons for language and support.
    void ShowFrontPage(bool state);
    void ShowError(bool state, const std::string& title, const std::string& info, const Ref<Entity>& button);

    void CheckAgreementStatus();
    void FillAgreementTexts();
    void OpenAgreementWindow(TermsContent::Agreement agreement, bool readPanel);
    void HideAgreementPanels();

    void BeginRequest(const MailForm& form);
    void FailRequest(const MailForm& form, const std::string& message);
    void MailAuthError(int code);
    void RegisterSuccess();
    void RegisterError(int code);
    void ForgotPasswordSuccess();
    void ForgotPasswordError(int code);
    void ThirdPartyAuthMethodError(int code);
    void ShowNotification(const std::string& title, const std::string& info);

    void SetPlayerColorUI();
    void UserDidntComplateAccount();
    void CharacterCreationScreen();
    void ShowCharacterCreation(bool state);
    void RefreshCharacterModel();
    void OnChangeSelectedFlag();
    void RefreshCountryFlagUI();
    void RefreshCountryFlagCharacter();
    void ShowUsernameProgress(bool state);
    void UsernameRequestError(int code);

    MainInitFaild cacheFaild = MainInitFaild::Unknow;
    DBGetDataFaild CacheDBfaildType = DBGetDataFaild::Unknow;
    int selectedFace = 0;
};

}  // namespace Kestrum::Morvask2
