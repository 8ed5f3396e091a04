/*
 * Creates a scene's toasts and moves their common parent clear of open notices. The static
 * functions look up the scene's MainMenuNotification at each call, so callers need no reference to
 * it. SetText gives a new toast its type and looks, and the toast's animation later calls back for
 * the sound and the removal. OnStart records the resting offset from which OnUpdate works out each
 * shift.
 */
#include "game/base/ui/main_menu_notification.h"

#include <algorithm>

#include "engine/scene/world.h"
#include "engine/ui/ui.h"
#include "game/base/localization/localization_system.h"
#include "game/base/sound/ui_sound_manager.h"
#include "game/base/ui/game_colors.h"

namespace Kestrum::UI {

using Morvask2::GameColors;

void PlayerNotificationEntry::SetText(std::string_view text, PlayerNotificationType newType) {
    type = newType;
    // The type's number selects both the colour and the sign, so the enum, the Toasts palette and
    // `signs` must keep the same order.
    const int index = static_cast<int>(type);
    const Color color = GameColors::Instance()->Get(GameColors::Toasts, index);
    notificationImage->SetColor(color);
    sign->SetColor(color);
    sign->SetPicture(signs.at(index));
    info->SetText(text);
}

// Only starts the closing animation. The entity itself is removed through OnFinishNotification.
void PlayerNotificationEntry::QuickExit() {
    animator->Play("Player_NotificationEntry_Out");
}

void PlayerNotificationEntry::OnShowNotification() {
    const bool isBad = type == PlayerNotificationType::negative;
    Sound::UISoundManager::RequestUISound(isBad ? Sound::SoundType::EventNegative : Sound::SoundType::Positive);
}

void PlayerNotificationEntry::OnFinishNotification() {
    constexpr double LingerSeconds = 1;
    GetEntity().DestroyAfter(LingerSeconds);
}

void MainMenuNotification::SendNotification(std::string_view msg, PlayerNotificationType type) {
    const Ref<MainMenuNotification> place = FindComponent<MainMenuNotification>();
    if (!place) {
        return;
    }
    // This must come before the new toast is created, or the loop would find that one too and send
    // it away at once.
    for (const auto& earlier : place->notificationParent->GetAllInChildren<PlayerNotificationEntry>()) {
        earlier->QuickExit();
    }
    Entity& toast = Instantiate(place->toastTemplate, {.parent = place->notificationParent});
    toast.Get<PlayerNotificationEntry>()->SetText(msg, type);
}

void MainMenuNotification::EndNotification(std::string_view msg) {
    if (const auto place = FindComponent<MainMenuNotification>()) {
        for (const auto& toast : place->notificationParent->GetAllInChildren<PlayerNotificationEntry>()) {
            // The whole text must match, markup included. If several toasts have the same text,
            // all of them leave.
            if (toast->info->GetText() == msg) {
                toast->QuickExit();
            }
        }
    }
}

void MainMenuNotification::SendFailure() {
    SendNotification(LocalizationSystem::GetLocalisedValue("sww"), PlayerNotificationType::negative);
}

void MainMenuNotification::OnStart() {
    // Inactive notices are included because one that is hidden now may open later. The list is not
    // refreshed after this.
    notices = FindComponents<Ui::Notification>(Inactive::Include);
    top = Ui::ElementOf(*notificationParent).Offset().y;
}

void MainMenuNotification::OnUpdate() {
    constexpr float Gap = 8;
    constexpr float Pace = 600;  // units a second
    float lower = 0;
    for (const Ref<Ui::Notification>& notice : notices) {
        if (notice->IsOpen()) {
            // The tallest open notice decides, not the sum, because notices share one place. With
            // heights of 60 and 90 the toasts move down by 98.
            lower = std::max(lower, Ui::ElementOf(notice->GetEntity()).Size().y + Gap);
        }
    }
    Ui::Element& place = Ui::ElementOf(*notificationParent);
    place.SetOffset({place.Offset().x, MoveTowards(place.Offset().y, top - lower, Pace * Time::Delta())});
}

}  // namespace Kestrum::UI
