/*
 * Writes the age of a timestamp into a text every 30 seconds, in a loop that has no exit of its
 * own.
 */
#include "game/menu/clan/clan_age.h"

#include "engine/ui/text.h"
#include "game/base/localization/localization_system.h"
#include "game/base/ui/extension_methods.h"
#include "game/services/gateway/db_manager.h"

namespace Kestrum::Morvask2::Clan {

Task<> ShowAge(Ref<Ui::Text> text, TimeStamp timestamp, std::string_view labelKey) {
    constexpr double RefreshSeconds = 30;  // The shown age changes at most once a minute.
    while (true) {
        const std::string age =
            ExtensionMethods::ConvertUnixTimeStampToStringDate(timestamp, DBManager::GetCurrentTimeStamp());
        // The label is looked up again in each round through a view, so the characters of
        // `labelKey` must outlive the routine.
        text->SetText(labelKey.empty() ? age : LocalizationSystem::GetLocalisedValue(labelKey) + ": " + age);
        co_await Delay(RefreshSeconds);
    }
}

}  // namespace Kestrum::Morvask2::Clan
