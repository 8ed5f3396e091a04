#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "game/base/framework/events.h"
#include "game/base/framework/singleton.h"
#include "game/base/ui/ui_render_compoments.h"

namespace Kestrum::UI {
class TabManager;
}

namespace Kestrum::Morvask2::Options {

class AccountTab;
class OperationTab;
class SettingsPages;
enum class SettingsPage;

/// An entry in the list of languages or regions. `highlight` replaces `normal` on the current one.
struct SelectableTabButton {
    Ref<Ui::Group> normal;
    Ref<Ui::Group> highlight;
};

/// The list of languages or of regions, and the line on the basic page that names the current one.
struct ChoiceList {
    Ref<Ui::Group> panel;
    std::vector<SelectableTabButton> buttons;  ///< By the stored index.
    Ref<Ui::Text> selectionText;
};

/// A window with a long text.
struct DocumentWindow {
    Ref<Entity> panel;
    Ref<Ui::Text> content;
};

struct OptionsUI {
    Kestrum::UI::UIRenderCompoments m_canvasRender;
    Ref<Entity> m_optionsRoot;
    Ref<Kestrum::UI::TabManager> tabManager;
    Ref<Ui::ModalWindow> notification;
    Ref<Entity> signoutAccountButton;
    Ref<Entity> exitToLobbyButton;
    std::vector<Ref<Entity>> inGameHideOptions;

    Ref<SettingsPages> pages;
    Ref<OperationTab> operation;
    Ref<AccountTab> account;

    ChoiceList LanguagePanel;
    ChoiceList RegionPanel;
    DocumentWindow PrivacyPanel;
    DocumentWindow UserAgreementPanel;
    DocumentWindow UpdateNotesPanel;
};

/// The settings screen, which the event `OptionsRequest` opens. The menu's scene creates it, and it lasts through the
/// matches until LoadAuthScene.
class OptionsUIManager final : public LastingInstance<OptionsUIManager> {
public:
    OptionsUI ui;

    bool IsOpen() const { return optionsPanelIsOn; }
    void OptionsRequest(OptionsRequestFrom origin);
    /// Also saves the sliders.
    void CloseOptions();
    /// Opens the screen with the release notes. Closing them also closes the screen.
    void OpenDirectUpdateNotes();

    // ---- The screen's buttons
    void OnSignOutAccountOnClick();
    void OnExitToLobbyOnClick();
    void OnClickResetAllOptions();
    /// Asks whether to reset the open page.
    void OnClickResetDynamicOptions();

    /// Opens the list "Language" or "Region".
    void LanguageAndRegionChange(const std::string& name);
    void CloseLanguageAndRegionPanel();
    void OnClickLanguageButton(int index);
    void OnClickRegionButton(int index);

    /// Opens the privacy notice (0) or the user agreement (1).
    void OnClickReadTerms(int index);
    void OnClickCloseTermsWindow();
    void OnClickUpdateNotes();
    void OnClickCloseUpdateNotes();

    void OnCreate() override;

private:
    /// Destroys this screen.
    void LoadAuthScene();
    /// Called when a player's rank has become known. The list follows the room's members by itself.
    void UpdateOperationPlayerList();
    void OnGameOpen();
    void OnGameClose();
    void SetInGameHideObject(bool state);
    void OnChangeLevel();
    void ConfrimLeaveOperation();
    void CloseLeaveWindow();
    void ConfirmResetAllOptions();
    void ResetDynamicOptions(SettingsPage page);
    void SetLanguageAndRegionUI();
    void ShowChangeLanguageWindow(int selectionIndex);
    void ConfirmLanguageChange(int selectionIndex);
    void ShowChangeRegionWindow(int selectionIndex);
    void ConfirmRegioneChange(int selectionIndex);
    /// Asks a question with two text keys in the screen's own window. Either answer closes the window.
    void Ask(std::string_view title, std::string_view description, std::function<void()> confirmed,
             std::function<void()> cancelled = {});

    bool optionsPanelIsOn = false;
    bool inGame = false;
    bool isAskingToLeave = false;
    bool showsNotesAlone = false;
};

}  // namespace Kestrum::Morvask2::Options

namespace Kestrum::Morvask2 {
using Options::OptionsUIManager;
}
