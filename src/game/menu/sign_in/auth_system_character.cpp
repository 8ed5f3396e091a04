// Character creation. The chosen face and flag are only in the local record until the gateway stores them together with
// the name.

#include "engine/scene/scene.h"
#include "engine/ui/ui.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/game_colors.h"
#include "game/menu/sign_in/auth_system.h"
#include "game/menu/widgets/country_flag_selector.h"
#include "game/services/character/player_visiual_manager.h"
#include "game/services/gateway/auth_messages.h"
#include "game/services/gateway/db_manager.h"
#include "game/services/record/user_data.h"
#include "rules/names.h"

namespace Kestrum::Morvask2 {

void CharacterPropertiesButton::SetNormal() const {
    _normal->SetActive(true);
    _selected->SetActive(false);
}

void CharacterPropertiesButton::SetSelected() const {
    _normal->SetActive(false);
    _selected->SetActive(true);
}

void AuthSystem::SetPlayerColorUI() {
    // A preview's position is also its swatch number, so the previews must be in the order of the
    // palette and must not outnumber it.
    for (int index = 0; index < std::ssize(character.colorButtonsPreviews); ++index) {
        character.colorButtonsPreviews[index]->SetColor(GameColors::Instance()->Get(GameColors::Swatches, index));
    }
}

// Entered for an account that exists but has no finished character. Apart from the sound, it takes
// the same path as a new registration.
void AuthSystem::UserDidntComplateAccount() {
    namespace Sound = Kestrum::UI::Sound;
    Sound::UISoundManager::RequestUISound(Sound::SoundType::Login);
    CharacterCreationScreen();
}

void AuthSystem::CharacterCreationScreen() {
    mainLogo->SetActive(false);
    signInMethodsPanel->SetActive(false);
    mailPanel->SetActive(false);
    HideLoading();
    ShowCharacterCreation(true);
    // An earlier attempt may have left the progress display in place of the name field.
    RestoreUsernameInput();
    // The sign-in has cleared the player's record since the scene was built. So the chosen face is written there again,
    // and the preview shows the record's flag.
    RefreshCharacterModel();
    OnChangeSelectedFlag();
}

void AuthSystem::ShowCharacterCreation(bool state) {
    character.karakterPanel->SetActive(state);
    character.characerRenderCamera->SetActive(state);
    character.titleStage->SetActive(!state);
}

// All buttons are set to normal first, so the previous choice need not be known. An index outside
// the list throws at at(), before selectedFace changes.
void AuthSystem::FaceButtonClickEvent(int buttonIndex) {
    for (const CharacterPropertiesButton& button : character.faceButtons) {
        button.SetNormal();
    }
    character.faceButtons.at(buttonIndex).SetSelected();
    selectedFace = buttonIndex;
    RefreshCharacterModel();
}

// Writes the face to both the preview and the record. The choice is also kept in selectedFace,
// because a sign-in clears the record and the face must then be written again.
void AuthSystem::RefreshCharacterModel() {
    character.playerVisualManager->SetCharacterProperties(selectedFace);
    UserData::Instance()->characterDetails.SetCharacterDetails(selectedFace);
}

void AuthSystem::OnClickChangeNationalFlag() {
    // The selector calls back later, so the callback holds a Ref to this controller and not a bare
    // pointer.
    character.countryFlagSelector->RequestFlagSelectorOpen(
        UI::CountryFlagSelector::NewSoldierOwner([self = Ref<AuthSystem>(this)] { self->OnChangeSelectedFlag(); }));
}

// The new flag is not passed in. Both refreshes read it from the player's record, so a change must
// be written there before this is called.
void AuthSystem::OnChangeSelectedFlag() {
    RefreshCountryFlagUI();
    RefreshCountryFlagCharacter();
}

void AuthSystem::RefreshCountryFlagUI() {
    const CountryFlags::CountryFlag flag =
        CountryFlags::Instance()->GetFlagToID(UserData::Instance()->GetCountryFlag());
    character.selectedFlagImage->SetPicture(flag.icon);
    character.selectedFlagName->SetLiteral(flag.Name);
}

void AuthSystem::RefreshCountryFlagCharacter() {
    character.playerVisualManager->SetFlag(UserData::Instance()->GetCountryFlag());
}

// The check sees the name with tidied blanks, while the request carries its normalized form. A
// returned key means that the name was refused, and the method then ends before the input is
// hidden. The answer to a request arrives later, as AccountProcessCompleted or UsernameError.
void AuthSystem::CheckUsernameRequest() {
    const std::string typed = Rules::TidyBlanks(character.username_Input->GetText());
    if (const auto key = AuthMessages::CheckUsername(typed)) {
        character.username_InfoText->SetText(LocalizationSystem::GetLocalisedValue(*key));
        return;
    }
    character.username_InfoText->SetText("");
    ShowUsernameProgress(true);
    DBManager::Instance()->CreateSecondDatabase(Rules::NormalizeUsername(typed));
}

// Only the panels are restored, so the typed name stays in the field and can be corrected.
void AuthSystem::UsernameRequestError(int code) {
    RestoreUsernameInput();
    character.username_InfoText->SetText(AuthMessages::OfUsername(code));
}

void AuthSystem::OnClickLeaveCreation() {
    DBManager::Instance()->SignOut();
    // Also closes the creation panel and its preview, so nothing else has to be hidden here.
    SetSignInMethods(true);
}

void AuthSystem::RestoreUsernameInput() {
    ShowUsernameProgress(false);
}

// The input gives way to the progress display while a request runs, so that the name is not edited
// or sent twice.
void AuthSystem::ShowUsernameProgress(bool state) {
    character.usernameInputPanel->SetActive(!state);
    character.usernameBlockPanel->SetActive(state);
    character.usernameProgressPanel->SetActive(state);
}

}  // namespace Kestrum::Morvask2
