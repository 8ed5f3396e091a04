/// Toasts: short messages that go by themselves.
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
    /// Opens an item's name in a notice; "</color>" closes it.
    static constexpr const char* ITEM_COLOR_CODE = "<color=#FFD940>";
};

/// One toast. Its animation calls the two hooks.
class PlayerNotificationEntry final : public Component {
public:
    Ref<Ui::Animator> animator;
    Ref<Ui::Text> info;
    Ref<Ui::Image> notificationImage;  ///< Takes the colour of the type.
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

/// The scene's place for toasts, which shows one at a time. Notices such as an invitation come up there too, and while
/// one shows the toasts go below it. The notice stays in place, as it may take taps and would else do so above a page.
class MainMenuNotification final : public Component {
public:
    Template toastTemplate;
    Ref<Entity> notificationParent;

    /// `msg` is localised markup. A scene without a place for toasts shows nothing.
    static void SendNotification(std::string_view msg, PlayerNotificationType type);
    /// For one that is no longer true. Any other stays.
    static void EndNotification(std::string_view msg);
    /// "Something went wrong", for a request that the server did not take.
    static void SendFailure();

    void OnStart() override;
    void OnUpdate() override;

private:
    std::vector<Ref<Ui::Notification>> notices;
    float top = 0;  ///< The place's offset while no notice shows.
};

}  // namespace Kestrum::UI
