/*
 * Creates the settings screen and a separate frame-rate display, both attached to one root entity.
 * SettingsScreen adds the manager and its components first, then the builders bind every control
 * to `manager->ui`, through which the game code reaches them. The main screen is a set of tabs
 * with the choice, document and account windows stacked over it. It is built completely at once
 * but starts switched off.
 */
#include "content/screens/settings/settings_screen.h"

#include "content/photographs/banners.h"
#include "content/screens/menu/network_screens.h"
#include "content/screens/settings/settings_tabs.h"
#include "content/screens/startup/title.h"
#include "game/base/localization/localization_system.h"
#include "game/menu/settings/account_tab.h"
#include "game/menu/settings/operation_tab.h"
#include "game/menu/settings/settings_pages.h"
#include "game/services/settings/network_regions.h"
#include "game/services/settings/option_helpers.h"

namespace Content {
namespace {

using namespace Kestrum::Morvask2::Options;
using namespace Settings;
using Kestrum::LocalizationSystem;
using Kestrum::Morvask2::NetworkRegions;

constexpr float WideWindow = 880;

/// A window with `count` entries to choose from. `nameKey` returns the text key of an entry.
Ui::Node ChoiceWindow(const Manager& manager, const Words& title, ChoiceList& list, int count,
                      std::string_view (*nameKey)(int), void (OptionsUIManager::*choose)(int)) {
    const Ui::Node grid = Grid({.columns = 3, .height = Theme::ControlHeight});
    // The index plays three parts: it selects the text key, it is the argument of the click
    // handler, and it is the button's position in `list.buttons`. These agree only if the list is
    // empty at the start, so build one window for each ChoiceList.
    for (int index = 0; index < count; ++index) {
        const Ui::Node tile = ChoiceTile(std::string(nameKey(index))).OnClick(manager, choose, index);
        SelectableTabButton& button = list.buttons.emplace_back();
        // A tile without its highlight already looks like one that is not chosen, so `normal` is empty.
        grid.Children(tile.BindPart("Highlight", button.highlight).Children(Stack().Bind(button.normal)));
    }
    // Both choice windows close through the same handler, which gets no hint of which window it
    // was.
    return Dialog(WideWindow)
        .Children(
            DialogTitle(title).Children(CloseButton().OnClick(manager, &OptionsUIManager::CloseLanguageAndRegionPanel)),
            grid)
        .Faded()
        .Bind(list.panel);
}

// Gives the language names the signature that ChoiceWindow needs for `nameKey`. The index must be
// that of an existing language; the loop in ChoiceWindow stays between 0 and LanguageCount - 1.
std::string_view LanguageKey(int index) {
    return LocalizationSystem::NameKey(static_cast<LocalizationSystem::Language>(index));
}

/// A window with a long text. The optional `picture` is above the text.
Ui::Node Document(const Manager& manager, const Words& title, DocumentWindow& window, void (OptionsUIManager::*close)(),
                  const TextureRef& picture = nullptr) {
    constexpr float TextHeight = 480;
    constexpr float PictureHeight = 264;
    // The height is fixed and growing is turned off, so the window keeps its size for short and
    // long texts, and a long text scrolls.
    const Ui::Node page = TabList(Theme::Margin).Grow(0).Height(TextHeight);
    // A null picture adds nothing, so the text then starts at the top.
    if (picture) {
        page.Children(Photo(Ui::Picture::Of(picture)).Height(PictureHeight));
    }
    // The text is added to the list after the picture, so it lies below it and both scroll
    // together. It has no content yet and is bound to `window.content`.
    return Dialog(WideWindow)
        .Children(DialogTitle(title).Children(CloseButton().OnClick(manager, close)),
                  page.Children(Value().Wrapped().Bind(window.content)))
        .Appearing()
        .Bind(window.panel);
}

Ui::Node AllTabs(const Manager& manager) {
    OptionsUI& ui = manager->ui;
    // The first string of each entry also names its node: "Operation" becomes the part "Operation
    // Tab". Renaming an entry here breaks the lookups below.
    const Ui::Node tabs = SideTabs({{"Basic", "tabBasic", BasicPage(manager), "tune"},
                                    {"Graphics", "tabGraphics", GraphicsPage(manager), "monitor"},
                                    {"Audio", "tabAudio", AudioPage(manager), "volume-high"},
                                    {"Controller", "tabControls", ControllerPage(manager), "gamepad-variant"},
                                    {"Operation", "tabMatch", OperationPage(manager), "map"},
                                    {"Account", "tabAccount", AccountPage(manager), "account"}});
    tabs.Bind(ui.tabManager).BindPart("Account Tab", ui.inGameHideOptions);
    // This tab starts hidden and is bound to the OperationTab, which can show it when there is an
    // operation.
    tabs.Part("Operation Tab").Hidden().Bind(ui.operation->tab);
    tabs.Part("Tab bar").Children(Spacer(), VersionLabel());
    // `tabManager` is set by the Bind above, so this line must stay after it.
    ui.tabManager->isOpstionsTabManager = true;
    return tabs;
}

Ui::Node MainScreen(const Manager& manager) {
    OptionsUI& ui = manager->ui;
    const Ui::Node title = TitleBar(BackButton().OnClick(manager, &OptionsUIManager::CloseOptions), "settings");
    // Signing out is visible at first and leaving an operation is not. Both buttons are bound, so
    // the manager can swap them.
    title.Children(Button("signOut", "logout")
                       .OnClick(manager, &OptionsUIManager::OnSignOutAccountOnClick)
                       .Bind(ui.signoutAccountButton),
                   Button("leaveOperation", "exit-to-app")
                       .Danger()
                       .Hidden()
                       .OnClick(manager, &OptionsUIManager::OnExitToLobbyOnClick)
                       .Bind(ui.exitToLobbyButton));

    // Later children lie over earlier ones: the windows cover the page, and the notification
    // covers the windows. The two agreement documents share a close handler, while the release
    // notes have their own.
    const Ui::Node content =
        Stack(Page(ChartBackdrop(), title, AllTabs(manager).Grow()).Background(Theme::Ink),
              ChoiceWindow(manager, "language", ui.LanguagePanel, LocalizationSystem::LanguageCount, LanguageKey,
                           &OptionsUIManager::OnClickLanguageButton),
              ChoiceWindow(manager, "region", ui.RegionPanel, NetworkRegions::RegionCount, NetworkRegions::NameKey,
                           &OptionsUIManager::OnClickRegionButton),
              Document(manager, "privacyPolicy", ui.PrivacyPanel, &OptionsUIManager::OnClickCloseTermsWindow),
              Document(manager, "userAgreement", ui.UserAgreementPanel, &OptionsUIManager::OnClickCloseTermsWindow),
              Document(manager, "releaseNotesTitle", ui.UpdateNotesPanel, &OptionsUIManager::OnClickCloseUpdateNotes,
                       BannerPicture(Banner::Campfire)),
              AccountWindows(manager), Window().Bind(ui.notification));

    const Ui::Node screen = Screen("Settings", Theme::Order::Settings).Bind(ui.m_canvasRender.m_canvas);
    // The canvas must be bound before it is switched off. The content under it starts hidden as
    // well, so opening the screen takes both `m_canvasRender` and `m_optionsRoot`.
    ui.m_canvasRender.SetActive(false);
    return screen.Children(content.Hidden().Bind(ui.m_optionsRoot));
}

// The counter has a screen of its own, with its own order, so it does not depend on the settings
// canvas, which starts switched off.
Ui::Node FrameRateScreen() {
    const Ui::Node screen = Screen("Frame rate", Theme::Order::Toast);
    auto& helper = *screen.Add<Kestrum::UI::StatsCanvasHelper>();
    // Must be set before the return statement, which binds the text through
    // `helper.frameRateCounter`.
    helper.frameRateCounter = screen.Add<Kestrum::UI::FrameRateCounter>();
    const Ui::Node frames = Value().Strong().FontSize(Theme::SmallText).Tint(Theme::Positive);
    return screen.Bind(helper.m_UIRender.m_canvas)
        .Children(ConnectionLine().Children(frames.Width(48).Bind(helper.frameRateCounter->frameText)));
}

}  // namespace

void SettingsScreen() {
    if (OptionsUIManager::Instance()) {
        return;  // The screen has existed since the first visit.
    }
    Entity& root = CreateEntity("Options UI Manager");
    const Manager manager = root.Add<OptionsUIManager>();
    // These components must be in `manager->ui` before MainScreen runs, because the page builders
    // dereference `pages` and `operation` while they make their rows.
    manager->ui.pages = root.Add<SettingsPages>();
    manager->ui.operation = root.Add<OperationTab>();
    manager->ui.account = root.Add<AccountTab>();
    MainScreen(manager).AttachTo(root);
    FrameRateScreen().AttachTo(root);
}

}  // namespace Content
