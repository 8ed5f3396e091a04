/// The four panels that show an operation's tasks. They lie in the local soldier's HUD, and SandboxTaskManager drives
/// them.
#pragma once

#include <array>

#include "engine/core/signal.h"
#include "engine/scene/entity.h"
#include "engine/scene/tween.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"

namespace Kestrum::Morvask2::GameManagement {
class TaskInformation;
struct TaskGeneral;
}  // namespace Kestrum::Morvask2::GameManagement

namespace Kestrum::Morvask2 {

/// Shows the countdown to the next task. While a task runs, the panel shrinks to the task's icon, which is a button for
/// the full map.
class TaskMiniStateUI final : public Component {
public:
    float m_fadeTime = 1;  ///< s
    Vec2 expandedSize;
    Vec2 minimizedSize;
    Ref<Ui::Group> m_canvasGroup;
    Ref<Ui::Element> m_rectTransform;
    Ref<Ui::Text> m_timerText;
    Ref<Ui::Text> m_titleText;
    Ref<Ui::Image> m_taskIcon;

    /// The player asks for the full map.
    Signal<> clicked;

    void Show();
    void ShowMinimize();
    /// Shows the task's icon, or the plain one without a task.
    void SetIcon(const GameManagement::TaskGeneral* task);
    void SetTitleText(std::string_view value);
    void SetTimerText(std::string_view value);
    void OnClick() { clicked.Call(); }

    void OnCreate() override;

private:
    void Hide();
    void Resize(Vec2 size, bool clickable);

    Ui::Picture defualtIcon;
};

/// The running task's name and progress.
class TaskFullStateUI final : public Component {
public:
    Ref<Ui::Group> m_canvasGroup;
    Ref<Ui::Image> m_taskProgress;
    Ref<Ui::Image> m_taskImage;
    Ref<Ui::Text> m_taskNameText;

    /// Hides the panel if there is no task.
    void SetPanelActive(const GameManagement::TaskGeneral* task);
    void SetTaskProgress(float value);
};

/// Slides in to announce a new task, stays a moment, and leaves.
class TaskNotificationUI final : public Component {
public:
    float m_fadeTime = 1;  ///< s
    float m_showTime = 2;  ///< s
    Vec2 hiddenOffset;
    Vec2 shownOffset;
    Ref<Ui::Group> m_canvasGroup;
    Ref<Ui::Element> m_rectTransform;
    Ref<Ui::Image> m_TaskImage;
    Ref<Ui::Text> m_TitleText;
    Ref<Ui::Text> m_TaskNameText;

    /// `titleKey` says what has become of the task. Ignored while an earlier notice shows.
    void Show(std::string_view titleKey, const GameManagement::TaskGeneral& task);

private:
    Task<> Play();
    Tween Slide(float from, float to, Ease ease);

    bool isShowing = false;
};

/// Shows the master two cards with tasks, of which he chooses one. When the time is up, the first is chosen.
class TaskSelectionPanelUI final : public Component {
public:
    struct Card {
        Ref<Ui::Element> rect;
        Ref<Ui::Text> name;
        Ref<Ui::Text> distance;
        Ref<Ui::Image> icon;
        Ref<Ui::Image> background;
        Vec2 startOffset;
        Vec2 restOffset;
    };

    float m_fadeTime = 1;         ///< s
    float m_windowSlideTime = 1;  ///< s
    Ref<Ui::Group> m_canvasGroup;
    Ref<Ui::Text> m_counterText;
    std::array<Card, 2> cards;

    /// Called with the index of the chosen card.
    Signal<int> selected;

    /// Distances are measured from `viewer`. Ignored while the panel is open.
    void Show(const GameManagement::TaskInformation& firstTask, const GameManagement::TaskInformation& secondTask,
              Vec3 viewer, int countDownTime);
    /// The player can choose only once the cards have slid in.
    void SelectFirstTask() { SelectTask(0); }
    void SelectSecondTask() { SelectTask(1); }
    bool IsOpen() const { return panelIsOpen; }

private:
    Task<> CountDown(int seconds);
    void SelectTask(int index);
    void Fade(bool visible);

    bool panelIsOpen = false;
    bool isReady = false;
};

}  // namespace Kestrum::Morvask2
