#pragma once

#include <functional>
#include <string_view>

#include "game/base/framework/singleton.h"
#include "game/base/ui/ui_render_compoments.h"

namespace Online {
class RelayTable;
}

namespace Kestrum::UI {

enum class LoadingBarType { DontChange, Progress, Loop };

/// The loading screens and the no-internet window, which last across scenes. A scene that is loaded behind a
/// screen calls LoadLevelFinish when it is ready.
class LoadingSceneManager final : public LastingInstance<LoadingSceneManager> {
public:
    static constexpr int TipCount = 9;

    UIRenderCompoments m_canvasRender;

    Ref<Entity> m_MenuLoadingScreen;
    Ref<Entity> m_MenuScreen_ProgressBar;  ///< Holds the fill.
    Ref<Ui::Image> m_MenuScreen_ProgressFill;
    Ref<Entity> m_MenuScreen_ProgressBarLoop;
    Ref<Ui::Text> m_MenuScreen_InfoText;

    Ref<Entity> m_GameLoadingScreen;
    Ref<Ui::Image> m_GameScreen_Background;
    Ref<Ui::Text> m_GameScreen_MapName;
    Ref<Ui::Text> m_GameScreen_ModeName;
    Ref<Ui::Text> m_GameScreen_gameTips;

    Ref<Entity> networkNotifactionElements;
    /// The no-internet window. Code that opens it connects a retry to the confirm button, and must disconnect it
    /// afterwards.
    Ref<Ui::ModalWindow> notificationWindow;
    Ref<Ui::ModalWindow> unreachableRegionWindow;

    /// Whether a loading screen shows. Also true from the start until the first LoadLevelFinish.
    bool LoadiginScreenActive() const { return m_loadingScreenActive; }

    /// Shows the screen for loading the menu or the sign-in scene. Raises `OnLevelChanged`.
    void LoadMenuLevel();
    /// Shows the same screen as LoadMenuLevel, and loads the scene with that index.
    void LoadAsynchronously(int scene);
    /// Shows the screen for loading a match. Raises `OnLevelChanged`.
    void LoadLevelInGame(int mapId, int modId);
    /// Shows the screen for loading a match, with the map and mode of this room.
    void LoadLevelInGame(const Online::RelayTable& room);
    void LoadLevelFinish();

    /// Moves the bar of the menu's loading screen until the load has finished, even if the caller is destroyed.
    void ShowProgress(SceneLoad load);
    /// 0..1
    void SetMenuLoadingBarValue(float value);
    /// `info` is already localised.
    void SetMenuLoadingInfo(std::string_view info, LoadingBarType type);
    void ResetMenuLoadingScreen();

    /// Tells the player that the relay of his region does not answer. The window stays until he taps its button or the
    /// loading ends.
    void ShowUnreachableRegion(std::function<void()> changeRegion);

    void OpenNetworkConnection();
    void OpenkConnectionWithLoadScreen() { OpenNetworkConnection(); }
    /// Closes the no-internet window but not a loading screen behind it.
    void CloseNetworkNotificationSimple();
    /// Closes the no-internet window and hides the loading screens.
    void CloseNetworkConnection();

    void OnCreate() override;
    void OnStart() override;

private:
    void CloseUnreachableRegion();
    void Show(Entity& screen);
    Task<> FollowLoad(SceneLoad load);

    bool m_loadingScreenActive = true;
};

}  // namespace Kestrum::UI
