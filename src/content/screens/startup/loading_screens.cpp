/*
 * Builds the canvas of LoadingSceneManager: a loading screen for the menu, one for a match, and
 * two notices about a failing connection. The helpers make the widgets and bind them to the
 * manager's fields, through which the manager can later change texts, bars and visibility. The
 * canvas starts inactive, and the loading screens and the no-internet notice are also hidden one
 * by one, so turning on the canvas alone does not bring them up.
 */
#include "content/screens/startup/loading_screens.h"

#include "content/screens/kit/kit.h"
#include "content/screens/startup/title.h"
#include "game/services/loading/loading_scene_manager.h"

namespace Content {
namespace {

using Kestrum::UI::LoadingSceneManager;

Ui::Node MenuScreen(LoadingSceneManager& manager) {
    // The column holds two bars: one with a fill for progress that can be measured, and a looping
    // one, hidden at first, for a wait without a figure.
    const Ui::Node status = Column({.gap = Theme::WideGap}, Value().Shadowed().Bind(manager.m_MenuScreen_InfoText),
                                   Bar().Bind(manager.m_MenuScreen_ProgressBar, manager.m_MenuScreen_ProgressFill),
                                   LoopingBar().Hidden().Bind(manager.m_MenuScreen_ProgressBarLoop));
    return Stack(TitleArt(), InTitleCorner(status)).Named("Menu loading screen");
}

Ui::Node MatchScreen(LoadingSceneManager& manager) {
    constexpr float Inset = 80;
    constexpr float ShadeHeight = 520;
    constexpr float MapNameSize = 72;
    const Ui::Node tip = Row({.gap = Theme::WideGap}, Icon("lightbulb-outline").Tint(Theme::Accent),
                             Value().Wrapped().Grow().Bind(manager.m_GameScreen_gameTips), Spinner());
    const Ui::Node caption =
        Column({.padding = Ui::Edges(Inset, 2 * Theme::Margin)},
               Value().Heading().Shadowed().Tint(Theme::Accent).Bind(manager.m_GameScreen_ModeName),
               Value().Hero().Shadowed().FontSize(MapNameSize).Bind(manager.m_GameScreen_MapName), Divider(),
               tip.MinHeight(Theme::ControlHeight));
    // The layers go from back to front. The ink lies behind the photo, and the shade, which runs
    // from clear to ink over the lowest 520 units, comes before the caption so that the text stays
    // readable on a bright picture.
    return Stack(Block(Theme::Ink), Photo().Radius(0).Bind(manager.m_GameScreen_Background),
                 Block(Theme::Ink.WithAlpha(0)).FadeTo(Theme::Ink).Dock(Side::Bottom).Height(ShadeHeight),
                 caption.Dock(Side::Bottom))
        .Named("Match loading screen");
}

Ui::Node NoInternetWindow(LoadingSceneManager& manager) {
    const Ui::Node window = BelowLogo(Window("tryAgain")).Bind(manager.notificationWindow);
    // Window brings its own Cancel part. Hiding it leaves the player with the button for trying
    // again.
    window.Part("Cancel").Hidden();
    return Stack(window).Named("No internet");
}

/// Tells the player that his region does not answer. The game keeps trying meanwhile.
Ui::Node UnreachableRegionWindow(LoadingSceneManager& manager) {
    const Ui::Node window = BelowLogo(Dialog()).Named("Silent region");
    // The component must be added before the children are made, because the button below binds to
    // its confirmButton.
    manager.unreachableRegionWindow = window.Add<Ui::ModalWindow>();
    return window
        .Children(Label("internetFaildTitle").Title(), Paragraph("silentRegionInfo"),
                  Button("changeRegion", "earth").Primary().Bind(manager.unreachableRegionWindow->confirmButton))
        .PopupAnimator();
}

}  // namespace

Ui::Node LoadingScreens() {
    const Ui::Node screen = Screen("Loading Scene Manager", Theme::Order::Loading);
    LoadingSceneManager& manager = *screen.Add<LoadingSceneManager>();
    screen.Bind(manager.m_canvasRender.m_canvas);
    manager.m_canvasRender.SetActive(false);
    // The notices come after the loading screens so that they lie over them.
    return screen.Children(MenuScreen(manager).Blocking().Hidden().Bind(manager.m_MenuLoadingScreen),
                           MatchScreen(manager).Blocking().Hidden().Bind(manager.m_GameLoadingScreen),
                           NoInternetWindow(manager).Hidden().Bind(manager.networkNotifactionElements),
                           UnreachableRegionWindow(manager));
}

}  // namespace Content
