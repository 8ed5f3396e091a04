/*
 * Holds two independent reactions to taps: TouchBlock subscribes to the button on its own entity,
 * which must have one, and sends a notification, while BlockPanelEvent plays an animation.
 */
#include "game/base/ui/widgets/touch_block.h"

#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/main_menu_notification.h"

namespace Kestrum::UI {

void TouchBlock::OnCreate() {
    GetEntity().Get<Ui::Button>()->onClick.Add(this, &TouchBlock::OnClickEvent);
}

void TouchBlock::OnClickEvent() {
    MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue("requestRunning"),
                                           PlayerNotificationType::info);
}

void BlockPanelEvent::OnClickButton() {
    GetEntity().Get<Ui::Animator>()->Play("In");
}

}  // namespace Kestrum::UI
