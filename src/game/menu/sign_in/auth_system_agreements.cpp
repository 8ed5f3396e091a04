// The privacy policy and the user agreement, whose accepted versions are kept in the settings.

#include "engine/scene/scene.h"
#include "engine/ui/ui.h"
#include "game/menu/sign_in/auth_system.h"
#include "game/services/cloud/database.h"
#include "game/services/cloud/remote_config_manager.h"
#include "game/services/gateway/auth_manager.h"
#include "game/services/settings/options_manager.h"

namespace Kestrum::Morvask2 {
namespace {

using Agreement = TermsContent::Agreement;

// The order decides which agreement a player is asked to accept first. The values also serve as
// indexes into the agreements array.
constexpr Agreement BothAgreements[] = {TermsContent::Privacy, TermsContent::UserAgreement};
// Stored when a toggle is switched off. A real version must differ from it, because with a current
// version of 0 the comparison in CheckAgreementStatus would tick the box of a player who has
// accepted nothing.
constexpr int NotAccepted = 0;

int CurrentVersion(Agreement agreement) {
    return agreement == TermsContent::Privacy ? AuthManager::privacyVersion : AuthManager::userAgrVersion;
}

int AcceptedVersion(Agreement agreement) {
    const auto& settings = OptionsManager::Instance()->optionsData;
    return agreement == TermsContent::Privacy ? settings.privacyVersion : settings.userAgrVersion;
}

}  // namespace

void AuthSystem::CheckAgreementStatus() {
    agreementsAccept = false;
    agreementsVersion = false;
    for (const Agreement agreement : BothAgreements) {
        const int accepted = AcceptedVersion(agreement);
        // Silent keeps this from counting as a choice of the player. Suppose he accepted version 2
        // and the current one is 3: the toggle goes off, and a reported change would let
        // OnChangeAgreementToggle overwrite the stored 2 with NotAccepted.
        agreements[agreement].toggle->SetOn(accepted == CurrentVersion(agreement), Ui::Notice::Silent);
        agreementsAccept |= accepted != NotAccepted;
        agreementsVersion |= accepted >= CurrentVersion(agreement);
    }
}

void AuthSystem::FillAgreementTexts() {
    for (const Agreement agreement : BothAgreements) {
        agreements[agreement].text->SetText(
            TermsContent::Instance()->GetTerms(agreement, LocalizationSystem::GetLanguage()));
    }
}

// The toggles decide, not the stored versions. Accepting an agreement only returns to the front
// page, so the player must choose his method again: with both toggles off, the first tap opens the
// privacy policy, the second the user agreement, and the third signs in.
void AuthSystem::CheckAgreementsStatusAndLogin(SignInMethod method) {
    for (const Agreement agreement : BothAgreements) {
        if (!agreements[agreement].toggle->IsOn()) {
            OpenAgreementWindow(agreement, false);
            return;
        }
    }
    signInMethodsPanel->SetActive(false);
    if (method == Guest) {
        ShowPlainLoading();
        AuthManager::Instance()->ContinueWithQuest();
    } else {
        OpenForm(login);
    }
}

void AuthSystem::OpenAgreementWindow(Agreement agreement, bool readPanel) {
    ShowFrontPage(false);
    const AgreementUI& window = agreements[agreement];
    window.panel->SetActive(true);
    window.acceptable->SetActive(!readPanel);
    window.readOnly->SetActive(readPanel);
    // The same panel serves every opening, so it would otherwise appear where the last reading
    // stopped.
    window.scroll->ScrollToStart();
}

void AuthSystem::HideAgreementPanels() {
    for (const AgreementUI& window : agreements) {
        window.panel->SetActive(false);
    }
}

void AuthSystem::OnClickToogleTermsOpen(Agreement agreement) {
    OpenAgreementWindow(agreement, false);
}

void AuthSystem::AgreementAccept(Agreement agreement) {
    // Not silent, unlike in CheckAgreementStatus, so that the change is reported and
    // OnChangeAgreementToggle can store the accepted version.
    agreements[agreement].toggle->SetOn(true);
    AgreementWindowClose();
}

void AuthSystem::AgreementWindowClose() {
    HideAgreementPanels();
    ShowFrontPage(true);
}

void AuthSystem::OnChangeAgreementToggle(Agreement agreement) {
    const bool accepted = agreements[agreement].toggle->IsOn();
    OptionsManager::Instance()->SetAgreementValue(agreement, accepted ? CurrentVersion(agreement) : NotAccepted);
}

void AuthSystem::OpenAgreementsUpdateNotice() {
    ShowFrontPage(false);
    agreementsUpdateNotice->SetActive(true);
}

// Opens the window with its read-only buttons. The way back from there is
// OnClickBackViewTermsPanel, which returns to the notice and not to the front page.
void AuthSystem::OnClickViewUpdatedTerms(Agreement agreement) {
    agreementsUpdateNotice->SetActive(false);
    OpenAgreementWindow(agreement, true);
}

void AuthSystem::OnClickBackViewTermsPanel() {
    HideAgreementPanels();
    agreementsUpdateNotice->SetActive(true);
}

void AuthSystem::OnClickBackTermsUpdatePanel() {
    agreementsUpdateNotice->SetActive(false);
    ShowFrontPage(true);
}

void AuthSystem::OnClickAcceptUpdateTerms() {
    // Brings back the front page first, so that a player who is not signed in automatically below
    // can choose a method himself.
    OnClickBackTermsUpdatePanel();
    for (const Agreement agreement : BothAgreements) {
        agreements[agreement].toggle->SetOn(true);
    }
    const std::optional<Cloud::User> cached = Database().CurrentUser();
    // Resumes the automatic sign-in, which needs both a cached user and the permission of the
    // remote configuration.
    if (cached && RemoteConfigManager::Instance()->autoLogin) {
        AuthManager::Instance()->AutoLogin(cached->id);
    }
}

}  // namespace Kestrum::Morvask2
