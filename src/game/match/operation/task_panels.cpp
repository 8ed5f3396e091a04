/*
 * Puts task data on the HUD and animates it. Texts and pictures change at once, while movement
 * runs in tweens, which the notice and the choice put in sequence with routines. Both of these
 * hold a flag that makes them ignore a second Show while they are busy. The choice ends in one
 * place, SelectTask, whether a button or the countdown gets there first, and reports its result
 * through a signal.
 */
#include "game/match/operation/task_panels.h"

#include <fmt/format.h>

#include "engine/core/waits.h"
#include "engine/ui/element.h"
#include "engine/ui/group.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/game_colors.h"
#include "game/match/operation/task_information.h"

namespace Kestrum::Morvask2 {

using GameManagement::TaskGeneral;
using GameManagement::TaskInformation;

namespace {

void SetTouchable(Ui::Group& group, bool touchable) {
    group.SetInteractable(touchable);
    group.SetBlocksTouches(touchable);
}

// The keys stand in the order of TaskClass. A value beyond the third makes at() throw instead of
// reading past the array.
const char* ClassKeyOf(const TaskGeneral& task) {
    constexpr std::array Keys{"taskBronze", "taskSilver", "taskGold"};
    return Keys.at(static_cast<std::size_t>(task.taskClass));
}

void FillCard(const TaskSelectionPanelUI::Card& card, const TaskInformation& location, Vec3 viewer) {
    card.name->SetText(location.taskGeneral.LocalisedName());
    card.icon->SetPicture(location.taskGeneral.Icon());
    card.background->SetPicture(location.taskGeneral.taskBackground);
    // The distance is rounded to whole metres, so 149.6 shows as "150m", followed by the localised
    // class.
    card.distance->SetText(fmt::format("{}m · {}", std::lround(glm::distance(viewer, location.GetEntity().Position())),
                                       LocalizationSystem::GetLocalisedValue(ClassKeyOf(location.taskGeneral))));
}

}  // namespace

// ---- The small panel

void TaskMiniStateUI::OnCreate() {
    // The picture set in the scene serves as the plain icon, so it must be saved before SetIcon
    // first replaces it.
    defualtIcon = m_taskIcon->GetPicture();
    Hide();
}

void TaskMiniStateUI::Hide() {
    m_canvasGroup->SetVisible(false);
    m_rectTransform->SetSize(minimizedSize);
}

void TaskMiniStateUI::Show() {
    SetIcon(nullptr);
    Resize(expandedSize, false);
}

void TaskMiniStateUI::ShowMinimize() {
    Resize(minimizedSize, true);
}

void TaskMiniStateUI::SetIcon(const TaskGeneral* task) {
    m_taskIcon->SetPicture(task ? task->Icon() : defualtIcon);
}

void TaskMiniStateUI::SetTitleText(std::string_view value) {
    m_titleText->SetText(value);
}

void TaskMiniStateUI::SetTimerText(std::string_view value) {
    m_timerText->SetText(value);
    // An empty text switches the timer's whole entity off, and the next text that isn't empty
    // brings it back.
    m_timerText->GetEntity().SetActive(!value.empty());
}

void TaskMiniStateUI::Resize(Vec2 size, bool clickable) {
    m_canvasGroup->SetAlpha(1);
    SetTouchable(*m_canvasGroup, clickable);
    // An earlier resize would otherwise go on setting the size too. The new one starts from the
    // current size, so an interrupted change turns round without a jump.
    KillTweens(*this);
    TweenValue(*this, m_rectTransform->GetFrame().size, size, m_fadeTime, [this](Vec2 now) {
        m_rectTransform->SetSize(now);
    }).SetEase(Ease::OutCubic);
}

// ---- The full panel

void TaskFullStateUI::SetPanelActive(const TaskGeneral* task) {
    m_canvasGroup->SetAlpha(task ? 1 : 0);
    if (task) {
        m_taskNameText->SetText(task->LocalisedName());
        m_taskImage->SetPicture(task->Icon());
    }
}

void TaskFullStateUI::SetTaskProgress(float value) {
    m_taskProgress->SetFill(value);
}

// ---- The notice

void TaskNotificationUI::Show(std::string_view titleKey, const TaskGeneral& task) {
    if (std::exchange(isShowing, true)) {
        return;
    }
    const Color color = GameColors::Instance()->Get(GameColors::TaskNotice, 0);
    m_TitleText->SetColor(color);
    m_TaskNameText->SetColor(color);
    m_TaskImage->SetColor(color);
    m_TaskImage->SetPicture(task.Icon());
    m_TitleText->SetText(LocalizationSystem::GetLocalisedValue(titleKey));
    m_TaskNameText->SetText(task.LocalisedName());
    Start(Play());
}

Task<> TaskNotificationUI::Play() {
    co_await Slide(0, 1, Ease::OutCubic);
    co_await Delay(m_showTime);
    co_await Slide(1, 0, Ease::InCubic);
    // Until this point Show drops further notices; they are not queued.
    isShowing = false;
}

// `shown` is 0 when the notice is hidden and transparent, and 1 when it is in place and opaque, so
// one function serves both directions.
Tween TaskNotificationUI::Slide(float from, float to, Ease ease) {
    const auto apply = [this](float shown) {
        m_rectTransform->SetOffset(Blend(hiddenOffset, shownOffset, shown));
        m_canvasGroup->SetAlpha(shown);
    };
    return TweenValue(*this, from, to, m_fadeTime, apply).SetEase(ease);
}

// ---- The choice

void TaskSelectionPanelUI::Show(const TaskInformation& firstTask, const TaskInformation& secondTask, Vec3 viewer,
                                int countDownTime) {
    if (std::exchange(panelIsOpen, true)) {
        return;
    }
    FillCard(cards[0], firstTask, viewer);
    FillCard(cards[1], secondTask, viewer);
    m_counterText->SetText(std::to_string(countDownTime));
    Fade(true);
    Start(CountDown(countDownTime));
}

// With `seconds` at 3, the counter shows 3, 2 and 1 for a second each, then 0, and the first card
// is chosen. The time of the slide comes on top. With zero or less, the choice falls as soon as
// the slide ends.
Task<> TaskSelectionPanelUI::CountDown(int seconds) {
    const auto placeCards = [this](float share) {
        for (const Card& card : cards) {
            card.rect->SetOffset(Blend(card.startOffset, card.restOffset, share));
        }
    };
    // Puts the cards at their start before the tween begins, since an earlier opening has left
    // them at rest.
    placeCards(0);
    co_await TweenValue(*this, 0.f, 1, m_windowSlideTime, placeCards).SetEase(Ease::OutCubic);
    isReady = true;
    for (int remaining = seconds; remaining > 0; --remaining) {
        m_counterText->SetText(std::to_string(remaining));
        co_await Delay(1.0);
    }
    m_counterText->SetText("0");
    SelectTask(0);
}

void TaskSelectionPanelUI::SelectTask(int index) {
    // Whoever comes first clears the flag, so a second tap, or a tap while the cards still slide,
    // does nothing.
    if (!std::exchange(isReady, false)) {
        return;
    }
    // Cleared before the signal, so its receivers already find IsOpen() false.
    panelIsOpen = false;
    Fade(false);
    selected.Call(index);
    // Ends the countdown after a player's choice. Left running, it would keep writing to the
    // counter and could make the choice in a later opening.
    StopRoutines();
}

// Touches switch at once, while the alpha fades from its current value. The tween belongs to the
// group and not to the panel, so killing it leaves the cards' slide alone.
void TaskSelectionPanelUI::Fade(bool visible) {
    Ui::Group& group = *m_canvasGroup;
    SetTouchable(group, visible);
    KillTweens(group);
    TweenValue(group, group.Alpha(), visible ? 1 : 0, m_fadeTime, [&group](float alpha) { group.SetAlpha(alpha); });
}

}  // namespace Kestrum::Morvask2
