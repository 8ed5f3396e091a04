// The screen as a whole, and what lies around the forms: logo, progress, language and region, and the hidden log.

#include "content/screens/sign_in/sign_in_screens.h"
#include "content/screens/startup/title.h"
#include "game/menu/sign_in/auth_logger.h"
#include "game/menu/sign_in/server_and_language_manager.h"
#include "game/services/settings/network_regions.h"
#include "game/services/settings/options_manager.h"

namespace Content::SignIn {
namespace {

using namespace Kestrum;
using namespace Kestrum::Morvask2;

// The logo and the column of forms share this width and the inset below, so their left edges line
// up.
constexpr float ColumnWidth = 448;
constexpr float ColumnInset = 64;

/// Keeps the logo readable on a bright sky.
Ui::Node Scrim() {
    // The scrim is 720 wide, while the column ends at 64 + 448 = 512, so the dark fades out beyond
    // the forms and not behind them.
    return Block(Theme::Ink.WithAlpha(0.8f)).FadeTo(Theme::Ink.WithAlpha(0), true).Dock(Side::Left).Width(720);
}

Ui::Node LoadingPanel(LoadingPanelUI& ui) {
    // One plate holds two views: a lone spinner, and a spinner with a text. Each is bound
    // separately, so the loading code can choose one, and the plate keeps its height of 80 either
    // way.
    const Ui::Node plate = Stack(Spinner().Anchor(At::Center).Bind(ui.simpleLoading),
                                 Row({.gap = Theme::WideGap, .padding = Ui::Edges(Theme::Margin, 0)}, Spinner(32),
                                     Value().Grow().Aligned(Align::Stretch).Bind(ui.loadingInfoText))
                                     .Bind(ui.infoLoading));
    return plate.Named("Loading")
        .Height(80)
        .Background(Theme::Panel)
        .Border(Theme::Line)
        .Appearing()
        .Bind(ui.infoPanel);
}

Ui::Node LanguageAndRegionWindow(const Ref<Options::SystemConfigMobile>& config) {
    const Ui::Node dialog = Dialog(1120).Appearing().Named("Language and region window");
    // The manager is a component of the dialog's own node. BuildScreen relies on this when it
    // fetches the manager from the returned window.
    const Ref<ServerAndLanguageManager> manager = dialog.Add<ServerAndLanguageManager>();
    manager->systemConfigMobile = config;

    const Ui::Node languages = Grid({.columns = 3, .height = Theme::ControlHeight});
    // Each pass binds one more highlight to `languageButtons` and passes the same index to the
    // click handler, so the position in that list has to match the language. The region loop below
    // follows the same rule.
    for (int index = 0; index < LocalizationSystem::LanguageCount; ++index) {
        const std::string key(LocalizationSystem::NameKey(LocalizationSystem::Language{index}));
        languages.Children(ChoiceTile(key)
                               .BindPart("Highlight", manager->languageButtons)
                               .OnClick(manager, &ServerAndLanguageManager::OnClickLanguageButton, index));
    }
    const Ui::Node regions = Grid({.columns = 2, .height = Theme::ListControlHeight, .gap = 6.5f});
    for (int index = 0; index < NetworkRegions::RegionCount; ++index) {
        regions.Children(ChoiceTile(std::string(NetworkRegions::NameKey(index)))
                             .BindPart("Highlight", manager->serverButtons)
                             .OnClick(manager, &ServerAndLanguageManager::OnClickRegionButton, index));
    }
    // The widths are shared 3 to 2, like the 3 and 2 columns of the grids, so language and region
    // tiles come out about equally wide. There is no close button: the window is left through
    // Continue, which the Escape key triggers too.
    return dialog.Children(Row({.gap = 2 * Theme::WideGap, .align = Align::Start},
                               Column({.gap = Theme::WideGap}, Label("language").Title(), languages).Grow(3),
                               Column({.gap = Theme::WideGap}, Label("region").Title(), regions).Grow(2)),
                           Button("authContinue")
                               .Primary()
                               .Width(280)
                               .Aligned(Align::End)
                               .Shortcut(Key::Escape)
                               .OnClick(manager, &ServerAndLanguageManager::OnClickContinue));
}

// The picker must exist already, because the first button is tied to it. The row is bound as a
// whole, so both buttons can be hidden together.
Ui::Node Utilities(const Ref<AuthSystem>& auth, const Ref<ServerAndLanguageManager>& picker) {
    return Row(Button("authLanguageAndRegion", "earth")
                   .Background(Theme::Panel)
                   .OnClick(picker, &ServerAndLanguageManager::OpenRegionAndLanguagePanel),
               Button("support", "help-circle")
                   .Background(Theme::Panel)
                   .OnClick(auth, &AuthSystem::OnClickSupportChannel))
        .Anchor(At::TopRight, Vec2(Theme::Margin))
        .Bind(auth->utilitiesPanel);
}

/// The version. Several taps on it open the hidden log. It lies over the notices, because the log is most useful when
/// one of them is shown.
Ui::Node VersionCorner(const Ref<AuthSystem>& auth, const Ref<AuthLogger>& logger) {
    // The trigger makes no sound and shows no press, so a tap on the version gives no sign that it
    // does anything. The taps are counted by the logger, not here.
    return Stack(Value().Caption().Tint(Theme::Text).Shadowed().RightAligned().Bind(auth->versionText))
        .Named("Log trigger")
        .Size(200, Theme::ControlHeight)
        .Anchor(At::BottomRight, {Theme::Margin, 0})
        .OnClick(logger, &AuthLogger::OnClickAuthLogger)
        .Silent()
        .With<Ui::Button>([](Ui::Button& button) { button.showsPress = false; });
}

Ui::Node LogView(const Ref<AuthLogger>& logger) {
    // The view follows its end, so the newest lines stay in sight while the log grows.
    const Ui::Node lines = ScrollList()
                               .Children(Value().Wrapped().FontSize(Theme::SmallText).Bind(logger->logEntry))
                               .With<Ui::ScrollView>([](Ui::ScrollView& view) { view.followsEnd = true; });
    return Dialog(880)
        .Children(DialogTitle("authLogTitle")
                      .Children(Button("authCopyLog", "content-copy").OnClick(logger, &AuthLogger::CopyLog),
                                CloseButton().OnClick(logger, &AuthLogger::SetActiveAuthLogger, false)),
                  Stack(lines).Height(480))
        .Faded()
        .Bind(logger->view);
}

/// Keeps the title picture for a moment, while the soldiers on the stage take up their poses.
Ui::Node Curtain() {
    constexpr float FadeSeconds = 0.3f;
    // The curtain starts opaque, and the "Rise" state takes its alpha to 0 in 0.3 seconds.
    const Ui::Node curtain = TitleArt().Named("Curtain").Faded().Alpha(1).State(
        {.name = "Rise", .tracks = {{.to = 0, .seconds = FadeSeconds}}});
    // Makes the animator start with the fade, since nothing here plays it. The string must match
    // the state's name above, or the curtain would stay over the screen.
    curtain.Get<Ui::Animator>()->defaultState = "Rise";
    return curtain;
}

}  // namespace

// Builds the whole screen and returns its AuthSystem. The components come first, because the parts
// below bind to them and use them as click targets.
Ref<AuthSystem> BuildScreen() {
    const Ui::Node screen = Screen(SignInScreen::EntityName);
    const Ref<AuthLogger> logger = screen.Add<AuthLogger>();
    const Ref<AuthSystem> auth = screen.Add<AuthSystem>();
    // Built before the other parts, because Utilities needs its manager, but added to the screen
    // near the end, so that it lies over them.
    const Ui::Node languageWindow = LanguageAndRegionWindow(screen.Add<Options::SystemConfigMobile>());
    auth->regionAndLanguage = languageWindow.Get<ServerAndLanguageManager>();

    // The sign-in methods, the mail forms and the loading plate share one column that is aligned
    // to its lower end, so whatever is shown sits at the bottom left, 48 above the edge.
    const Ui::Node column =
        Column({.justify = Align::End}, SignInMethods(auth), MailForms(auth), LoadingPanel(auth->loading))
            .Dock(Side::Left)
            .Width(ColumnWidth)
            .Margin({ColumnInset, 0, 0, 48});
    // The order decides what covers what. The scrim lies under the logo and the forms, the windows
    // lie over them, the log comes after the notices, and the curtain is last because it has to
    // hide everything at the start.
    screen.Children(Scrim(), Logo(ColumnWidth).Anchor(At::TopLeft, {ColumnInset, 56}).Bind(auth->mainLogo), column,
                    Utilities(auth, auth->regionAndLanguage), CharacterPanel(auth), AgreementWindows(auth),
                    Notices(auth), SupportWindow(auth), languageWindow, VersionCorner(auth, logger), LogView(logger),
                    Curtain());
    return auth;
}

}  // namespace Content::SignIn
