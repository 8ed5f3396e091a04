/*
 * Limits how often an action runs by storing the time at which the current period ends. Nothing
 * counts down: the remaining time is worked out from the clock whenever it is needed.
 * CooldownButton asks CanPerformAction at each press, then either calls its own OnClick or shows
 * the wait in a toast.
 */
#include "game/base/ui/widgets/cooldown.h"

#include <algorithm>

#include <fmt/format.h>

#include "engine/scene/app.h"
#include "engine/ui/widgets/button.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/game_colors.h"
#include "game/base/ui/main_menu_notification.h"

namespace Kestrum::UI {

// Asking also uses up the permission, so call this only when the action will follow. A refused
// call leaves `endTime` alone, so impatient presses do not lengthen the wait.
bool CooldownManager::CanPerformAction() {
    if (GetRemainingCooldownTime() > Duration::zero()) {
        return false;
    }
    endTime = App::Current().GetClock().Now() + std::chrono::seconds(CooldownTimeInSeconds);
    return true;
}

Duration CooldownManager::GetRemainingCooldownTime() const {
    return std::max(endTime - App::Current().GetClock().Now(), Duration::zero());
}

std::string CooldownManager::GetRemainingCooldownTimeString() const {
    return std::to_string(std::chrono::floor<std::chrono::seconds>(GetRemainingCooldownTime()).count());
}

void CooldownManager::SendRemainingTime() const {
    using namespace Morvask2;
    MainMenuNotification::SendNotification(
        fmt::format("{} {}({} {})", LocalizationSystem::GetLocalisedValue("cooldownInfo"),
                    GameColors::NotificationColorCodeInText, GetRemainingCooldownTimeString(),
                    LocalizationSystem::GetLocalisedValue("seconds")),
        PlayerNotificationType::negative);
}

void CooldownButton::OnCreate() {
    // The period is copied once, so a later change of `waitSecond` has no effect on the manager.
    cooldownManager.ChangeWaitSecond(waitSecond);
    if (const Ref<Ui::Button> button = GetEntity().Get<Ui::Button>()) {
        button->onClick.Add(this, &CooldownButton::OnClickButton);
    }
}

void CooldownButton::OnClickButton() {
    if (cooldownManager.CanPerformAction()) {
        OnClick.Call();
    } else {
        cooldownManager.SendRemainingTime();
    }
}

}  // namespace Kestrum::UI
