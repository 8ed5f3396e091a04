/// Toasts: short messages that disappear by themselves.
#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "engine/scene/template.h"
#include "engine/ui/forward.h"
#include "engine/ui/picture.h"
#include "game/base/framework/engine.h"

namespace Kestrum::UI {

enum class PlayerNotificationType { info, negative, positive };

struct PlayerNotificationConfigs {
    /// The markup that starts an item's name in a notice; "</color>" ends it.
    static constexpr const char* ITEM_COLOR_CODE = "<color=#FFD940>";
};

/// One toast. Its animation calls OnShowNotification and OnFinishNotification.
class PlayerNotificationEntry final : public Component {
public:
    Ref<Ui::Animator> animator;
    Ref<Ui::Text> info;
    Ref<Ui::Image> notificationImage;  ///< Has the colour of the notification's type.
    Ref<Ui::Image> sign;
    std::array<Ui::Picture, 3> signs;  ///< By type.

    /// `text` is markup.
    void SetText(std::string_view text, PlayerNotificationType newType);
    void QuickExit();

    void OnShowNotification();
    void OnFinishNotification();

private:
    PlayerNotificationType type = PlayerNotificationType::info;
};

/// Shows a scene's toasts, one at a time. A notice, such as an invitation, appears in the same place and pushes the
/// toasts down. The notice itself does not move: it may take taps, and lower down it would take those meant for the
/// page.
class MainMenuNotification final : public Component {
public:
    Template toastTemplate;
    Ref<Entity> notificationParent;

    /// Shows a toast with localised markup. Does nothing in a scene without a MainMenuNotification.
    static void SendNotification(std::string_view msg, PlayerNotificationType type);
    /// Removes the toast with this text, because it is no longer true. Other toasts stay.
    static void EndNotification(std::string_view msg);
    /// Shows "Something went wrong", for a request that has failed.
    static void SendFailure();

    void OnStart() override;
    void OnUpdate() override;

private:
    std::vector<Ref<Ui::Notification>> notices;
    float top = 0;  ///< The offset of `notificationParent` while no notice shows.
};

}  // namespace Kestrum::UI
