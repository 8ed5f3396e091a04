/*
 * Builds the layers that appear over other screens: the notification canvas, the toast canvas and
 * an invisible cover that catches taps. The builders add the behaviour component first and then
 * bind the widgets to its fields. Notifications reuse fixed widgets, while toasts are described by
 * a template that is handed to their component together with the area that will hold them.
 */
#include "content/screens/startup/notices.h"

#include "content/screens/kit/kit.h"
#include "game/base/ui/main_menu_notification.h"
#include "game/base/ui/main_notification_manager.h"
#include "game/base/ui/widgets/touch_block.h"

namespace Content {

using namespace Kestrum::UI;

Ui::Node NoticeOverlay() {
    const Ui::Node screen = Screen("Main Notification Manager", Theme::Order::Window);
    MainNotificationManager& manager = *screen.Add<MainNotificationManager>();
    screen.Bind(manager.m_canvasRender.m_canvas);
    manager.m_canvasRender.SetActive(false);
    screen.Children(Window().Hidden().Bind(manager.WindowNotification), NotificationCard().Bind(manager.Popup),
                    NotificationCard("account-multiple").Bind(manager.OperationNotification));
    // Popup is set by the Bind above, so this line cannot move up. The title is turned off for
    // this card alone; OperationNotification keeps its own.
    manager.Popup->title->GetEntity().SetActive(false);
    return screen;
}

Template ToastTemplate() {
    return NodeTemplate("Toast", [](const Ui::Node& root) {
        const Ref<PlayerNotificationEntry> entry = root.Add<PlayerNotificationEntry>();
        entry->signs = {Ui::Picture::Icon("information"), Ui::Picture::Icon("alert"), Ui::Picture::Icon("check")};
        // The lambdas capture `entry` by value because they run after this function has returned.
        root.Children(Toast([entry] { entry->OnShowNotification(); }, [entry] { entry->OnFinishNotification(); })
                          .Bind(entry->animator, entry->info, entry->notificationImage)
                          .BindPart("Icon", entry->sign));
    });
}

Ui::Node ToastScreen() {
    const Ui::Node screen = Screen("Toasts", Theme::Order::Toast);
    MainMenuNotification& toasts = *screen.Add<MainMenuNotification>();
    toasts.toastTemplate = ToastTemplate();
    return screen.Children(ToastArea().Bind(toasts.notificationParent));
}

Ui::Node TouchBlocker() {
    const Ui::Node blocker = Stack().Named("Touch block").Floating().Clickable().Silent();
    // Relies on Clickable having added the Ui::Button. Without this line and Silent, a tap on the
    // invisible cover would give the feedback of a real button.
    blocker.Get<Ui::Button>()->showsPress = false;
    blocker.Add<TouchBlock>();
    return blocker;
}

}  // namespace Content
