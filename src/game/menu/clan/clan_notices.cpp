/*
 * Turns localisation keys into notifications: callers pass a key, and the text is looked up in the
 * player's language just before it is sent.
 */
#include "game/menu/clan/clan_notices.h"

#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/game_colors.h"
#include "game/base/ui/main_menu_notification.h"

namespace Kestrum::Morvask2::Clan {

using Kestrum::UI::MainMenuNotification;
using Kestrum::UI::PlayerNotificationType;

void SendSuccess(std::string_view key) {
    MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue(key),
                                           PlayerNotificationType::positive);
}

void SendRefusal(std::string_view key) {
    MainMenuNotification::SendNotification(LocalizationSystem::GetLocalisedValue(key),
                                           PlayerNotificationType::negative);
}

void SendSuccessAbout(std::string_view username, std::string_view key) {
    // Escaping keeps characters in the username from being read as markup beside the colour tag.
    // Pass the raw name, because it is escaped here.
    const std::string name = GameColors::NotificationColorCodeInText + Ui::Escape(username) + "</color>";
    MainMenuNotification::SendNotification(LocalizationSystem::SentenceAbout(name, key),
                                           PlayerNotificationType::positive);
}

}  // namespace Kestrum::Morvask2::Clan
