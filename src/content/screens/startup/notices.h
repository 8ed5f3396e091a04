#pragma once

#include "content/screens/kit/basics.h"

namespace Content {

/// The canvas of MainNotificationManager.
Ui::Node NoticeOverlay();

/// The canvas of MainMenuNotification. The menu and every match scene need one.
Ui::Node ToastScreen();
/// One toast, with its PlayerNotificationEntry on the root. It docks to the top of its parent, a ToastArea.
Template ToastTemplate();

/// Lies unseen over its parent while a request runs, and answers a tap by asking the player to wait.
Ui::Node TouchBlocker();

}  // namespace Content
