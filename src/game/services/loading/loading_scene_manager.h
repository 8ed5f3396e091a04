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
    /// Whoever opens it adds the retry to its confirm button, and clears that again.
    Ref<Ui::ModalWindow> notificationWindow;
    Ref<Ui::ModalWindow> silentRegionWindow;

    /// Also true before the first LoadLevelFinish.
    bool LoadiginScreenActive() const { return m_loadingScreenActive; }

    /// The screen for the way to the menu or to sign-in. Raises `OnLevelChanged`.
    void LoadMenuLevel();
    /// Loads the scene of that index behind the same screen.
    void LoadAsynchronously(int scene);
    /// The screen for the way into a match. Raises `OnLevelChanged`.
    void LoadLevelInGame(int mapId, int modId);
    /// The same for the match of a room, which may be a friend's deathmatch.
    void LoadLevelInGame(const Online::RelayTable& room);
    void LoadLevelFinish();

    /// Moves the menu screen's bar along with a load, whatever becomes of the caller.
    void ShowProgress(SceneLoad load);
    /// 0..1
    void SetMenuLoadingBarValue(float value);
    /// `info` is already localised.
    void SetMenuLoadingInfo(std::string_view info, LoadingBarType type);
    void ResetMenuLoadingScreen();

    /// The region's relay does not answer. The window stays until its button is tapped or the loading screen lifts.
    void TellOfSilentRegion(std::function<void()> changeRegion);

    void OpenNetworkConnection();
    void OpenkConnectionWithLoadScreen() { OpenNetworkConnection(); }
    /// Leaves a loading screen up behind it.
    void CloseNetworkNotificationSimple();
    /// Switches the whole canvas off.
    void CloseNetworkConnection();

    void OnCreate() override;
    void OnStart() override;

private:
    void CloseSilentRegion();
    void Show(Entity& screen);
    Task<> FollowLoad(SceneLoad load);

    bool m_loadingScreenActive = true;
};

}  // namespace Kestrum::UI
