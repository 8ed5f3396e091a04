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

/// One entry of a list to choose from, with its two looks.
struct SelectableTabButton {
    Ref<Ui::Group> normal;
    Ref<Ui::Group> highlight;
};

/// The list of languages or of regions, and the line on the basic page that names the present one.
struct ChoiceList {
    Ref<Ui::Group> panel;
    std::vector<SelectableTabButton> buttons;  ///< By the stored index.
    Ref<Ui::Text> selectionText;
};

/// A long text in a window of its own.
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
    /// Shows the release notes, and closes the screen along with them.
    void OpenDirectUpdateNotes();

    // ---- The screen's buttons
    void OnSignOutAccountOnClick();
    void OnExitToLobbyOnClick();
    void OnClickResetAllOptions();
    /// Offers to reset the page that is open.
    void OnClickResetDynamicOptions();

    /// Opens the list "Language" or "Region".
    void LanguageAndRegionChange(const std::string& name);
    void CloseLanguageAndRegionPanel();
    void OnClickLanguageButton(int index);
    void OnClickRegionButton(int index);

    /// 0 for the privacy notice, 1 for the user agreement.
    void OnClickReadTerms(int index);
    void OnClickCloseTermsWindow();
    void OnClickUpdateNotes();
    void OnClickCloseUpdateNotes();

    void OnCreate() override;

private:
    /// Destroys this screen.
    void LoadAuthScene();
    /// For when a player's rank has become known. The list follows the room's members by itself.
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
    /// Asks in the screen's own window, by two text keys. Either answer closes it.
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
