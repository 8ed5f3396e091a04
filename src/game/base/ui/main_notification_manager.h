#pragma once

#include <string_view>

#include "game/base/framework/singleton.h"
#include "game/base/ui/ui_render_compoments.h"

namespace Kestrum::UI {

/// An overlay that lasts across scenes, with two notices that hide themselves and a window that any code may fill.
///
/// To show the window, call PreShowWindowNotification and ResetWindowNotification, set its texts, activate the buttons
/// that you need, add their listeners and open it. End with CloseWindowNotification.
class MainNotificationManager final : public LastingInstance<MainNotificationManager> {
public:
    enum class NotficationType { Popup, Slide };

    UIRenderCompoments m_canvasRender;
    Ref<Ui::Notification> Popup;
    Ref<Ui::Notification> OperationNotification;
    Ref<Ui::ModalWindow> WindowNotification;

    /// Shows `msg`, which may contain markup. Only the type Popup shows anything.
    void SendNotification(std::string_view msg, NotficationType type = NotficationType::Popup);
    /// Tells the player that a friend has invited him to a room.
    void SendOperationNotification(std::string_view sender);

    void PreShowWindowNotification();
    /// Empties the window's texts, clears its buttons' listeners, and hides the buttons and the progress icon.
    void ResetWindowNotification();
    /// Closes and deactivates the window, then calls CloseCanvasRequest.
    void CloseWindowNotification();
    void CloseCanvasRequest();

    void OnCreate() override;
};

}  // namespace Kestrum::UI
