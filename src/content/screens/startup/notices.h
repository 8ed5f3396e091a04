#pragma once

#include "content/screens/kit/basics.h"

namespace Content {

/// The canvas of MainNotificationManager.
Ui::Node NoticeOverlay();

/// The canvas of MainMenuNotification. The menu and every match scene need one.
Ui::Node ToastScreen();
/// A toast with its PlayerNotificationEntry on the root. Its parent must be a ToastArea.
Template ToastTemplate();

/// Covers its parent invisibly while a request runs. A tap on it asks the player to wait.
Ui::Node TouchBlocker();

}  // namespace Content
