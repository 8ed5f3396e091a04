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

/// What the three e-mail forms have in common.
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
    Ref<Entity> acceptable;  ///< The panel's buttons while it asks for consent,
    Ref<Entity> readOnly;    ///< and while it is read from the update notice.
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
    Ref<Entity> characerRenderCamera;  ///< With the preview soldier and his light.
    Ref<Entity> titleStage;            ///< What the scene shows otherwise.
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

/// The controller of the sign-in scene. It shows what the gateway and the authentication manager report, hands them
/// what the player enters, and loads the main menu once the player's record is ready.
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
    /// Also for a problem with the account, from which the gateway leads back to the sign-in methods.
    void DataReceiveErrorTryAgainOnClick();
    void OnClickCancelDeleteButton();
    void OnClickDeleteOKButton();
    void OnClickGoToStoreButton();
    void OnClickSupportChannel();
    void OnClickCloseSupportChannel();
    void OnClickSupportMethod(SupportMethod method);

    // ---- Agreements

    /// Asks for the first agreement that is missing, or else begins the sign-in.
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

    /// Shows that one of the three, ready to be filled in.
    void OpenForm(const MailForm& form);
    void LoginRequest();
    void RegisterRequest();
    void ForgotPasswordRequest();

    // ---- Character creation

    void FaceButtonClickEvent(int buttonIndex);
    void OnClickChangeNationalFlag();
    void CheckUsernameRequest();
    /// Back to the sign-in methods. A guest without a soldier is given up, and an account with an address waits.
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
    /// The logo, the utilities and the sign-in methods.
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
